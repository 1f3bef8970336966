import { StyleSheet, View } from 'react-native';
import { fmtDate, fmtMoney } from '@/lib/base/format';
import { keepOne } from '@/lib/books/sort/keepOne';
import { isSure } from '@/lib/device/dialogs';
import { duplicateReceipts, notDuplicates, type DuplicateGroup } from '@/lib/store/money/duplicates';
import { ledgerKeeps } from '@/lib/store/money/ledgerSent';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { useFew, type Section } from '@/ui/kit/pieces';
import { Settling } from '@/ui/kit/Settling';
import { Body, Heading } from '@/ui/kit/text';
import { PaperPicture } from '@/ui/money/papers/PaperPicture';
import { trySave } from '@/ui/trySave';
import { useRecords } from '@/ui/useRecords';

/** Receipts that may be one, photographed more than once. */
export function useDuplicates(): Section {
  const records = useRecords(duplicateReceipts);
  const few = useFew('groups');
  const groups = records.data ?? [];
  if (!groups.length) return { records, pieces: [] };
  const cards = few(groups, (group) => ({
    key: group.receipts.map(({ id }) => id).join(),
    // The next group comes to lie where the last one was: the second of two quick taps would delete its receipts.
    draw: () => (
      <Settling moved={groups.length}>
        <Group group={group} />
      </Settling>
    ),
  }));
  return { records, pieces: [{ key: 'duplicates', draw: () => HEAD }, ...cards] };
}

const HEAD = (
  <View>
    <Heading>The same receipt twice?</Heading>
    <Body>
      Same supplier, same money, same day. If it's one receipt photographed more than once, it's being counted more than
      once.
    </Body>
  </View>
);

function Group({ group }: { group: DuplicateGroup }) {
  const { supplier, total, date, receipts } = group;
  const photos = receipts.slice(0, 4).flatMap(({ id, photoUri }) => (photoUri ? [{ id, photoUri }] : []));
  return (
    <Card style={styles.card}>
      <Heading>{`${receipts.length} × ${supplier}`}</Heading>
      <Body>{`${fmtMoney(total)} each, ${fmtDate(date)}`}</Body>
      {photos.length > 0 && (
        <View style={styles.photos}>
          {photos.map(({ id, photoUri }) => (
            <View key={id} style={styles.photo}>
              <PaperPicture address={photoUri} label="The receipt" height={84} />
            </View>
          ))}
        </View>
      )}
      <Pair>
        <BigButton half title="Keep one" onPress={() => askKeepOne(group)} />
        <BigButton half variant="ghost" title="They're separate" onPress={() => trySave(() => notDuplicates(group))} />
      </Pair>
    </Card>
  );
}

/** Keeps one receipt of a group. Where the ledger has a copy, the farmer hears first that it stays there. */
async function askKeepOne(group: DuplicateGroup) {
  const [, ...copies] = group.receipts;
  const about = (await Promise.all(copies.map(({ id }) => ledgerKeeps('receipt', id)))).find(Boolean);
  const title = `Keep one of ${group.receipts.length}?`;
  if (about && !(await isSure(title, `What isn't kept goes for good.${about}`, 'Keep one', 'Go back'))) return;
  await trySave(() => keepOne(group));
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  photos: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  photo: { width: 64 },
});
