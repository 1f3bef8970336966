import { beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayHere } from '@/lib/base/days';
import { shortDay } from '@/lib/base/when';
import { recordDeath, setAnimalGroup } from '@/lib/store/herd/animals';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { deleteField, saveField } from '@/lib/store/land/fields';
import { grassFactor, moveGroup } from '@/lib/store/land/grazing';
import { listStays } from '@/lib/store/land/whereStock';
import {
  groupLine,
  moveBanner,
  moveInHand,
  newMove,
  readStock,
  saveMove,
  whatMoveLacks,
  type AskedMove,
  type MoveAnswers,
} from './moveStock';

freshFarm();

const group = { key: 'cattle:Breeding', label: 'Breeding', kind: 'cattle', count: 2 } as const;
const today = todayHere();
const ago = (days: number) => addDays(today, -days);

beforeEach(async () => {
  await keepAnimals({ groupName: 'Breeding' }, { groupName: 'Breeding' });
  await saveField({ id: 'top', name: 'Top' });
  await saveField({ id: 'low', name: 'Low' });
  await saveField({ id: 'shed', name: 'Shed', kind: 'building', buildingType: 'cattle_shed' });
  await saveField({ id: 'clamp', name: 'Clamp', kind: 'building', buildingType: 'clamp' });
});

const inHand = async (asked: AskedMove, more: Partial<MoveAnswers> = {}) => {
  const stock = await readStock();
  return moveInHand({ ...newMove(asked, stock), ...more }, stock);
};

test.each([
  [{}, 'Which stock are you moving?'],
  [{ to: 'top' }, 'Which stock are you moving?'],
  [{ group: 'gone' }, 'Which stock are you moving?'],
  [{ group: group.key }, 'Tap the field or shed Breeding are going into'],
  [{ group: group.key, to: 'shed' }, 'Breeding → Shed'],
  [{ group: group.key, to: 'off' }, 'Breeding off the map'],
  [{ group: group.key, to: 'clamp' }, 'Breeding off the map'],
])('asked for %o, the map says “%s”', async (asked, banner) =>
  expect(moveBanner(await inHand(asked)).main).toBe(banner),
);

test('the form follows the records: who is where, how many, and a chosen field that is deleted', async () => {
  const stock = await readStock();
  const answers = newMove({ group: group.key, to: 'top' }, stock);
  expect(moveInHand(answers, stock)).toMatchObject({ head: '2', here: null, place: { name: 'Top' } });
  await moveGroup({ group, toFieldId: 'low', headCount: 1 });
  await deleteField('top');
  const now = await readStock();
  const move = moveInHand(answers, now);
  expect(move).toMatchObject({ head: '1', here: { name: 'Low' }, place: null, isOff: false });
  expect(moveBanner(move).sub).toBe('Now in Low');
  expect(moveInHand({ ...answers, head: '' }, now).head).toBe('');
});

test('no more are offered than are left, and with the last of them their field is free', async () => {
  await moveGroup({ group, toFieldId: 'low', headCount: 40 }); // most of them were sold since
  expect((await inHand({ group: group.key, to: 'top' })).head).toBe('2');
  for (const animalId of ['0', '1']) await recordDeath({ animalId, date: today });
  expect(await listStays()).toMatchObject([{ fieldId: 'low', outOn: today }]);
  expect((await readStock()).context.groups).toEqual([]);
});

test('a field that is to be kept shut says so to whoever moves stock in, also where others are down as being', async () => {
  const stockOutUntil = addDays(today, 9);
  const keepOut = `Keep stock out until ${shortDay(stockOutUntil)}`;
  await saveField({ id: 'top', stockOutUntil });
  const state = /^No grazing on record yet/;
  expect(await inHand({ group: group.key, to: 'top' })).toMatchObject({ keepOut, state: expect.stringMatching(state) });
  await keepAnimals({ id: 'f', groupName: 'Finishers' });
  await moveGroup({ group: { ...group, key: 'cattle:Finishers' }, toFieldId: 'top' });
  const move = await inHand({ group: group.key, to: 'top' });
  expect(move).toMatchObject({ keepOut, state: expect.stringMatching(/^Finishers 1 in since .* day 1$/) });
  expect((await inHand({ group: group.key, to: 'low' })).keepOut).toBeNull();
});

