const SEPARATORS = ['\t', ';', ','] as const;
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
    .split(/\r\n?|\n/)
    .filter((line) => line.trim());
  // A title with commas in it may pass for a header, and so may half of one: the true separator finds the most columns.
  let [from, most, separator] = [0, 0, mostUsed(lines)];
  for (const tried of SEPARATORS) {
    const header = lines.slice(0, TITLES).findIndex((line) => isHeader(cellsOf(line, tried)));
    const columns = header < 0 ? 0 : cellsOf(lines[header]!, tried).length;
    if (columns > most) [from, most, separator] = [header, columns, tried];
  }
  return lines.slice(from).map((line) => cellsOf(line, separator));
}

/** A comma may be a decimal point, so it parts the cells only where nothing else does. */
const mostUsed = (lines: readonly string[]): Separator =>
  SEPARATORS.find((separator) => lines.filter((line) => line.includes(separator)).length * 2 >= lines.length) ?? ',';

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
