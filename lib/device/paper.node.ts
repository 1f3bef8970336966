import { randomUUID } from 'node:crypto';
import { inCache, writeText } from './files';

/** For tests: the pages that were printed, and whether this device makes PDFs. */
export const printed: string[] = [];
export const printer = { makesPdfs: true };

export const print = async (html: string) => void printed.push(html);

/** The page itself stands for its PDF. */
export async function makePdf(html: string): Promise<string | null> {
  if (!printer.makesPdfs) return null;
  const address = inCache(`${randomUUID()}.pdf`);
  await writeText(address, html);
  return address;
}
