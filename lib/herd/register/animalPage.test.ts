import { expect, onTestFinished, test } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { recordDeath } from '@/lib/store/herd/animals';
import type { BreedingEvent } from '@/lib/store/herd/breeding';
import { cowStatus, type CowStatus } from '@/lib/store/herd/cowStatus';
import { recordWeight } from '@/lib/store/herd/events';
import {
  calfForBcms,
  cowLine,
  detailLines,
  gainLine,
  needsTag,
  passportCard,
  readAnimal,
  rowWords,
  showsBreeding,
} from './animalPage';

freshFarm();

const calf = animal({ id: 'c', tag: '', sex: 'male', dob: '2026-10-05', damTag: 'UK341234100017' });
const whole = { ...calf, tag: 'UK341234200018', breed: 'LIMX' };

test.each([
  ['moved off', { ...calf, status: 'moved_off' }, true, null, null],
  ['a sheep', { ...calf, species: 'sheep' }, false, null, null],
  ['applied for', { ...calf, passportAppliedAt: '2026-10-06' }, false, null, null],
  ['the farmer’s own', calf, false, null, { by: 'farmer', isBirth: true }],
  ['bought in', { ...calf, arrivedOn: '2026-10-06' }, true, null, { by: 'farmer', isBirth: false }],
  ['from a list that has no day of birth', { ...calf, dob: null }, true, null, { by: 'farmer', isBirth: false }],
  ['lacking', calf, true, null, { words: expect.stringMatching(/once it has its tag number and its breed\.$/) }],
  [
    'refused',
    whole,
    true,
    'the dam is unknown',
    { words: "Tavrel couldn't register it yet: the dam is unknown.", refused: true },
  ],
  ['to register', whole, true, null, { heading: 'Birth to register', words: expect.stringMatching(/morning after/) }],
] as const)('a passport: %s', (_, animal, agentFiles, note, card) => {
  const shown = passportCard(animal, agentFiles, note ? { animalId: 'c', inBatch: false, note } : null);
  if (card) expect(shown).toMatchObject(card);
  else expect(shown).toBeNull();
});

test('nothing is asked of cattle bought in where there are no passports', () => {
  setPack('GB-NIR');
  onTestFinished(() => setPack('GB-ENG'));
  expect(passportCard({ ...calf, arrivedOn: '2026-10-06' }, false, null)).toBeNull();
  expect(passportCard(calf, false, null)).toMatchObject({ isBirth: true });
});

test.each([
  [true, 'a part of it', {}],
  [true, 'a part, bought in', { arrivedOn: '2026-10-06' }],
  [true, 'none, though it has its passport', { tag: '', passportAppliedAt: '2026-10-06' }],
  [false, 'the whole', { tag: 'UK341234300114' }],
  [false, 'a part and its passport', { passportAppliedAt: '2026-10-06' }],
  [false, 'a part, as sheep may', { species: 'sheep' }],
  [false, 'a part, and is dead', { status: 'dead' }],
] as const)('that an animal is asked for its tag is %s where it has %s', (asked, _, given) => {
  expect(needsTag({ ...whole, tag: '300114', ...given })).toBe(asked);
});

test.each([
  ['', { tag: true }, 'its tag number'],
  ['300114', { tag: true }, 'its whole tag number'],
  ['IE221234560789', { tag: false }, null], // of a length that only its own country knows
  ['826341234300114', { tag: true }, 'its whole tag number'],
])('a calf with the tag “%s” is asked for what it lacks until it is registered', (tag, missing, waitsFor) => {
  const words = waitsFor ? `once it has ${waitsFor}.` : 'the morning after it was saved.';
  const card = passportCard({ ...whole, tag }, true, null);
  expect(card).toMatchObject({ missing, words: expect.stringContaining(words) });
  expect(passportCard({ ...whole, tag }, true, { animalId: 'c', inBatch: true, note: null })?.missing).toBeUndefined();
});

test('a birth that is on its way to BCMS says so, whatever it lacks', () => {
  const card = passportCard(calf, true, { animalId: 'c', inBatch: true, note: null });
  expect(card).toMatchObject({ heading: 'Birth being registered', underWay: true });
});

