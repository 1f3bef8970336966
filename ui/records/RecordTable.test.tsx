import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { RecordTable, type RecordCell } from './RecordTable';
import { TablePage } from './TablePage';

const row = (first: string, cells: RecordCell[] = [], onPress?: () => void) => ({ key: first, first, cells, onPress });

test('each cell is read out with its column and its line; a gap says so', () => {
  const open = vi.fn();
  const cells = [
    { value: '', missing: true },
    { value: '' },
    { value: 'YES', warn: true },
    { value: 'UK341234200018, S2' },
  ];
  const rows = [row('UK341234100017', cells, open), row('Terramycin', cells)];
  const columns = ['Batch', 'Bottle', 'Over 48 months?', 'Group'];
  render(<RecordTable firstLabel="Animal" columns={columns} rows={rows} empty="None" />);
  expect(screen.getAllByRole('cell').map((cell) => [cell.getAttribute('aria-label'), cell.textContent])).toEqual(
    ['UK 341234 100017', 'Terramycin'].flatMap((first) => [
      [`Batch: To fill in. ${first}`, 'To fill in'],
      [`Bottle: none. ${first}`, '—'],
      [`Over 48 months?: YES. ${first}`, 'YES'],
      [`Group: UK 341234 200018, S2. ${first}`, 'UK 341234 200018, S2'],
    ]),
  );
  fireEvent.click(screen.getByRole('button')); // the one line with something to press
  expect(open).toHaveBeenCalledTimes(1);
});

test('of a long record the lines in view are drawn, wherever the page is', async () => {
  const rows = Array.from({ length: 25_000 }, (_, i) => row(`Line ${i}`));
  const { container } = render(
    <TablePage>
      <RecordTable firstLabel="Line" columns={[]} rows={rows} empty="None" />
    </TablePage>,
  );
  const page = [...container.querySelectorAll('div')].find((box) => getComputedStyle(box).overflowY === 'auto')!;
  for (const [top, line] of [
    [0, 0],
    [500_000, 9259],
    [25_000 * 54 - 100, 24_999],
  ] as const) {
    page.scrollTop = top;
    fireEvent.scroll(page);
    await screen.findByText(`Line ${line}`);
    expect(screen.getAllByText(/^Line \d/).length).toBeLessThan(100);
  }
  // The page tells once more where it is when the scrolling has ended, and that must be before the test ends.
  fireEvent.scroll(page);
  page.scrollTop = 0;
  await screen.findByText('Line 0');
});
