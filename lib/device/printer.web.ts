const FRAME = 'printed-page';

/**
 * Prints a page from a frame of its own: the browser would print the app's screen. It returns once the dialog is open, as
 * on a phone.
 */
export async function print(html: string) {
  document.getElementById(FRAME)?.remove(); // some browsers never tell that the dialog was closed
  const frame = document.createElement('iframe');
  frame.id = FRAME;
  frame.style.cssText = 'position:fixed;width:0;height:0;border:0;visibility:hidden';
  frame.srcdoc = html;
  const whole = new Promise((done) => (frame.onload = done)); // a long record takes many seconds; pictures come with the page
  document.body.append(frame);
  await whole;
  const page = frame.contentWindow!;
  const title = document.title;
  document.title = page.document.title; // what a PDF saved from the dialog is called
  page.addEventListener('afterprint', () => {
    document.title = title;
    frame.remove();
  });
  page.print();
}

/** No browser makes a PDF by itself. The local service host does it for the app; elsewhere the app prints. */
export async function makePdf(html: string): Promise<string | null> {
  const reply = await fetch(`${process.env.EXPO_PUBLIC_SERVICE_HOST ?? ''}/api/pdf`, {
    method: 'POST',
    body: JSON.stringify({ html }),
    signal: AbortSignal.timeout(120_000),
  }).catch(() => null);
  if (!reply?.ok || reply.headers.get('content-type') !== 'application/pdf') return null;
  return URL.createObjectURL(await reply.blob());
}