test('what isn’t known has no line', () => {
  expect(detailLines({ ...calf, dob: '2999-01-31' })).toEqual([
    'Species: cattle',
    'Kind: male',
    'Born: 31 Jan 2999',
    'Age: ',
    'Dam: UK341234100017',
    'Status: on farm',
  ]);
  expect(gainLine({ latest: 412, dlwg: 1.0499, days: 60 })).toBe('412kg · gaining 1.05kg/day over 60 days');
  expect(calfForBcms(calf)).toBe('Calf not tagged yet · born 2026-10-05 · male · dam UK341234100017');
});

test('a weight that is put right on its day is no gain, nor counts in a later one', async () => {
  await keepAnimals({});
  const gainAfter = async (date: string, kg: number) => {
    await recordWeight({ animalId: '0', date, kg });
    return (await readAnimal('0'))!.gain;
  };
  expect([await gainAfter('2026-09-01', 45), await gainAfter('2026-09-01', 450)]).toEqual([null, null]);
  expect(await gainAfter('2026-10-01', 480)).toEqual({ latest: 480, dlwg: 1, days: 30 });
  expect(await gainAfter('2026-10-31', 525)).toEqual({ latest: 525, dlwg: 1.25, days: 60 });
});

const record = (kind: BreedingEvent['kind'], more: Partial<BreedingEvent> = {}) =>
  ({ kind, happenedOn: '2026-03-01', method: null, sire: null, result: null, ...more }) as BreedingEvent;
const stands = (events: BreedingEvent[], lastCalved: string | null = null, more: Partial<CowStatus> = {}) =>
  cowLine({ ...cowStatus(calf, events, lastCalved), ...more });

test('how a cow stands', () => {
  const served = record('served', { method: 'ai', sire: 'LIM' });
  const scanned = record('scan', { happenedOn: '2026-04-20', result: 'in_calf' });
  expect([
    stands([served]),
    stands([served, scanned, record('dry_off', { happenedOn: '2026-10-01' })]),
    stands([record('served'), scanned]),
    stands([served, { ...scanned, result: 'empty' }]),
    stands([record('heat')], '2026-01-02'),
    stands([], '2026-01-02'),
    stands([]),
  ]).toEqual([
    'Served 1 Mar 2026 (AI, Limousin) · due about 9 Dec 2026 if it held',
    'In calf to AI, Limousin · due 9 Dec 2026 · dried off 1 Oct 2026',
    'In calf · due 9 Dec 2026',
    'Scanned empty 20 Apr 2026',
    'Bulling 1 Mar 2026 · not in calf',
    'Calved 2 Jan 2026 · not served since',
    'Not served yet',
  ]);
});

test('her records in words', () => {
  const rows = [
    record('served'),
    record('served', { method: 'ai', sire: 'ZZ', note: 'twice' }),
    record('scan', { result: 'empty' }),
    record('scan', { result: 'in_calf', weeks: 7 }),
    record('tup_in'),
  ];
  expect(rows.map(rowWords)).toEqual([
    'Served',
    'Served (AI, ZZ) · twice',
    'Scanned empty',
    'Scanned in calf, 7 weeks',
    'tup_in',
  ]);
});

test('a heifer’s breeding shows from her first birthday, or her first record', () => {
  const heifer = { femaleType: 'heifer', dob: '2025-10-05' } as const;
  expect([
    showsBreeding(heifer, [], '2026-10-04'),
    showsBreeding(heifer, [], '2026-10-05'),
    showsBreeding(heifer, [record('heat')], '2026-01-01'),
    showsBreeding({ femaleType: 'cow', dob: null }, []),
  ]).toEqual([false, true, true, true]);
});

test('a death that two phones wrote down stands in the history once', async () => {
  await keepAnimals(whole);
  for (const date of ['2027-01-02', '2027-01-02']) await recordDeath({ animalId: whole.id, date });
  expect((await readAnimal(whole.id))?.events).toMatchObject([{ type: 'death' }]);
});
