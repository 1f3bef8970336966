/**
 * Stands at the end of a printed page. An iPhone (and Safari) neither repeats a table's head on the next sheet nor keeps a
 * row whole, so there each sheet gets a table of its own. Android runs no scripts here, and needs none. It is text and no
 * function, since a phone's bundle keeps no source.
 */
export const ONE_PER_PAGE = `(() => {
  if (!/AppleWebKit/.test(navigator.userAgent) || /Chrom/.test(navigator.userAgent)) return;
  const paper = document.querySelector('.paper');
  const px = (mm) => (mm * 96) / 25.4;
  const between = px(paper.dataset.between); // white at the foot of a sheet and the head of the next one
  const sheetHigh = px(paper.dataset.high);
  const room = sheetHigh - 8 - between;
  const topOf = (element) => element.getBoundingClientRect().top;
  const bottomOf = (element) => element.getBoundingClientRect().bottom;
  const nextSheet = () => {
    const gap = document.createElement('div');
    gap.style.cssText = 'break-before: page; height: ' + between + 'px';
    return gap;
  };
  let first = paper; // what the sheet begins with
  let last = null; // the last of the tables, which ends so far down its sheet
  let end = 0;
  for (const head of document.querySelectorAll('thead')) {
    const table = head.parentNode;
    const isNext = table.classList.contains('next');
    if (isNext) first = table;
    const rows = [...table.rows].slice(head.rows.length);
    const sheets = [[]];
    const tops = [...rows.map(topOf), bottomOf(table)]; // so that what lies between two rows counts too
    const headHigh = tops[0] - topOf(table);
    let used = ((topOf(table) - topOf(first)) % sheetHigh) + headHigh;
    rows.forEach((row, i) => {
      const high = tops[i + 1] - tops[i];
      if (used + high > room && used > between + headHigh) {
        const sheet = sheets[sheets.length - 1];
        const title = sheet[sheet.length - 1]?.className === 'group' && sheet.pop();
        sheets.push(title ? [title] : []); // what names the rows to come goes with them
        used = between + headHigh + (title ? tops[i] - tops[i - 1] : 0);
      }
      sheets[sheets.length - 1].push(row);
      used += high;
    });
    last = table;
    end = used;
    if (sheets.length === 1) continue;
    const columns = document.createElement('colgroup');
    for (const cell of (rows.find((row) => [...row.cells].every((cell) => cell.colSpan === 1)) || head.rows[0]).cells)
      columns.appendChild(document.createElement('col')).style.width = cell.getBoundingClientRect().width + 'px';
    const parts = sheets.map((rows, i) => {
      const part = table.cloneNode(false);
      part.style.tableLayout = 'fixed';
      if (i || isNext) part.style.breakBefore = between ? 'auto' : 'page';
      part.append(columns.cloneNode(true), head.cloneNode(true));
      part.appendChild(document.createElement('tbody')).append(...rows);
      return part;
    });
    first = last = parts[parts.length - 1];
    table.replaceWith(...parts.flatMap((part, i) => (between && i ? [nextSheet(), part] : [part])));
    if (!sheets[0].length) parts[0].remove(); // no room left on the sheet that it was to begin on
  }
  // What is longer than a sheet keeps at least its own pieces whole.
  const wholes = (block) => (bottomOf(block) - topOf(block) > room - between ? [...block.children] : [block]);
  for (const block of between ? [...document.querySelectorAll('.whole')].flatMap(wholes) : []) {
    if (end + bottomOf(block) - bottomOf(last) <= room) continue;
    last = nextSheet();
    end = between;
    block.before(last);
  }
})();`;
