export type Cell = string | number | null | undefined;

const joined = (rows: readonly (readonly Cell[])[], written: (text: string) => string) =>
  rows.map((row) => row.map((cell) => written(String(cell ?? ''))).join(',')).join('\n');

const inQuotes = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** A spreadsheet's text, a line a row. What is missing is an empty cell. */
export const csvText = (rows: readonly (readonly Cell[])[]) =>
  joined(rows, (text) => (/[",\r\n]/.test(text) ? inQuotes(text) : text));

/** The same with every cell in quotes. */
export const quotedCsv = (rows: readonly (readonly Cell[])[]) => joined(rows, inQuotes);

/** Free text for a cell. A spreadsheet would run what begins like a formula. */
export const plainText = (text?: string | null) => (/^[=+\-@\t\r]/.test(text ?? '') ? `'${text}` : text);
