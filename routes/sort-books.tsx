import { listEnterprises } from '@/lib/store/money/enterprises';
import { useDuplicates } from '@/ui/books/sort/useDuplicates';
import { useInvoicesSent } from '@/ui/books/sort/useInvoicesSent';
import { useMissingVat } from '@/ui/books/sort/useMissingVat';
import { useUnderOther } from '@/ui/books/sort/useUnderOther';
import { ListScreen } from '@/ui/kit/ListScreen';
import { useRecords } from '@/ui/useRecords';

/** Puts right what makes the books wrong: copies, missing VAT, and what is filed under nothing that says much. */
export default function SortBooks() {
  const { data: enterprises = [] } = useRecords(listEnterprises);
  const hasEnterprises = enterprises.length > 0;
  const duplicates = useDuplicates();
  const vat = useMissingVat();
  const invoices = useInvoicesSent(hasEnterprises);
  const other = useUnderOther({ hasEnterprises, quiet: invoices.pieces.length > 0 });

  const sections = [duplicates, vat, other, invoices];
  // Nothing shows before all is known: a section that came in late would move what the farmer is about to press.
  const { records } = sections.find(({ records: { data, coming } }) => !data || coming) ?? duplicates;
  const pieces = records.coming ? [] : sections.flatMap((section) => section.pieces);
  const reload = async () => (await Promise.all(sections.map((section) => section.records.reload()))).every(Boolean);
  return (
    <ListScreen records={{ ...records, data: records.data ? pieces : undefined, reload }} empty={null}>
      {({ draw }) => draw()}
    </ListScreen>
  );
}
