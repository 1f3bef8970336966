import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { renameTable } from '@/dev/renameTable';
import { asked } from '@/lib/device/dialogBox.node';
import { listAnimals, recordMovement } from '@/lib/store/herd/animals';
import { removeMeta, setMeta } from '@/lib/store/meta';
import Livestock from '@/routes/(tabs)/livestock';
import AnimalDetail from '@/routes/animal/[id]';
import { params, pick, press, router } from './setup';

freshFarm();

const search = (text: string) =>
  fireEvent.change(screen.getByLabelText('Search by tag number'), { target: { value: text } });
const groups = async () => (await listAnimals()).map(({ tag, groupName }) => `${tag}: ${groupName}`).sort();

test('no herd is called empty that can’t be read', async () => {
  await renameTable('animals', 'lost');
  render(<Livestock />);
  await screen.findByText('This didn’t load');
  expect(screen.queryByText(/Put them in|None yet/)).toBeNull();
  await renameTable('lost', 'animals');
  await press('Try again');
  await screen.findByText('Put them in from Record');
});

test('the page of an animal that isn’t here says so', async () => {
  params.id = 'gone';
  render(<AnimalDetail />);
  await screen.findByText(/^This animal isn’t on this phone/);
});

test('the marks fit all that is picked, also what a search has hidden since; a failed save keeps the picks', async () => {
  await born('A1');
  await born('B2', { species: 'sheep' });
  params.herd = 'all';
  render(<Livestock />);
  await press('Select');
  await pick(/A1/);
  search('B');
  expect(screen.queryByText('A1')).toBeNull();
  await pick(/B2/);
  expect(screen.getByText('Put 2 into')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Breeding ewes' })).toBeNull();

  await renameTable('animals', 'lost');
  await press('Finishers');
  await expect.poll(() => asked.pop()).toMatchObject({ title: "Didn't save", message: 'Try again in a minute.' });
  await renameTable('lost', 'animals');
  await press('Finishers');
  await screen.findByText('2 animals moved into Finishers.');
  expect(await groups()).toEqual(['A1: Finishers', 'B2: Finishers']);
  expect(screen.queryByText(/^Put/)).toBeNull();
});

test('a search finds those that have left; the wand opens its animal, or says that it isn’t here', async () => {
  const sold = await born('UK341234100017');
  await recordMovement({ animalId: sold.id, direction: 'off', place: 'Ludlow Market', date: '2025-02-01' });
  await born('UK341234100024');
  params.herd = 'beef';
  render(<Livestock />);
  await screen.findByText('Filter & sort — 1 on farm');
  expect(screen.queryByText('Moved off')).toBeNull();
  search('0017');
  await screen.findByText('Moved off');
  search('99');
  await screen.findByText('Nothing matches that. Clear the filters to see the herd.');

  const read = (text: string) => {
    search(text);
    fireEvent.keyDown(screen.getByLabelText('Search by tag number'), { key: 'Enter' });
  };
  read('826341234100017');
  await expect.poll(() => router.push.mock.lastCall?.[0]).toMatchObject({ params: { id: sold.id } });
  await screen.findByText('Filter & sort — 1 on farm');
  read('UK341234100099');
  await expect.poll(() => asked.pop()?.title).toBe("UK341234100099 isn't on your farm");
  read('1234567890');
  await expect.poll(() => asked.pop()?.message).toBe('The wand sent “1234567890”. Screenshot this to support.');
});

test('a focus list is picked from at once, whatever was filtered before; Back leaves it for the screen before', async () => {
  await born('A1', { sex: 'male' });
  params.group = 'Finishers';
  const { rerender } = render(<Livestock />);
  await screen.findByText('Nothing matches that. Clear the filters to see the herd.');
  delete params.group;
  params.focus = 'needsType';
  rerender(<Livestock />);
  await screen.findByText('Cattle to mark — bull, steer, cow or heifer · 1');
  await pick(/A1/);
  await press('Open A1');
  expect(router.push.mock.lastCall?.[0]).toMatchObject({ pathname: '/animal/[id]' });
  params.focus = 'assured'; // from Home again, with another list
  rerender(<Livestock />);
  await screen.findByText('Bought in — from farm-assured farms? · 0');
  expect(screen.queryByText('Put 1 into')).toBeNull();
  params.focus = 'needsType';
  rerender(<Livestock />);
  await pick(/A1/);
  await press('Steers');
  await screen.findByText('steer');
  await press('Select');
  router.canGoBack.mockReturnValueOnce(true);
  await press('Back');
  expect(router.setParams).toHaveBeenCalledWith({ focus: undefined });
  expect(router.back).toHaveBeenCalled();
});

test('what can’t be read is never taken for an empty register', async () => {
  await born('A1');
  await renameTable('animals', 'lost');
  params.herd = 'beef';
  render(<Livestock />);
  await screen.findByText('This didn’t load');
  expect(screen.queryByText(/No animals yet/)).toBeNull();
  await renameTable('lost', 'animals');
  await press('Try again');
  await screen.findByText('A1');
});

test('a list of work grows while the farm’s first records come in, and then keeps what is marked in sight', async () => {
  await setMeta('arrival', 'coming');
  params.focus = 'needsType';
  render(<Livestock />);
  await screen.findByText('Your farm’s records are on their way.');
  await born('A1', { sex: 'male' });
  await screen.findByRole('checkbox', { name: /A1/ });
  await born('B2', { sex: 'male' });
  await removeMeta('arrival');
  await pick(/B2/);
  await press('Steers');
  await screen.findByText('steer');
  expect(screen.getByText('B2')).toBeTruthy();
});
