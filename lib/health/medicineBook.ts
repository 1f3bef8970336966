import { csvText, plainText, quotedCsv } from '@/lib/base/csv';
import { todayIso } from '@/lib/base/days';
import { inCache } from '@/lib/device/files';
import { offerText } from '@/lib/device/offerFile';
import type { TreatmentRecord } from '@/lib/store/health/treatments';

const HEADER = ['Date', 'Animal', 'Product', 'Batch', 'Dose', 'Withdrawal days', 'Withdrawal until'];

/** The medicine book as a spreadsheet, a line a treatment. */
function medicineCsv(book: readonly TreatmentRecord[]) {
  const lines = book.map((given) => [
    plainText(given.treatedAt),
    plainText(given.animalTag),
    plainText(given.product),
    plainText(given.batch),
    plainText(given.dose),
    given.withdrawalDays,
    plainText(given.withdrawalEnd),
  ]);
  return `${csvText([HEADER])}\n${quotedCsv(lines)}`;
}

/** Offers it to the phone's other apps, so that it gets to the assessor. */
export const shareMedicineBook = (book: readonly TreatmentRecord[]) =>
  offerText(inCache(`Tavrel-medicine-book-${todayIso()}.csv`), medicineCsv(book), 'Medicine book');
