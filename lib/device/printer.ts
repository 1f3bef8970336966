import { printAsync, printToFileAsync } from 'expo-print';

/** A4 in points, lying as the page's own @page rule has it. Phones don't ask the page, an iPhone not even for its margins. */
function sheet(html: string) {
  const [, rule = ''] = /@page\s*\{([^}]*)\}/.exec(html) ?? [];
  const lies = /landscape/.test(rule);
  const edge = (Number(/margin:\s*([\d.]+)mm/.exec(rule)?.[1] ?? 0) * 72) / 25.4;
  return {
    html,
    width: lies ? 842 : 595,
    height: lies ? 595 : 842,
    orientation: lies ? ('landscape' as const) : ('portrait' as const), // for the print dialog
    margins: { left: edge, top: edge, right: edge, bottom: edge }, // iPhone
  };
}

/** Prints a page. The farmer closing the dialog is no error. */
export async function print(html: string) {
  try {
    await printAsync(sheet(html));
  } catch (error) {
    if (!/did not complete|cancel/i.test(error instanceof Error ? error.message || String(error) : String(error)))
      throw error;
  }
}

/** Makes a PDF of a page, in a file that the phone may delete. Null on a device that only prints. */
export const makePdf = async (html: string): Promise<string | null> => (await printToFileAsync(sheet(html))).uri;
