import { html, type Html } from './html';
import { ONE_PER_PAGE } from './onePerPage';

type Printout = {
  /** What a PDF saved from the print dialog is called. */
  title: string;
  /** The sheet lies on its side. */
  lies?: boolean;
  /** The white around it, in millimetres. */
  margin?: number;
  /** The page reaches the paper's edges, and keeps its own white: only between its sheets is some left. */
  bleeds?: boolean;
  /** The page's own styles. */
  css: string;
  body: Html;
};

const A4 = { short: 210, long: 297 };

/** What a page that bleeds leaves white between two sheets, in millimetres. */
const BETWEEN = 12;

/** A document of as many A4 sheets as it needs, for every printer that a phone or browser has. */
export function printout({ title, lies = false, bleeds = false, margin = bleeds ? 0 : 10, css, body }: Printout) {
  const wide = (lies ? A4.long : A4.short) - 2 * margin;
  const high = (lies ? A4.short : A4.long) - 2 * margin;
  // Print dialogs leave out grounds unless they are told. An iPhone goes by the width of .paper.
  const styles = `@page { size: A4 ${lies ? 'landscape' : 'portrait'}; margin: ${margin}mm }
${bleeds ? `@media print { @page { margin: ${BETWEEN}mm 0 } @page :first { margin-top: 0 } }` : ''}
* { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact }
body { margin: 0 }
.paper { width: ${wide}mm }
thead { display: table-header-group }
tfoot { display: table-row-group }
tr { break-inside: avoid }
table.next { break-before: page }
${css}`;
  return html`<!doctype html>
    <html lang="en-GB">
      <head>
        <meta charset="utf-8" />
        <title>${title}</title>
        <style>
          ${{ markup: styles }}
        </style>
      </head>
      <body>
        <div class="paper" data-high="${high}" data-between="${bleeds ? BETWEEN : 0}">${body}</div>
        <script>
          ${{ markup: ONE_PER_PAGE }};
        </script>
      </body>
    </html>`.markup;
}

/** One table of 25,000 rows is more than a browser can print. */
const ROWS_PER_TABLE = 500;

/** A table of any length, its head on every sheet. */
export function printedTable(head: Html, rows: readonly Html[]): Html[] {
  const tables = [];
  for (let at = 0; at === 0 || at < rows.length; at += ROWS_PER_TABLE)
    tables.push(
      html`<table class="${at ? 'next' : ''}">
        <thead>
          ${head}
        </thead>
        <tbody>
          ${rows.slice(at, at + ROWS_PER_TABLE)}
        </tbody>
      </table>`,
    );
  return tables;
}
