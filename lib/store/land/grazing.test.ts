import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { setPack } from '@/lib/base/regions';
import { save, select } from '@/lib/store/db';
import { addTbTest } from '@/lib/store/health/tb';
import { listGroups, type StockGroup } from '@/lib/store/herd/stockGroups';
import { setMeta } from '@/lib/store/meta';
import { insert } from '@/lib/store/rows';
import { badgeContext, badgeFor, nextFieldFor, restTarget, type BadgeContext } from './fieldBadges';
import { listFieldEvents } from './fieldEvents';
import { saveField, type FieldRecord } from './fields';
import { grassFactor, moveGroup, removeFieldEvent, type GrassFound } from './grazing';
import { moveRules } from './grazingRules';
import { listStays, type GrazingStay } from './whereStock';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-04-20T12:00:00Z') });
  return () => vi.useRealTimers();
});

const group: StockGroup = { key: 'cattle:Breeding', label: 'Breeding', kind: 'cattle', count: 30 };
const cows = () => keepAnimals(...Array.from({ length: 30 }, () => ({ groupName: 'Breeding' })));

test('groups come from the register and the counted flock, cattle first', async () => {
  await keepAnimals(
    { species: 'sheep', groupName: 'Breeding' },
    { groupName: 'Bulls' },
    { groupName: 'Calf' },
    { groupName: null },
    { groupName: '' },
    { groupName: 'Finishers', status: 'dead' },
  );
  await save(async (db) => {
    await insert(db, 'flock', { id: 'f', name: 'Ewes', headCount: 40, createdAt: '' });
    await insert(db, 'flock', { id: 'g', name: 'Rams', headCount: 0, createdAt: '' });
  });
  expect((await listGroups()).map(({ key, label, count }) => [key, label, count])).toEqual([
    ['cattle:Calf', 'Calf', 1],
    ['cattle:', 'Cattle (no group)', 2],
    ['cattle:Bulls', 'Bulls', 1],
    ['sheep:Breeding', 'Breeding', 1],
    ['flock:f', 'Ewes', 40],
  ]);
});

test('tagged sheep are told apart from counted ones of the same name, where each has a place of its own', async () => {
  await keepAnimals(...['Ewes', 'Hoggs'].map((groupName) => ({ species: 'sheep', groupName }) as const));
  await save((db) => insert(db, 'flock', { id: 'f', name: 'ewes', headCount: 40, createdAt: '' }));
  const { groups } = await badgeContext();
  expect(groups.map(({ label }) => label)).toEqual(['Ewes (tagged)', 'Hoggs', 'ewes']);
});

test('a move closes the old stay, opens the new one and records both ends, with one notice', async () => {
  await cows();
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await moveGroup({ group, toFieldId: 'a', on: '2027-04-10' });
  await moveGroup({ group, toFieldId: 'b', headCount: 28, grass: 'right' });
  expect(notice).toHaveBeenCalledTimes(2);
  expect(await listStays()).toMatchObject([
    { fieldId: 'b', headCount: 28, inOn: '2027-04-20', outOn: null },
    { fieldId: 'a', headCount: 30, inOn: '2027-04-10', outOn: '2027-04-20' },
  ]);
  const events = (await listFieldEvents()).map(({ fieldId, note, amount, details }) => [
    fieldId,
    note,
    amount,
    JSON.parse(details!),
  ]);
  expect(events).toHaveLength(3);
  expect(events).toEqual(
    expect.arrayContaining([
      ['a', 'Breeding came out after 10 days', 30, { group: group.key, out: true, days: 10 }],
      ['b', '28 Breeding went in — grass about right', 28, { group: group.key, in: true, grass: 'right' }],
    ]),
  );
});

test('a field that stock went into by mistake has rested as before, once that record is deleted', async () => {
  await cows();
  const field = await saveField({ name: 'Low', landUse: 'grazing' });
  const state = async () => badgeFor(field, await badgeContext()).line;
  await moveGroup({ group, toFieldId: field.id, on: '2027-03-01' });
  await moveGroup({ group, toFieldId: 'a', on: '2027-03-10' });
  const rested = await state();
  await moveGroup({ group, toFieldId: field.id });
  await moveGroup({ group, toFieldId: 'b' });
  expect(await state()).toContain('Rested 0 ');
  const [slip] = (await listFieldEvents(field.id)).filter(({ note }) => note?.includes('went in'));
  await wholeOrNot(() => removeFieldEvent(slip!));
  expect(await state()).toBe(rested);
  expect((await listStays()).map(({ fieldId }) => fieldId)).toEqual(['b', 'a', field.id]);
});

