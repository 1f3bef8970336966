import { fmtMoney } from '@/lib/base/format';
import { html, type Html } from '@/lib/base/html';
import { sumOf } from '@/lib/base/money';
import { printedTable, printout } from '@/lib/base/printout';
import { dayWords } from '@/lib/books/dateWords';
import type { FigureLine } from '@/lib/books/incomeTax/itsa';
import type { YearEndNotes } from '@/lib/books/yearEnd/yearEndPack';
import { aboutVat } from '@/lib/money/totals/booksCsv';
import type { Pack } from './pack';
import { packTables } from './tables';

const CSS = `body { font: 10pt/1.4 Helvetica, Arial, sans-serif; color: #14170f; overflow-wrap: anywhere }
h1 { font-size: 18pt; line-height: 1.2; margin: 0 0 1mm }
p { margin: 0 }
table { width: 100%; border-collapse: collapse }
th { padding: 7mm 0 1mm; text-align: left; font-size: 12pt }
td { padding: 1.2mm 0; border-bottom: 0.4pt solid #c9cec1; vertical-align: top }
.amount { width: 34mm; padding-left: 4mm; text-align: right; white-space: nowrap }
.sum td { font-weight: bold; border-bottom: 1pt solid #14170f }
.note { color: #5a6152; font-size: 9pt }`;

const line = ({ label, amount }: FigureLine, kind = '') =>
  html`<tr class="${kind}">
    <td>${label}</td>
    <td class="amount">${fmtMoney(amount)}</td>
  </tr>`;

const words = (text: string, kind = '') =>
  html`<tr>
    <td colspan="2" class="${kind}">${text}</td>
  </tr>`;

/** A table's title is its head, so that it stands on each sheet that the table reaches. */
const titled = (title: string, rows: readonly Html[]) =>
  printedTable(
    html`<tr>
      <th colspan="2">${title}</th>
    </tr>`,
    rows,
  );

const figures = ({ title, lines, sum, note }: ReturnType<typeof packTables>[number]) =>
  titled(title, [
    ...lines.map((one) => line(one)),
    ...(sum ? [line({ label: sum, amount: sumOf(lines.map(({ amount }) => amount)) }, 'sum')] : []),
    ...(note ? [words(note, 'note')] : []),
  ]);

/** The pack as the accountant gets it. */
export function packPage(pack: Pack, farmName: string, notes?: YearEndNotes) {
  const [profit, ...tables] = packTables(pack).map(figures);
  return printout({
    title: `Year-end pack to ${pack.to}`,
    css: CSS,
    body: html`
      <h1>${farmName}</h1>
      <p>Year-end pack, ${dayWords(pack.from)} to ${dayWords(pack.to)}</p>
      <p class="note">
        A draft for you and your accountant to check, worked out from your records. Not audited. ${aboutVat(pack.books)}
      </p>
      ${profit}
      ${
        pack.notes.length > 0 &&
        titled(
          'To know about these figures',
          pack.notes.map((note) => words(note)),
        )
      }
      ${tables}
      ${
        notes &&
        titled(
          "Farmer Tovo's notes",
          [notes.summary, ...notes.questions].map((note) => words(note)),
        )
      }
    `,
  });
}
