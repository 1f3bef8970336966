export type Cell = string | number | null | undefined;

/** A spreadsheet's text, a line a row. What is missing is an empty cell. */
export const csvText = (rows: readonly (readonly Cell[])[]) => rows.map((row) => row.map(quoted).join(',')).join('\n');

function quoted(cell: Cell) {
  const text = String(cell ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Free text for a cell. A spreadsheet would run what begins like a formula. */
export const plainText = (text?: string | null) => (/^[=+\-@\t\r]/.test(text ?? '') ? `'${text}` : text);