test('a group that two phones have moved is where it went last, and left the other field then', async () => {
  await keepAnimals({ id: 'cow', groupName: 'Breeding' }, { id: 'bull', groupName: 'Bulls' });
  const stay = { groupKey: group.key, headCount: 30, createdAt: '', animalIds: '["cow"]' };
  await save(async (db) => {
    await insert(db, 'grazing', { ...stay, id: '1', fieldId: 'a', inOn: '2027-04-10' });
    await insert(db, 'grazing', { ...stay, id: '2', fieldId: 'b', inOn: '2027-04-12' });
    await insert(db, 'grazing', { ...stay, id: '3', fieldId: 'c', inOn: '2027-04-10', animalIds: '["bull"]' });
  });
  const ends = async () => (await listStays()).map(({ fieldId, outOn }) => [fieldId, outOn]).sort();
  expect(await ends()).toEqual([
    ['a', '2027-04-12'],
    ['b', null],
    ['c', null],
  ]);
  await moveGroup({ group });
  expect(await ends()).toEqual([
    ['a', '2027-04-12'],
    ['b', '2027-04-20'],
    ['c', null],
  ]);
  expect((await listFieldEvents()).map(({ fieldId, happenedOn, note }) => [fieldId, happenedOn, note])).toEqual([
    ['b', '2027-04-20', 'Breeding came out after 8 days'],
    ['a', '2027-04-12', 'Breeding came out after 2 days'],
  ]);
});

test('a stay doesn’t end before it begins', async () => {
  await cows();
  await moveGroup({ group, toFieldId: 'a', on: '2030-01-01' });
  await moveGroup({ group });
  expect(await listStays()).toMatchObject([{ inOn: '2027-04-20', outOn: '2027-04-20' }]);
});

test.each<[GrassFound, number, number]>([
  ['right', 1, 1],
  ['short', 1.03, 1.6],
  ['long', 0.98, 0.7],
])('%s grass moves the rest factor to %d, and in time to %d', async (grass, once, often) => {
  await moveGroup({ group, grass });
  expect(await grassFactor()).toBe(1);
  await moveGroup({ group, toFieldId: 'a', grass });
  expect(await grassFactor()).toBe(once);
  for (let i = 0; i < 25; i++) await moveGroup({ group, toFieldId: 'a', grass });
  expect(await grassFactor()).toBe(often);
});

const field = { id: 'a', name: 'Top', landUse: 'grazing', soil: null, cph: null } as FieldRecord;
const stay = (inOn: string, outOn: string | null, fieldId = 'a') =>
  ({ fieldId, groupKey: group.key, headCount: 30, inOn, outOn }) as GrazingStay;
const context = (stays: GrazingStay[], more: Partial<BadgeContext> = {}): BadgeContext => ({
  stays,
  groups: [group],
  cuts: [],
  factor: 1,
  rain48: null,
  ...more,
});
const grazed = context([stay('2027-03-01', '2027-04-01'), stay('2027-02-01', '2027-02-10')]);
const mown = context([], { cuts: [{ fieldId: 'a', happenedOn: '2027-06-10' }] });
const clay = { ...field, soil: 'Heavy (clay)' } as const;

test.each<[string, FieldRecord, BadgeContext, string, string, string]>([
  ['stock in', field, context([stay('2027-04-18', null)]), '2027-04-20', 'grazing', 'Breeding 30'],
  [
    'stock kept out',
    { ...field, stockOutUntil: '2027-04-21' },
    grazed,
    '2027-04-20',
    'stockout',
    'Stock out till 21 Apr',
  ],
  ['until today', { ...field, stockOutUntil: '2027-04-20' }, grazed, '2027-04-20', 'nearly', '2d to go'],
  ['hay in June', { ...field, landUse: 'hay' }, grazed, '2027-06-20', 'shut', 'Shut up'],
  ['hay in August', { ...field, landUse: 'hay' }, grazed, '2027-08-20', 'ready', 'Ready'],
  ['hay that is cut', { ...field, landUse: 'hay' }, mown, '2027-06-20', 'resting', 'Resting 10d'],
  ['hay cut last year', { ...field, landUse: 'hay' }, mown, '2028-06-20', 'shut', 'Shut up'],
  ['hay before its cut', { ...field, landUse: 'hay' }, mown, '2027-06-09', 'shut', 'Shut up'],
  [
    'grazed since the cut',
    field,
    { ...mown, stays: [stay('2027-07-01', '2027-07-10')] },
    '2027-07-12',
    'resting',
    'Resting 2d',
  ],
  ['straw baled off stubble', { ...field, landUse: 'crop' }, mown, '2027-07-20', 'unknown', ''],
  ['never grazed', field, context([]), '2027-04-20', 'unknown', ''],
  ['15 days', field, grazed, '2027-04-16', 'resting', 'Resting 15d'],
  ['16 days', field, grazed, '2027-04-17', 'nearly', '5d to go'],
  ['21 days', field, grazed, '2027-04-22', 'ready', 'Ready'],
  ['a factor', field, { ...grazed, factor: 1.5 }, '2027-05-01', 'nearly', '2d to go'],
  ['wet clay', clay, { ...grazed, rain48: 15 }, '2027-04-22', 'ready', 'Ready · soft'],
  ['a building', { ...field, kind: 'building' }, grazed, '2027-04-22', 'unknown', ''],
])('badge: %s', (_, row, given, today, kind, text) =>
  expect(badgeFor(row, given, today)).toMatchObject({ kind, text }),
);

