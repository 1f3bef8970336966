import { textIn } from '@/lib/base/shape';
import { copyFile, inDocuments, readBase64 } from '@/lib/device/files';
import { openPage } from '@/lib/device/links';
import { offerFile } from '@/lib/device/offerFile';
import { makePdf, print } from '@/lib/device/printer';
import { ask } from './ask';
import { atMost } from './atMost';
import { getFarmCode } from './call';
import { storedFile } from './request';

export type StoreDocument = {
  ask: { store: true; preview?: boolean; joinCode: string; invoiceNumber: string; pdfBase64: string };
  reply: { docPath?: string };
};

export const printDoc = print;

/** A page's PDF, as base64. */
export async function pdfBase64(html: string) {
  const made = await makePdf(html);
  if (!made) throw new Error('This browser can’t make a PDF.');
  return readBase64(made);
}

/** A title as a file may be called. */
const safe = (title: string) =>
  title
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** A file's title with the day on it, as the records count days. */
export const stamped = (title: string, moment = new Date()) => `${safe(title)} ${moment.toISOString().slice(0, 10)}`;

/** Offers a page as a PDF to the phone's other apps. A device that makes none prints it. */
export async function sharePdf(html: string, title: string) {
  const made = await makePdf(html);
  if (!made) return printDoc(html);
  const kept = inDocuments(`${safe(title)}.pdf`);
  const file = await copyFile(made, kept).then(
    () => kept,
    () => made, // no room for a second one
  );
  await offerFile(file, file === kept ? title : undefined);
}

/**
 * Shows a page as a PDF that the service host keeps under that name. Without a farm there, or a signal, the print dialog
 * shows it.
 */
export async function viewPdf(html: string, name: string) {
  const code = await getFarmCode().catch(() => null);
  const docPath = code && (await keep(html, name, code).catch(() => undefined));
  if (code && docPath) await openFarmDoc(docPath, code);
  else await printDoc(html);
}
export const viewInvoicePdf = viewPdf;

async function keep(html: string, invoiceNumber: string, joinCode: string) {
  const body = { store: true, preview: true, joinCode, invoiceNumber, pdfBase64: await pdfBase64(html) } as const;
  return textIn((await ask<StoreDocument>('/api/invoice', body)).docPath);
}

/**
 * Whether the service host says that it no longer keeps a document. It fails where the host can't be reached: the page
 * that shows documents would only show the browser's own words then.
 */
export async function isKeptNoMore(docPath: string, code: string) {
  const looking = new AbortController();
  const look = fetch(storedFile(docPath, code), { signal: looking.signal }).then(({ status }) => status);
  try {
    return (await atMost(10, look)) === 404;
  } finally {
    looking.abort(); // the document itself is for that page to fetch
  }
}

/** Shows a document that the service host keeps for the farm. */
export const openFarmDoc = (docPath: string, code: string) =>
  openPage(storedFile(docPath, code), {
    bar: '#0E1207',
    controls: '#C1FF72',
  });
