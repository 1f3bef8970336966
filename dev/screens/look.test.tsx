import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { asked } from '@/lib/device/dialogBox.node';
import { todaysLook, type FarmLook, type LookItem } from '@/lib/land/look/look';
import { write } from '@/lib/store/db';
import { saveField, type FieldRecord } from '@/lib/store/land/fields';
import { listNotes } from '@/lib/store/talk/notebook';
import { LookPanel, type LookMark } from '@/ui/land/map/LookPanel';
import { press, router } from './setup';

freshFarm();

const leasow = { id: 'l', name: 'Leasow', kind: null } as FieldRecord;
const shed = { id: 's', name: 'Shed', kind: 'building' } as FieldRecord;
const groups = [{ key: 'cattle:Calf', label: 'Calf', kind: 'cattle', count: 3 }] as const;
const item: LookItem = { title: 'Top it', why: 'Thistles.', fields: [] };
const lookWith = (...items: Partial<LookItem>[]): FarmLook => ({
  headline: 'Top the Leasow',
  items: items.map((given) => ({ ...item, ...given })),
  caveats: ['It may rain.', 'Or not.'],
  madeAt: '2026-12-17T09:00:00.000Z',
});

const onShow = vi.fn();
const onAgain = vi.fn();

function Panel({ look, fetching = false }: { look: FarmLook | null; fetching?: boolean }) {
  const [marks, setMarks] = useState<Record<number, LookMark>>({});
  const onMark = (at: number, mark: LookMark) => setMarks({ ...marks, [at]: mark });
  return <LookPanel {...{ look, fetching, marks, onMark, onAgain, onShow, groups, places: [leasow, shed] }} />;
}

test.each<[string, Partial<LookItem>, string | null, object?]>([
  [
    'a group to move',
    { action: { kind: 'move', group: 'calf', field: 'LEASOW' } },
    'Move them',
    { pathname: '/field-move', params: { group: 'cattle:Calf', to: 'l' } },
  ],
  [
    'a group that isn’t there',
    { action: { kind: 'move', group: 'Bulls' }, fields: ['Shed'] },
    'Move them',
    { pathname: '/field-move', params: { to: 's' } },
  ],
  [
    'a job',
    { action: { kind: 'job', task: 'topping', field: 'Gone' }, fields: ['leasow'] },
    'Send the job',
    { pathname: '/field-job', params: { fields: 'l', task: 'topping' } },
  ],
  [
    'a job of no known kind',
    { action: { kind: 'job', task: 'magic' } },
    'Send the job',
    { pathname: '/field-job', params: {} },
  ],
  [
    'a field',
    { action: { kind: 'field', field: 'Leasow' } },
    'Open Leasow',
    { pathname: '/field', params: { id: 'l' } },
  ],
  ['a shed', { action: { kind: 'field', field: 'shed' } }, 'Open Shed', { pathname: '/building', params: { id: 's' } }],
  ['a field that isn’t there', { action: { kind: 'field', field: 'Gone' } }, null],
  ['nothing to do', {}, null],
])('%s', async (_, given, title, route) => {
  render(<Panel look={lookWith(given)} />);
  if (title) await press(title);
  else
    expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual([
      'Done',
      'Not that',
      'Ask Tovo about the farm',
      'Look again',
    ]);
  expect(router.push.mock.calls).toEqual(route ? [[route]] : []);
});

test('an item shows its field on the map, and is done or turned down, of which the assistant is told', async () => {
  render(<Panel look={lookWith({ fields: ['Shed', 'leasow'] }, { title: 'Sell up', fields: ['Shed'] })} />);
  screen.getByText('Thursday 17 Dec · from your map, the satellite, the weather and his notebook');
  screen.getByText('It may rain. Or not.');
  expect(screen.queryByRole('button', { name: /^Sell up/ })).toBeNull();
  await press(/^Top it/);
  expect(onShow).toHaveBeenCalledWith(leasow);
  fireEvent.click(screen.getAllByRole('button', { name: 'Done' })[0]!);
  await screen.findByText('Done.');
  await press('Not that');
  await screen.findByText('Noted: not that one. Tovo will bear it in mind.');
  expect(await listNotes()).toMatchObject([{ kind: 'feedback', text: 'Didn’t want: Sell up', about: 'farm' }]);
});

test('what couldn’t be noted isn’t said to be', async () => {
  render(<Panel look={lookWith({})} />);
  await listNotes();
  await write((db) => db.run('DROP TABLE tovo_notes'));
  await press('Not that');
  await expect.poll(() => asked.pop()?.title).toBe("Didn't save");
  expect(screen.queryByText(/^Noted/)).toBeNull();
});

test('without a look the panel says why, and offers to try again', async () => {
  const { rerender } = render(<Panel look={null} />);
  screen.getByText('Needs signal the first time.');
  await press('Try again');
  expect(onAgain).toHaveBeenCalledTimes(1);
  rerender(<Panel look={null} fetching />);
  screen.getByText('Reading the map, the weather and his notebook…');
  fireEvent.click(screen.getByRole('button', { name: 'Looking…' }));
  expect(onAgain).toHaveBeenCalledTimes(1);
  await saveField({ name: 'Leasow' });
  await todaysLook();
  rerender(<Panel look={null} />);
  screen.getByText('Couldn’t get a look: Turn on cloud backup first (More → Your data)');
});
