import { html, type Html, type Piece } from '@/lib/base/html';
import { printout, printedTable } from '@/lib/base/printout';

/** What the farm's records on paper have in common. */
type Sheet = {
  title: string;
  note: string;
  /** Stands over the table. */
  above?: Html;
  /** The rows of the table's head. */
  head: Html;
  columns: number;
  rows: readonly Html[];
  /** Said where there are none. */
  empty?: string;
  footer: Piece;
  /** Styles of its own. */
  css?: string;
};

const CSS = `body { font: 9pt -apple-system, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; color: #14170f }
h1 { font-size: 15pt; margin: 0 0 1mm }
.note, .footer { font-size: 8pt; color: #5a6152 }
.note { margin: 0 0 4mm }
table { width: 100%; border-collapse: collapse }
th, td { border: 0.4pt solid #9aa290; padding: 1.6mm 1.4mm; text-align: left; vertical-align: top }
th { font-size: 7.5pt; background: #eff3e8 }
.warn { font-weight: bold; background: #fbefe2 }
.amber { font-weight: bold; color: #b4761f }
.long { overflow-wrap: anywhere }
.footer { border-top: 1pt solid #c9cec1; margin-top: 5mm; padding-top: 3mm }`;

/** What someone has to look at, or write in. */
export const amber = (text: string) => html`<span class="amber">${text}</span>`;

/** More letters than each of twelve columns has room for. */
const LONG_WORD = /(\S{17,})/;

/**
 * A cell's text, whose long words may be broken, as an e-mail address or a medicine's name: they would widen the table past
 * the sheet, and the printer would shrink the whole page.
 */
export const words = (text: string): Piece[] =>
  text.split(LONG_WORD).map((part, i) => (i % 2 ? html`<span class="long">${part}</span>` : part));

/** Stands where the records lack what an assessor asks for. */
export const GAP = amber('—');

export const recordSheet = ({
  title,
  note,
  above,
  head,
  columns,
  rows,
  empty = 'Nothing recorded yet.',
  footer,
  css = '',
}: Sheet) =>
  printout({
    title,
    lies: true,
    css: CSS + css,
    body: html`
      <h1>${title}</h1>
      <p class="note">${note}</p>
      ${above} ${printedTable(head, rows.length ? rows : [nothing(columns, empty)])}
      <div class="footer">${footer}</div>
    `,
  });

const nothing = (columns: number, words: string) =>
  html`<tr>
    <td colspan="${columns}">${words}</td>
  </tr>`;

export const headRow = (headings: readonly string[]) =>
  html`<tr>
    ${headings.map((heading) => html`<th>${heading}</th>`)}
  </tr>`;
