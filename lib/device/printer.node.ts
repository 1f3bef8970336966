import { randomUUID } from 'node:crypto';
import { inCache, writeText } from './files';

/** For tests: the pages that were printed, whether this device makes PDFs, and what is wrong with its printer. */
export const printed: string[] = [];
export const printer: { makesPdfs: boolean; fault?: string } = { makesPdfs: true };

export async function print(html: string) {
  if (printer.fault) throw new Error(printer.fault);
  printed.push(html);
}

/** The page itself stands for its PDF. */
export async function makePdf(html: string): Promise<string | null> {
  if (!printer.makesPdfs) return null;
  const address = inCache(`${randomUUID()}.pdf`);
  await writeText(address, html);
  return address;
}
