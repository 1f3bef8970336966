import { inCache, writeBytes } from './files';

/** Prints a page from a frame of its own: the browser would print the app's screen. */
export async function print(html: string) {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position:fixed;width:0;height:0;border:0;visibility:hidden';
  frame.srcdoc = html;
  const loaded = new Promise((done) => (frame.onload = done));
  document.body.append(frame);
  await loaded;
  const page = frame.contentWindow!;
  const title = document.title;
  document.title = page.document.title; // what a PDF saved from the dialog is called
  const closed = new Promise((done) => page.addEventListener('afterprint', done)); // print() may return before
  page.print();
  await closed;
  document.title = title;
  frame.remove();
}

/** No browser makes a PDF by itself. The local service host does it for the app; elsewhere the app prints. */
export async function makePdf(html: string): Promise<string | null> {
  const reply = await fetch(`${process.env.EXPO_PUBLIC_SERVICE_HOST ?? ''}/api/pdf`, {
    method: 'POST',
    body: JSON.stringify({ html }),
  }).catch(() => null);
  if (!reply?.ok || reply.headers.get('content-type') !== 'application/pdf') return null;
  const address = inCache(`paper-${Date.now()}.pdf`);
  await writeBytes(address, new Uint8Array(await reply.arrayBuffer()));
  return address;
}
