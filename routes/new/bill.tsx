import { useLocalSearchParams } from 'expo-router';
import type { BillReading } from '@/lib/link/papers/readings';
import { billToChange } from '@/lib/money/papers/billForm';
import { readingIn } from '@/lib/money/papers/papers';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { BillForm } from '@/ui/money/papers/BillForm';
import { useOthersPapers } from '@/ui/money/papers/useOthersPapers';
import { useRecords } from '@/ui/useRecords';

type Params = { edit?: string; photo?: string; prefill?: string; statement?: string };

/** Takes a bill that is still to be paid, or changes one. */
export default function Bill() {
  useOthersPapers();
  const { edit, photo, prefill, statement } = useLocalSearchParams<Params>();
  const reading = readingIn<BillReading>(prefill);
  const kind = statement ? 'statement' : 'bill';
  return (
    <Screen>
      {edit ? (
        <KeptBill key={edit} billId={edit} />
      ) : (
        <BillForm key={`${photo} ${prefill}`} photo={photo} reading={reading && { ...reading, kind }} />
      )}
    </Screen>
  );
}

function KeptBill({ billId }: { billId: string }) {
  const bill = useRecords(billToChange, billId);
  return <Loaded records={bill}>{(bill) => <BillForm change={{ billId, bill }} />}</Loaded>;
}
