import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtDate, fmtMoney } from '@/lib/base/format';
import { isSure } from '@/lib/device/dialogs';
import { inCategory } from '@/lib/money/categories';
import { deleteMoneyIn, listMoneyIn, type MoneyInRecord } from '@/lib/store/money/moneyIn';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListCard } from '@/ui/kit/ListCard';
import { Row } from '@/ui/kit/Row';
import { Heading } from '@/ui/kit/text';
import { takeOut } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

const FIRST = 30;

/** The sums that came in, the latest first, to see what is there and take off what is wrong, of an earlier year too. */
export function AlreadyIn() {
  const [most, showMore] = useState(FIRST);
  const { data: money = [] } = useRecords(listMoneyIn);
  if (!money.length) return null;
  return (
    <View style={styles.block}>
      <Heading>Already in</Heading>
      <ListCard>
        {money.slice(0, most).map((entry) => (
          <Row
            key={entry.id}
            title={entry.payer || inCategory(entry.category).label}
            sub={[fmtDate(entry.receivedOn), entry.enterprise].filter(Boolean).join(' · ')}
            value={fmtMoney(entry.gross)}
            end={
              <View style={styles.end}>
                <LinkLine title="Delete" onPress={() => remove(entry)} />
              </View>
            }
          />
        ))}
      </ListCard>
      {money.length > most && <LinkLine title="Show more ›" onPress={() => showMore(most * 4)} />}
    </View>
  );
}

async function remove({ id, gross, category }: MoneyInRecord) {
  const statement = category === 'milk' ? ' Its milk statement goes too.' : '';
  const message = `It comes off the books and every phone on the farm.${statement}`;
  if (await isSure(`Delete ${fmtMoney(gross)}?`, message, 'Delete')) await takeOut(() => deleteMoneyIn(id));
}

const styles = StyleSheet.create({
  block: { marginTop: 28, gap: 10 },
  end: { justifyContent: 'center', paddingHorizontal: 16 },
});
