import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Row, RowArrow } from './Row';

test('all of a row is one button, named by its words; a lone row is none', () => {
  const open = vi.fn();
  const { rerender } = render(<Row title="Low Pasture" sub={['4 ha', null]} value="12 days" chevron onPress={open} />);
  fireEvent.click(screen.getByRole('button', { name: /^Low Pasture ?4 ha ?12 days$/ }));
  expect(open).toHaveBeenCalledTimes(1);
  rerender(<Row title="Low Pasture" />);
  expect(screen.queryByRole('button')).toBeNull();
});

test('what is picked and what is open is said; the arrow opens without picking', () => {
  const pick = vi.fn();
  const open = vi.fn();
  const { rerender } = render(
    <Row title="A1" picked={false} onPress={pick} end={<RowArrow label="Open A1" onPress={open} />} />,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Open A1' }));
  expect([pick.mock.calls.length, open.mock.calls.length]).toEqual([0, 1]);
  expect(screen.getByRole('checkbox', { name: 'A1', checked: false })).toBeTruthy();
  rerender(<Row title="A1" picked onPress={pick} />);
  expect(screen.getByRole('checkbox', { checked: true })).toBeTruthy();
  rerender(<Row title="Urgent (3)" label="Urgent, 3. Fold away" open onPress={pick} />);
  expect(screen.getByRole('button', { name: 'Urgent, 3. Fold away', expanded: true })).toBeTruthy();
});
