import { inDocuments } from '@/lib/device/files';
import { offerText } from '@/lib/device/offerFile';
import { booksCsv } from '@/lib/money/totals/booksCsv';
import type { BooksReport } from '@/lib/money/totals/booksReport';
import { getBusinessDetails } from '@/lib/store/money/business';

/** Writes a period's profit and loss as a file, and offers it to the phone's other apps. */
export async function sendToAccountant(report: BooksReport) {
  const { tradingName } = await getBusinessDetails();
  const name = `Profit and loss ${report.from} to ${report.to}.csv`;
  await offerText(inDocuments(name), booksCsv(report, tradingName), name);
}
