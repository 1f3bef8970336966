import { Stack, useLocalSearchParams } from 'expo-router';
import { listAsked } from '@/lib/books/lists/tabs';
import { BillLists } from '@/ui/books/lists/BillLists';
import { InvoiceLists } from '@/ui/books/lists/InvoiceLists';
import { Screen } from '@/ui/kit/Screen';

/** The money that the farm owes and is owed: bills and invoices to work through, and what was paid by month. */
export default function Ledger() {
  const { kind, show, bill } = useLocalSearchParams();
  const asked = listAsked(kind, show);
  return (
    <>
      <Stack.Screen options={{ title: asked.title }} />
      {asked.kind === 'bills' ? (
        <BillLists tab={asked.tab} sought={bill} />
      ) : asked.kind === 'invoices' ? (
        <InvoiceLists tab={asked.tab} />
      ) : (
        <Screen>{null}</Screen>
      )}
    </>
  );
}
