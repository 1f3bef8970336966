import { startChromium } from '@/dev/chromium';
import { chromiumHere } from '@/dev/tasks.mjs';
import { Refused } from '@/lib/link/failures';

/**
 * Makes a page's PDF as a phone would, for the app in a browser, which can't. The page comes from outside: it runs no
 * script and reaches no network.
 */
export async function makePdf(html: string) {
  const executablePath = chromiumHere();
  if (!executablePath) throw new Refused(501, { error: 'There is no Chromium here to make a PDF with' });
  const browser = await startChromium(executablePath);
  try {
    const page = await (await browser.newContext({ javaScriptEnabled: false, offline: true })).newPage();
    await page.setContent(html, { timeout: 0 }); // a record of 25,000 lines takes half a minute
    return await page.pdf({ preferCSSPageSize: true, printBackground: true });
  } finally {
    await browser.close();
  }
}