test('the sentence of a grazed field, and the rest targets of the year', () => {
  const wet = context([stay('2027-04-18', null)], { rain48: 20 });
  expect(badgeFor(clay, wet).line).toBe('Breeding 30 in since 18 Apr — day 3. Ground likely soft after the rain');
  expect(['2027-02-28', '2027-05-31', '2027-08-01', '2027-10-31', '2027-11-01'].map(restTarget)).toEqual([
    60, 21, 26, 33, 60,
  ]);
});

test('a field tells all who are in it, since when the first are, and until when it was to be kept shut', () => {
  const bulls = { ...group, key: 'cattle:Bulls', label: 'Bulls', count: 1 };
  const at = (inOn: string, { key }: StockGroup, headCount: number) => ({
    ...stay(inOn, null),
    groupKey: key,
    headCount,
  });
  const groups = [group, bulls];
  // Some cows came later.
  const stays = [at('2027-04-20', bulls, 1), at('2027-04-02', group, 10), at('2027-04-01', group, 20)];
  const closed = { ...field, stockOutUntil: '2027-05-01' };
  expect(badgeFor(closed, context(stays, { groups }), '2027-04-20')).toMatchObject({
    text: 'Bulls 1 · Breeding 30',
    line: 'Bulls 1 and Breeding 30 in since 1 Apr — day 20. Keep stock out until 1 May',
  });
});

test('the next field is dry, rested and rather on the same holding', () => {
  const fields: FieldRecord[] = [
    { ...field, id: 'here', cph: '1' },
    { ...field, id: 'rested longest', cph: '2' },
    { ...field, id: 'same holding', cph: '1' },
    { ...clay, id: 'soft', cph: '1' },
    { ...field, id: 'crop', cph: '1', landUse: 'crop' },
  ];
  const stays = [
    stay('2027-04-18', null, 'here'),
    stay('2027-01-01', '2027-01-02', 'rested longest'),
    ...['same holding', 'soft', 'crop'].map((id) => stay('2027-01-01', '2027-04-01', id)),
  ];
  const next = (given: BadgeContext) => nextFieldFor(group, fields, given)?.field.id;
  expect(next(context(stays, { rain48: 15 }))).toBe('same holding');
  expect(next(context(stays.slice(1)))).toBe('rested longest');
  expect(next(context([]))).toBeUndefined();
});

test('a move to another holding or after a bad herd test is warned of', async () => {
  await setMeta('cph', '12/345/6789');
  const home = await saveField({ name: 'Top', cph: '12/345/ 6789' });
  const away = await saveField({ name: 'Far', cph: '99/345/6789' });
  expect(await moveRules(group, null, home)).toEqual({ ok: true, lines: [] });
  expect((await moveRules(group, home, away)).lines).toEqual([
    'Far is on another holding (99/345/6789). Moving cattle there is a movement: report it within 3 days, and a standstill starts — unless that land is linked to your holding.',
  ]);
  expect((await moveRules(group, away, { ...home, cph: null })).lines[0]).toContain('(its own CPH number)');
  expect((await moveRules(group, null, away)).lines[0]).toMatch(
    /^Far is on another .* a movement to report within 3 days\.$/,
  );
  setPack('GB-NIR');
  const lines = (await moveRules({ ...group, kind: 'sheep' }, home, away)).lines;
  setPack('GB-ENG');
  expect(lines[0]).toContain('Moving sheep there');

  await addTbTest({ testedOn: '2027-02-01', kind: 'herd', result: 'inconclusive' });
  expect((await moveRules(group, home, home)).lines[0]).toMatch(/^Your last herd TB test wasn’t clear/);
  expect((await moveRules({ ...group, kind: 'sheep' }, home, home)).ok).toBe(true);
  await addTbTest({ testedOn: '2027-04-02', kind: 'herd', result: 'clear' });
  expect((await moveRules(group, home, home)).ok).toBe(true);
  await addTbTest({ testedOn: '2027-04-03', kind: 'some', animalIds: ['a'], result: 'reactors' });
  expect((await moveRules(group, home, home)).lines[0]).toMatch(/^Your TB test of 3 Apr 2027 wasn’t clear\. Moving/);
  expect(await select(undefined, 'SELECT id FROM grazing')).toEqual([]);
});
