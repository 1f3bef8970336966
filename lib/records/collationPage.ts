import { fmtCount, fmtShortDate } from '@/lib/base/format';
import { html } from '@/lib/base/html';
import { fmtTotals } from '@/lib/store/health/doses';
import type { MedicineUse } from '@/lib/store/health/medicines';
import { amber, GAP, headRow, recordSheet, words } from './sheet';

const COLUMNS = ['Antibiotic product name', 'Total quantity used', 'Treatments'];

const REVIEW =
  'Once collated this data must be reviewed by your nominated veterinary surgeon — as part of your annual vet review.';

/** The antibiotics used from one day to another, as the farm's vet reviews them once a year. */
export function collationHtml(uses: readonly MedicineUse[], from: string, to: string) {
  const unmarked = uses.filter(({ antibiotic }) => antibiotic === null).map(({ product }) => product);
  return recordSheet({
    title: 'Annual Antibiotic Collation',
    note: `From ${fmtShortDate(from)} to ${fmtShortDate(to)}. Totals are added up from the medicine administration record.`,
    head: headRow(COLUMNS),
    columns: COLUMNS.length,
    rows: uses.filter(({ antibiotic }) => antibiotic).map(line),
    footer: [REVIEW, unmarked.length > 0 && below(`Not yet marked antibiotic or not: ${unmarked.join(', ')}.`)],
  });
}

function line({ product, totals, uncounted, treatments }: MedicineUse) {
  const unread = `+ ${fmtCount(uncounted, 'treatment')} with no amount we could add up — check and write in`;
  return html`<tr>
    <td>${words(product)}</td>
    <td>${fmtTotals(totals) || GAP}${uncounted > 0 && below(unread)}</td>
    <td>${treatments}</td>
  </tr>`;
}

const below = (text: string) => html`<br />${amber(text)}`;
