import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ComponentType } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { asked } from '@/lib/device/dialogBox.node';
import { printed, printer } from '@/lib/device/printer.node';
import { getAnimal, recordDeath, recordMovements } from '@/lib/store/herd/animals';
import { markGone } from '@/lib/store/herd/herdImport';
import { markManyReported, reportsDue } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import Herd from '@/routes/herd';
import RecordView from '@/routes/record-view';
import Register from '@/routes/register';
import ToFile from '@/routes/to-file';
import { params, press, router } from './setup';

freshFarm();
beforeEach(() => {
  printed.length = asked.length = 0;
  printer.fault = undefined;
});

test('the register says what is missing until it is there', async () => {
  await keepAnimals({ tag: 'UK341234100017', dob: '2026-11-04' }, { tag: 'UK341234200018' });
  await markGone([(await getAnimal('1'))!], 'moved_off', todayIso());
  await recordMovements(['0'], { direction: 'off', place: 'Hereford Market', date: '2026-12-01' });
  render(<Register />);
  await screen.findByText('2 entries');
  screen.getByText('Add your holding details');
  screen.getByText('1 entry is marked NOT YET');
  expect(screen.getAllByRole('cell').map((cell) => cell.textContent)).toEqual([
    ...['04/11/26', '—', '—', '—', '—', '—', '01/12/26', 'Hereford Market', 'Off NOT YET'],
    ...['—', '—', '—', '—', '—', '—', 'Day not known', '—', '—'],
  ]);

  await act(async () => {
    await markManyReported((await reportsDue()).map(({ id }) => id));
    await setMeta('farmName', 'Hill Farm');
    await setMeta('cph', '20/123/4567');
  });
  await screen.findByText('Off Yes');
  expect(screen.queryByText(/Add your holding details|NOT YET/)).toBeNull();
});

test('the register goes on paper, and a printer’s fault is told', async () => {
  render(<Register />);
  await screen.findByText('0 entries');
  await press('Print the register');
  await waitFor(() => expect(printed).toEqual([expect.stringContaining('No cattle recorded yet.')]));
  await press('View PDF'); // on a phone without a farm on the service host
  await waitFor(() => expect(printed).toHaveLength(2));
  printer.fault = 'Out of paper';
  await press('Print the register');
  await waitFor(() => expect(asked).toMatchObject([{ title: "Couldn't make the register", message: 'Out of paper' }]));
  await screen.findByRole('button', { name: 'Print the register' });
});

test.each<[list: string, List: ComponentType, row: string | RegExp]>([
  ['what is to file', ToFile, 'Recorded by mistake? ›'],
  ['the holding register', Register, /100017/],
  ['the fallen stock record', RecordView, /100017/],
])('%s leads to the page of an animal that is down as dead, which takes that back', async (_, List, row) => {
  await keepAnimals({ tag: 'UK341234100017' });
  await recordDeath({ animalId: '0', date: todayIso() });
  params.kind = 'fallen';
  render(<List />);
  await press(row);
  expect(router.push).toHaveBeenCalledWith({ pathname: '/animal/[id]', params: { id: '0' } });
});

test('a search in any group leads also to one that has left', async () => {
  await keepAnimals({ tag: 'UK341234100017', groupName: 'Breeding' }, { tag: 'UK341234200018', status: 'moved_off' });
  Object.assign(params, { type: 'beef', view: 'groups', group: 'Breeding' });
  render(<Herd />);
  fireEvent.change(await screen.findByPlaceholderText('Search 1 by tag or breed'), { target: { value: '0018' } });
  await press(/200018/);
  expect(router.push).toHaveBeenCalledWith({ pathname: '/animal/[id]', params: { id: '1' } });
});
