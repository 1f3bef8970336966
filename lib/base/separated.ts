const SEPARATORS = [',', ';', '\t'];

/** The cells of a spreadsheet's text, line by line, whichever separator it was written with. Empty lines are left out. */
export function readSeparated(text: string): string[][] {
  const lines = text
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .filter((line) => line.trim());
  const pieces = SEPARATORS.map((separator) => lines[0]?.split(separator).length ?? 0);
  const separator = SEPARATORS[pieces.indexOf(Math.max(...pieces))]!;
  return lines.map((line) => cellsOf(line, separator));
}

function cellsOf(line: string, separator: string) {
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
