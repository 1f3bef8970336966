import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { todayIso } from '@/lib/base/days';
import { addVisitor } from '@/lib/store/health/visitors';
import { removeMeta, setMeta } from '@/lib/store/meta';
import { addBill } from '@/lib/store/money/bills';
import { addReceipt } from '@/lib/store/money/receipts';
import Home from '@/routes/(tabs)/index';
import Livestock from '@/routes/(tabs)/livestock';
import Money from '@/routes/(tabs)/money';
import NeedsYou from '@/routes/attention';
import Herd from '@/routes/herd';
import Milk from '@/routes/milk';
import Records from '@/routes/records';
import HoldingRegister from '@/routes/register';
import { params } from './setup';

freshFarm();

const NOTHING =
  /Nothing needs you|No animals yet|No animals on the register|None yet|Nobody in this group|Nothing in withdrawal|nothing needs you|entries on file|No milk/;

test.each([
  ['Home', Home, {}],
  ['Needs you', NeedsYou, {}],
  ['the herds', Livestock, {}],
  ['the register', Livestock, { herd: 'beef' }],
  ['a herd’s health', Herd, { type: 'beef', view: 'health' }],
  ['a health list', Herd, { type: 'beef', view: 'health', list: 'withdrawal' }],
  ['a group', Herd, { type: 'beef', view: 'groups', group: 'Calf' }],
  ['the assurance records', Records, {}],
  ['the holding register', HoldingRegister, {}],
  ['the milk', Milk, {}],
])('%s: while a farm’s first records are on their way, that there is none says nothing', async (_, Screen, address) => {
  Object.assign(params, address);
  await setMeta('arrival', 'coming');
  render(<Screen />);
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryAllByText(NOTHING)).toEqual([]);
  await act(() => setMeta('arrival', 'late'));
  await screen.findByText('Your farm’s records aren’t here yet.');
  expect(screen.queryAllByText(NOTHING)).toEqual([]);
  await act(() => removeMeta('arrival'));
  await screen.findAllByText(NOTHING);
});

test.each([
  ['Home', Home, {}],
  ['the herds', Livestock, {}],
  ['the register', Livestock, { herd: 'beef' }],
  ['a herd', Herd, { type: 'beef' }],
  ['its groups', Herd, { type: 'beef', view: 'groups' }],
  ['a group', Herd, { type: 'beef', view: 'groups', group: 'Calf' }],
  ['the holding register', HoldingRegister, {}],
])('%s: what has come of a farm’s first records doesn’t pass for all of them', async (_, Screen, address) => {
  Object.assign(params, address);
  await keepAnimals({ tag: 'UK1', dob: todayIso(), groupName: 'Calf' });
  await setMeta('arrival', 'coming');
  render(<Screen />);
  await screen.findByText('Your farm’s records are on their way.');
  await screen.findAllByText(/UK1|so far|^1$/);
  await act(() => setMeta('arrival', 'late'));
  await screen.findByText('Your farm’s records aren’t here yet.');
  await act(() => removeMeta('arrival'));
  await waitFor(() => expect(screen.queryByText(/Your farm’s records|so far/)).toBeNull());
  await screen.findAllByText(/UK1|^1$|^1 cattle$/);
});

test('Money gives no sum of papers that are still coming in', async () => {
  const today = todayIso();
  await addBill({ payee: 'Vet', dueDate: today, amount: 120 });
  await addReceipt({ supplier: 'Mill', spentAt: today, total: 30 });
  await setMeta('arrival', 'coming');
  render(<Money />);
  await screen.findByText('Your farm’s records are on their way.');
  await waitFor(() => expect(screen.getAllByText('—')).toHaveLength(3));
  expect(screen.queryByText(/£|to pay|unpaid|filed/)).toBeNull();
  await act(() => removeMeta('arrival'));
  await screen.findByText('1 to pay');
  expect(screen.queryByText('—')).toBeNull();
});

test('of the assurance records that have come, none is said to lack nothing before the others are here', async () => {
  await addVisitor({ name: 'Sam Reed', visitedOn: '2026-04-01' });
  await setMeta('arrival', 'coming');
  render(<Records />);
  await screen.findByRole('button', { name: /^Visitor Book, 1/ });
  expect(screen.queryByText(NOTHING)).toBeNull();
  await act(() => removeMeta('arrival'));
  await screen.findByText(NOTHING);
});
