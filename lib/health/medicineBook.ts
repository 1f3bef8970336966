import { csvText, plainText, quotedCsv } from '@/lib/base/csv';
import { todayIso } from '@/lib/base/days';
import { inCache, writeText } from '@/lib/device/files';
import { offerFile } from '@/lib/device/offerFile';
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
export async function shareMedicineBook(book: readonly TreatmentRecord[]) {
  const file = inCache(`Tavrel-medicine-book-${todayIso()}.csv`);
  await writeText(file, medicineCsv(book));
  await offerFile(file, 'Medicine book');
}
