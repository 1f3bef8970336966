/**
 * Stands at the end of a printed page. An iPhone (and Safari) neither repeats a table's head on the next sheet nor keeps a
 * row whole, so there each sheet gets a table of its own. Android runs no scripts here, and needs none. It is text and no
 * function, since a phone's bundle keeps no source.
 */
export const ONE_PER_PAGE = `(() => {
  if (!/AppleWebKit/.test(navigator.userAgent) || /Chrom/.test(navigator.userAgent)) return;
  const paper = document.querySelector('.paper');
  const room = (paper.dataset.high * 96) / 25.4 - 8;
  const highOf = (element) => element.getBoundingClientRect().height;
  [...document.querySelectorAll('table')].forEach((table, n) => {
    const head = table.tHead;
    const body = table.tBodies[0];
    const above = n ? 0 : table.getBoundingClientRect().top - paper.getBoundingClientRect().top;
    const columns = document.createElement('colgroup');
    for (const cell of body.rows[0].cells)
      columns.appendChild(document.createElement('col')).style.width = cell.getBoundingClientRect().width + 'px';
    const pages = [[]];
    let used = above + highOf(head);
    for (const [row, high] of [...body.rows].map((row) => [row, highOf(row)])) {
      if (used + high > room && pages[pages.length - 1].length) {
        pages.push([]);
        used = highOf(head);
      }
      pages[pages.length - 1].push(row);
      used += high;
    }
    const parts = pages.map((rows, i) => {
      const part = table.cloneNode(false);
      part.style.tableLayout = 'fixed';
      if (n || i) part.style.breakBefore = 'page';
      part.append(columns.cloneNode(true), head.cloneNode(true));
      part.appendChild(document.createElement('tbody')).append(...rows);
      return part;
    });
    table.replaceWith(...parts);
  });
})();`;
