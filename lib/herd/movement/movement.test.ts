import { afterEach, expect, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { addTbTest, listTbTests } from '@/lib/store/health/tb';
import { recordTreatment } from '@/lib/store/health/treatments';
import { withdrawalsOn } from '@/lib/store/health/withdrawals';
import { listAnimals, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { currentStandstill } from '@/lib/store/herd/deadlines';
import { recentEvents } from '@/lib/store/herd/events';
import { listFlock, moveFlock } from '@/lib/store/herd/flock';
import { reportsDue, setFilingManagedByUs } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import { cattleToGo, fileSaved, movementQuestions, newMovement, saveMovement, type MovementAnswers } from './movement';
import { allOfKind, kindsOf, passportLine, withRead } from './movementArrivals';
import { movementSummary, standstillWarning, tbWarnings, withdrawalWarning } from './movementWords';
import { sheepHere } from './sheepMovement';

freshFarm();
afterEach(() => setPack('GB-ENG'));

const today = todayIso();
const answersTo = (given: Partial<MovementAnswers>): MovementAnswers => ({
  ...newMovement(today),
  place: ' Askerdale Mart ',
  ...given,
});
const STEER = 'UK341234100017';
const COW = 'UK341234200018';

const MORNING = 'Movement recorded. It goes to BCMS with the morning filing.';
const USUAL =
  "Movement recorded. Cattle filing goes through BCMS, and our connection there isn't live yet. Your record is saved — report it the usual way for now.";
const yourself = (register: string, days: number) =>
  `Movement recorded. Report it to ${register} within ${days} days. It's on Home until you mark it as filed.`;
const OFF = 'species direction where going check';
const ON = 'species direction where coming kinds price check';
const SHEEP = 'species direction where sheep check';

test.each<
  [
    species: MovementAnswers['species'],
    direction: MovementAnswers['direction'],
    agent: boolean,
    region: string,
    steps: string,
    warnings: string[],
    end: string,
  ]
>([
  ['cattle', 'off', true, 'GB-ENG', OFF, ['Standstill', `${STEER} has no clear TB test in the last 60 days`], MORNING],
  ['cattle', 'off', false, 'GB-ENG', OFF, ['Standstill', `${STEER} has no clear TB test in the last 60 days`], USUAL],
  ['cattle', 'off', false, 'GB-SCT', OFF, ['Standstill'], yourself('ScotEID', 3)],
  ['cattle', 'off', true, 'GB-NIR', OFF, [], yourself('NIFAIS', 7)],
  ['cattle', 'on', true, 'GB-ENG', ON, [], MORNING],
  ['cattle', 'on', false, 'GB-ENG', ON, [], USUAL],
  ['sheep', 'off', true, 'GB-ENG', SHEEP, ['Standstill'], '40 store lambs moved off to Askerdale Mart.'],
  ['sheep', 'on', false, 'GB-NIR', SHEEP, [], '40 store lambs moved on from Askerdale Mart.'],
])('%s %s, filed by the agent: %s, in %s', async (species, direction, agent, region, steps, warnings, end) => {
  setPack(region);
  await setMeta('cph', '12/345/6789');
  await setFilingManagedByUs(agent);
  await born(STEER);
  await moveFlock({ group: 'Rams', count: 1, direction: 'on', place: 'Hill Farm', date: addDays(today, -1) });
  const answers = answersTo({
    ...{ species, direction, going: await cattleToGo(), coming: [{ tag: COW, kind: 'cow' }] },
    ...{ group: 'Store lambs', heads: '40' },
  });
  const questions = movementQuestions(answers, false);
  expect(questions.map(({ key }) => key).join(' ')).toBe(steps);
  expect(questions.filter(({ ready }) => ready === false)).toEqual([]);
  const warned = [standstillWarning(answers, await currentStandstill()), ...tbWarnings(answers, await listTbTests())];
  expect(warned.flatMap((words) => words?.[0].replace(/ until.*/, '') ?? [])).toEqual(warnings);
  expect((await fileSaved(answers, await saveMovement(answers)))[1]).toBe(end);
});

test('what each step waits for', () => {
  const missing = (given: Partial<MovementAnswers>) =>
    movementQuestions(answersTo(given), true).flatMap(({ ready, missing: words }) => (ready === false ? words : []));
  expect(missing({ place: ' ' })).toEqual(['Say where, and pick the date.', 'Pick the animals.', 'Pick the animals.']);
  expect(missing({ species: 'sheep', heads: '0.5' })).toEqual(['Say how many.']);
  const NO_TAGS = 'Read, photograph or type the tags coming on.';
  expect(missing({ direction: 'on' })).toEqual([NO_TAGS, NO_TAGS]);
  expect(missing({ direction: 'on', coming: [{ tag: 'A', kind: 'cow' }, { tag: 'B' }] })).toEqual([
    'Say what each one is — 1 still to do.',
  ]);
});

test('forty animals leave in one save, but for one that died meanwhile', async () => {
  await keepAnimals(...Array.from({ length: 40 }, () => ({})));
  const going = await cattleToGo();
  await recordDeath({ animalId: '7', date: today });
  const moved = await wholeOrNot(() => saveMovement(answersTo({ going })));
  expect(moved.animals).toHaveLength(39);
  expect(await cattleToGo()).toEqual([]);
  const owed = await reportsDue();
  expect(owed.filter(({ kind }) => kind === 'death')).toHaveLength(1);
  expect(owed.filter(({ kind, place }) => kind === 'movement_off' && place === 'Askerdale Mart')).toHaveLength(39);
});

test('what is said of arrivals is kept in one save, also of those that the register already held', async () => {
  await keepAnimals(
    { id: 'back', tag: 'UK 341234 100017', status: 'moved_off', sex: 'male', maleType: 'bull', breed: 'LIM' },
    { id: 'listed', tag: COW },
    { id: 'other', tag: 'UK341234300019' },
  );
  let coming = withRead([], [STEER, COW, 'uk 111111 100001', STEER, ' ']);
  coming = withRead(
    coming,
    ['UK111111100001'],
    [{ tag: 'UK111111100001', breed: 'AAX', sex: 'male', dob: '2025-02-30' }],
  );
  coming = allOfKind(coming, 'cow');
  expect(coming.map(({ kind }) => kind)).toEqual(['cow', 'cow', undefined]);
  const kinds = ['steer', 'cow', 'bull'] as const;
  const assured = [false, true, undefined];
  coming = coming.map((one, i) => ({ ...one, kind: kinds[i], cameAssured: assured[i] }));
  const answers = answersTo({ direction: 'on', coming, price: '£1,150' });
  const [tags, ...said] = movementSummary(answers).slice(3);
  expect(tags?.[1].split(/\s/).join(' ')).toBe('UK 341234 1 00017, UK 341234 2 00018, UK 111111 1 00001');
  expect(said).toEqual([
    ['Farm assured', '1 yes · 1 no · 1 not said'],
    ['Paid', '£1,150 each'],
  ]);

  await wholeOrNot(() => saveMovement(answers));
  const same = { status: 'on_farm', arrivedOn: today, purchasePrice: 1150 };
  const register = new Map((await listAnimals()).map((animal) => [animal.id, animal]));
  expect(register.size).toBe(4);
  expect(register.get('back')).toMatchObject({ ...same, maleType: 'steer', breed: 'LIM', cameAssured: 0 });
  expect(register.get('listed')).toMatchObject({ ...same, sex: 'female', femaleType: 'cow', cameAssured: 1 });
  expect(register.get('tag-UK111111100001')).toMatchObject({
    ...same,
    ...{ sex: 'male', maleType: 'bull', breed: 'AAX', dob: null, cameAssured: null },
  });
  expect(register.get('other')).toMatchObject({ arrivedOn: null, purchasePrice: null });
  expect((await reportsDue()).map(({ kind }) => kind)).toEqual(['movement_on', 'movement_on', 'movement_on']);
});

test('of cattle that are home unsold it stays known where they came from, and for how much; of others it is asked anew', async () => {
  const [UNSOLD, BACK, NEW] = [STEER, COW, 'UK341234300019'];
  const bought = { sex: 'male', arrivedOn: addDays(today, -40), cameAssured: 1, purchasePrice: 900 } as const;
  await keepAnimals({ ...bought, tag: UNSOLD }, { ...bought, tag: BACK });
  const leave = (animalId: string, days: number) =>
    recordMovement({ animalId, direction: 'off', place: 'Hawes Mart', date: addDays(today, -days) });
  await leave('0', 1);
  await leave('1', 20);
  const coming = [
    { tag: UNSOLD, kind: 'steer', cameAssured: false },
    { tag: BACK, kind: 'steer' },
    { tag: NEW, kind: 'steer', cameAssured: false },
  ] as const;
  await saveMovement(answersTo({ direction: 'on', coming, price: '1150' }));
  const known = new Map((await listAnimals()).map((animal) => [animal.tag, animal]));
  expect(known.get(UNSOLD)).toMatchObject(bought);
  expect(known.get(BACK)).toMatchObject({ arrivedOn: today, cameAssured: null, purchasePrice: 1150 });
  expect(known.get(NEW)).toMatchObject({ arrivedOn: today, cameAssured: 0, purchasePrice: 1150 });
});

test('a passport narrows what an animal may be, and takes back what it can’t', () => {
  const typed = allOfKind(withRead([], [STEER]), 'heifer');
  const [read] = withRead(typed, [STEER], [{ tag: STEER, sex: 'male', breed: 'LIMX', dob: '2025-04-01' }]);
  expect(read?.kind).toBeUndefined();
  expect(kindsOf(read!).map(({ key }) => key)).toEqual(['bull', 'steer']);
  expect(passportLine(read!)).toBe('Limousin X · male · born 1 Apr 2025');
  expect(withRead([read!], [STEER], [{ tag: STEER }])).toEqual([read]);
});

test('cattle of six weeks need a clear test of the last sixty days', async () => {
  const tagged = (age: number) => ({ tag: `UK${age}`, dob: addDays(today, -age) });
  await keepAnimals({ ...tagged(41), id: 'a' }, { ...tagged(42), id: 'b' }, { ...tagged(900), id: 'c' });
  const answers = answersTo({ going: await cattleToGo() });
  expect(tbWarnings(answers, [])[0]?.[0]).toBe('2 of these have no clear TB test in the last 60 days');
  await addTbTest({ kind: 'some', result: 'clear', animalIds: ['c'], testedOn: addDays(today, -60) });
  const tests = await listTbTests();
  expect(tbWarnings(answers, tests)[0]?.[0]).toBe('UK42 has no clear TB test in the last 60 days');
  expect(tbWarnings({ ...answers, date: addDays(today, 1) }, tests)[0]?.[0]).toMatch(/^3 of these/);
});

test('cattle that a TB test keeps here need a licence, to slaughter too', async () => {
  const ids = ['a', 'b', 'c'];
  await keepAnimals(...ids.map((id) => ({ id, tag: `UK${id}`, dob: id === 'c' ? '2026-01-20' : '2024-01-20' })));
  await addTbTest({ kind: 'herd', result: 'clear', testedOn: '2025-12-20' });
  const answers = answersTo({ going: await cattleToGo(), date: '2026-02-01' });
  const warned = async () => tbWarnings(answers, await listTbTests()).map((words) => words.join(': '));
  expect(await warned()).toEqual([]);

  await addTbTest({ kind: 'some', result: 'inconclusive', animalIds: ['a'], testedOn: '2026-01-30' });
  expect(await warned()).toEqual([
    'Your TB test of 30 Jan 2026 was inconclusive: Until tested clear, UKa can leave only with a licence from APHA — to slaughter, too.',
  ]);
  await addTbTest({ kind: 'some', result: 'reactors', animalIds: ['b'], testedOn: '2026-01-31' });
  expect(await warned()).toEqual([
    'Reactors in your TB test of 31 Jan 2026: Until the whole herd tests clear, cattle can leave only with a licence from APHA — calves, and any going to slaughter, too.',
  ]);
  await addTbTest({ kind: 'herd', result: 'reactors', testedOn: '2026-02-02' }); // after the move
  await addTbTest({ kind: 'herd', result: 'clear', testedOn: '2026-02-01' });
  expect(await warned()).toEqual([]);

  await addTbTest({ kind: 'herd', result: 'inconclusive', testedOn: '2025-12-10' });
  expect(await warned()).toEqual([
    'Your TB test of 10 Dec 2025 was inconclusive: Until a test from 8 Feb 2026 on is clear, all of them can leave only with a licence from APHA — to slaughter, too.',
  ]);
});

test('animals in meat withdrawal on the day of the move are named with its last day, counted sheep by their doses', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e', 'f'];
  await keepAnimals(...ids.map((id) => ({ id, tag: `UK${id}` })), { id: 'ewe', species: 'sheep', tag: 'ewe' });
  const dose = (treatedAt: string, withdrawalDays: number, given: string[] | number) =>
    recordTreatment({
      ...{ product: 'Drench', batch: 'B1', treatedAt, withdrawalDays },
      ...(typeof given === 'number'
        ? { animals: [], species: 'sheep', flockDose: { group: 'Lambs', count: given } }
        : { animals: given.map((id) => ({ id, tag: id === 'ewe' ? id : `UK${id}` })) }),
    });
  await dose('2026-01-01', 24, ['a', 'b']);
  await dose('2026-01-02', 3, ['a']); // ends sooner than the first
  await dose('2026-01-10', 0, ['c']);
  const going = await cattleToGo();
  const warned = async (date: string, given: Partial<MovementAnswers> = {}) =>
    withdrawalWarning(answersTo({ going, date, ...given }), await withdrawalsOn(date))?.join(': ');
  const RULE = "Not for slaughter until that's over. If you sell to another farm, tell the buyer.";

  expect(await warned('2025-12-31')).toBeUndefined();
  expect(await warned('2026-01-25')).toBe(`2 cattle are in meat withdrawal: Until 25 Jan 2026: UKa, UKb.\n${RULE}`);
  expect(await warned('2026-01-26')).toBeUndefined();
  expect(await warned('2026-01-25', { direction: 'on' })).toBeUndefined();
  await dose('2026-01-20', 30, ids.slice(1));
  expect(await warned('2026-01-25')).toMatch(
    /^6 cattle .*: Until 19 Feb 2026: (UK[b-f],? ?){5}\.\nUntil 25 Jan 2026: UKa\./,
  );
  await dose('2026-01-20', 30, ['a']);
  expect(await warned('2026-01-25')).toMatch(/: Until 19 Feb 2026: all of them\.\nNot for/);

  const sheep = { species: 'sheep', heads: '5' } as const;
  expect(await warned('2026-01-25', sheep)).toBeUndefined();
  await dose('2026-01-20', 7, 40);
  expect(await warned('2026-01-25', sheep)).toBe(`In meat withdrawal: 40 lambs until 27 Jan 2026: ${RULE}`);
  await dose('2026-01-20', 9, ['ewe']);
  const { tagged } = await sheepHere();
  expect(await warned('2026-01-25', { ...sheep, tagged })).toMatch(
    /^41 sheep are .* Until 29 Jan 2026: ewe\.\nUntil 27 Jan 2026: 40 lambs\./,
  );
  expect(await warned('2026-01-25', { ...sheep, heads: '1', tagged })).toMatch(/: 40 lambs\./); // she may be one of them
});

test('more than four tags are listed short', () => {
  const tags = (count: number) =>
    withRead(
      [],
      Array.from({ length: count }, (_, i) => `UK${i}`),
    );
  const listed = (count: number) => movementSummary(answersTo({ direction: 'on', coming: tags(count) }))[3];
  expect([listed(1), listed(4), listed(6)]).toEqual([
    ['Animal', 'UK0'],
    ['Animals (4)', 'UK0, UK1, UK2, UK3'],
    ['Animals (6)', 'UK0, UK1, UK2 and 3 more'],
  ]);
});

test('sheep move by the head, and a group never falls below none', async () => {
  await moveFlock({ group: 'lambs', count: 3, direction: 'on', place: 'Hill Farm', date: today });
  await wholeOrNot(() => saveMovement(answersTo({ species: 'sheep', heads: '5', breed: 'Swaledale' })));
  expect((await listFlock()).map(({ headCount }) => headCount)).toEqual([0]);
  expect((await recentEvents(1))[0]?.details).toBe('5 Swaledale lambs moved off to Askerdale Mart');
  expect(await reportsDue()).toEqual([]);
});
