import { StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { paidLine } from '@/lib/books/lists/billLists';
import { FOR_BILL, type PaidItem } from '@/lib/money/paidMonth';
import type { BillRecord } from '@/lib/store/money/bills';
import { setBillPaid } from '@/lib/store/money/payments';
import { SendToLedger } from '@/ui/books/ledger/SendToLedger';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Row } from '@/ui/kit/Row';
import { trySave } from '@/ui/trySave';
import { askDeleteBill, askDeleteReceipt } from './askDelete';
import { EditBill } from './BillToCheck';
import { Thumb } from './Thumb';

type Props = {
  item: PaidItem;
  opening: boolean;
  onView: (bill: BillRecord) => unknown;
  onPhoto: (uri: string) => void;
};

/** A bill that was paid or a receipt, in its month. */
export function PaidRow({ item, opening, onView, onPhoto }: Props) {
  const { kind, id, name, amount, isForBill } = item;
  const photo = item.kind === 'receipt' && item.receipt.photoUri;
  return (
    <>
      <Row
        title={name}
        sub={paidLine(item)}
        value={isForBill ? FOR_BILL : amount === null ? '—' : fmtMoney(amount)}
        icon={photo ? <Thumb uri={photo} label={`Photo of ${name}`} onPress={() => onPhoto(photo)} /> : undefined}
      />
      <View style={styles.links}>
        {item.kind === 'bill' && (
          <>
            <LinkLine title={opening ? 'Opening…' : 'View'} disabled={opening} onPress={() => onView(item.bill)} />
            <EditBill id={id} />
            <LinkLine title="Not paid" onPress={() => trySave(() => setBillPaid(id, false))} />
          </>
        )}
        <LinkLine
          warns
          title="Delete"
          onPress={() => (item.kind === 'bill' ? askDeleteBill(item.bill) : askDeleteReceipt(item.receipt))}
        />
        <SendToLedger kind={kind} id={id} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, paddingHorizontal: 16 }, // on most phones one line
});