test('who grew up in a field goes along with the group that it came with, and the form says so', async () => {
  await moveGroup({ group, toFieldId: 'low' });
  await setAnimalGroup('0', 'Finishers');
  const move = await inHand({ group: group.key, from: 'low', to: 'top' });
  expect([groupLine(move), move.head]).toEqual(['1 on the farm · in Low · 1 who has grown up there goes along', '1']);
  await saveMove(move);
  expect((await listStays()).map(({ fieldId, groupKey, outOn }) => [fieldId, groupKey, outOn])).toEqual([
    ['top', 'cattle:Breeding', null],
    ['top', 'cattle:Finishers', null],
    ['low', 'cattle:Breeding', today],
  ]);
  await keepAnimals({ id: 'bought', groupName: 'Breeding' });
  expect(groupLine(await inHand({ group: group.key, from: 'off' }))).toBe('2 on the farm · 1 not on the map yet');
});

const ready = { group, place: { id: 'top', name: 'Top' }, isOff: false, head: '2', day: today } as const;
type Asked = Parameters<typeof whatMoveLacks>;
const since = (inOn: string, fieldId = 'low') => ({ inOn, fieldId });

test.each<[string | undefined, Partial<Asked[0]>, Asked[1]?]>([
  [undefined, {}],
  ['Which stock?', { group: null }],
  ['Where are they going?', { place: null }],
  [undefined, { place: null, isOff: true }],
  ['They’re already in Top', { head: '' }, since(ago(9), 'top')],
  ['How many?', { head: '' }],
  [undefined, { place: null, isOff: true, head: '0' }],
  ['How many?', { head: '0.4' }],
  ['How many?', { head: 'all' }],
  ['Check the day', { day: ago(10) }, since(ago(9))],
  [undefined, { day: ago(9) }, since(ago(9))],
  [undefined, {}, since(addDays(today, 400))],
])('“%s” with %o, in since %o', (title, more, stay) =>
  expect(whatMoveLacks({ ...ready, ...more } as Asked[0], stay)?.[0]).toBe(title),
);

test('a move is saved whole, out of wherever the group is by then', async () => {
  const move = await inHand({ group: group.key, to: 'top' }, { head: '1.5', day: ago(1), grass: 'short' });
  await moveGroup({ group, toFieldId: 'low', on: ago(3) }); // on another phone
  await wholeOrNot(() => saveMove(move));
  expect(await listStays()).toMatchObject([
    { fieldId: 'top', headCount: 2, inOn: ago(1), outOn: null },
    { fieldId: 'low', inOn: ago(3), outOn: ago(1) },
  ]);
  expect(await grassFactor()).toBe(1.03);
});

test('a day out on another field is on record, though both moves are written down in the evening', async () => {
  await moveGroup({ group, toFieldId: 'low', on: ago(9) });
  for (const to of ['top', 'low']) await saveMove(await inHand({ group: group.key, to }));
  const notes = (await listFieldEvents('top')).map(({ note }) => note);
  expect(notes).toEqual(['Breeding came out after 0 days', '2 Breeding went in']);
});

test('a move into what another phone has deleted, or moved the group into, is refused', async () => {
  const move = await inHand({ group: group.key, to: 'top' });
  await moveGroup({ group, toFieldId: 'top' });
  await expect(saveMove(move)).rejects.toMatchObject({ words: ['They’re already in Top', ''] });
  await moveGroup({ group });
  await deleteField('top');
  const before = await listFieldEvents();
  await expect(saveMove(move)).rejects.toThrow('Top is gone');
  expect(await listFieldEvents()).toEqual(before);
});
