import { inDocuments } from '@/lib/device/files';
import { offerText } from '@/lib/device/offerFile';
import { sharePdf } from '@/lib/link/documents';
import type { DairyCostings } from './costings';
import { costingsCsv } from './costingsCsv';
import { costingsHtml } from './costingsHtml';

const titleOf = ({ from, to }: DairyCostings) => `Dairy costings ${from} to ${to}`;

/** Offers the costings as a PDF to the phone's other apps. */
export const sharePages = (pack: DairyCostings) => sharePdf(costingsHtml(pack), titleOf(pack));

/** Tells a spreadsheet that the text is UTF-8: without it Excel shows £ as two letters. */
const UTF_8 = '\uFEFF';

/** The same as a spreadsheet. */
export const shareSheet = (pack: DairyCostings) =>
  offerText(inDocuments(`${titleOf(pack)}.csv`), UTF_8 + costingsCsv(pack), titleOf(pack));
