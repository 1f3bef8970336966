const SEPARATORS = [',', ';', '\t'] as const;
type Separator = (typeof SEPARATORS)[number];

/** How far down a table's header may stand: programs write what it is about above it. */
const TITLES = 20;

/**
 * The cells of a spreadsheet's text, line by line, whichever separator it was written with. Empty lines are left out, and
 * so is what stands above the header.
 */
export function readSeparated(text: string, isHeader: (cells: string[]) => boolean): string[][] {
  const lines = text
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .filter((line) => line.trim());
  const cut = (from: number, separator: Separator) => lines.slice(from).map((line) => cellsOf(line, separator));
  for (const separator of SEPARATORS) {
    const header = lines.slice(0, TITLES).findIndex((line) => isHeader(cellsOf(line, separator)));
    if (header >= 0) return cut(header, separator);
  }
  const pieces = SEPARATORS.map((separator) => lines[0]?.split(separator).length ?? 0);
  return cut(0, SEPARATORS[pieces.indexOf(Math.max(...pieces))]!);
}

function cellsOf(line: string, separator: Separator) {
  const cells = [''];
  let quoted = false;
  for (let i = 0; i < line.length; i++) {
    const char = line[i]!;
    if (char === '"' && quoted && line[i + 1] === '"') i++;
    else if (char === '"') {
      quoted = !quoted;
      continue;
    } else if (char === separator && !quoted) {
      cells.push('');
      continue;
    }
    cells[cells.length - 1] += char;
  }
  return cells.map((cell) => cell.trim());
}
