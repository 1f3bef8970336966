/*
 * Runs the stores for shifts, the rota, workers, customers and job rates against a database and
 * checks what they read back. Most tests set up rows through the stores' own calls; hours from a
 * worker's phone are written straight into the table, and one test alters a table to make a read
 * fail. Each test counts on starting with an empty store, since exact lists and counts are
 * compared.
 */
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { select, write } from '@/lib/store/db';
import { addJobRate, listJobRates, touchJobRate, updateJobRate } from '@/lib/store/land/jobRates';
import { setMetaText } from '@/lib/store/meta';
import { listCustomers, rememberCustomer } from '@/lib/store/money/customers';
import { insert } from '@/lib/store/rows';
import { addRota, rotaForMonth } from './rota';
import { addShift, approveShifts, listShifts, shiftsToApprove } from './shifts';
import {
  activeWorkers,
  archivedWorkers,
  archiveWorker,
  forgetWorker,
  getPayday,
  knownWorkers,
  listArchivedWorkers,
  unarchiveWorker,
} from './workers';

// The archive test leaves `meta` with a renamed column, so the pay day tests after it would fail
// on a store that was carried over.
freshFarm();

/**
 * Writes the row itself because `addShift` stores hours as approved. The `createdAt` is the same
 * for all, so order in the lists has to come from the day worked.
 */
const booked = (id: string, worker: string, workedOn: string, hours: number) =>
  write((db) => insert(db, 'shifts', { id, worker, workedOn, hours, rate: 10, approved: 0, createdAt: 'x' }));

test('hours from worker phones wait for approval and keep their rate unless one is given', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await booked('a', 'Ann', '2026-12-01', 4);
  await booked('b', 'Bob', '2026-12-02', 5);
  await addShift({ worker: 'Cat', workedOn: '2026-12-03', hours: 6 });
  // Drops the notices of the set-up, so that the check below speaks only of the approval with no
  // ids.
  notice.mockClear();
  expect((await shiftsToApprove()).map(({ id }) => id)).toEqual(['b', 'a']);
  expect(await approveShifts([], 12.5)).toBe(0);
  expect(notice).not.toHaveBeenCalled();
  // A rate of 0 counts as none given: both shifts are approved and keep their 10.
  expect(await approveShifts(['a', 'b'], 0)).toBe(2);
  expect(await approveShifts(['b'], 12.5)).toBe(1);
  expect(await shiftsToApprove()).toEqual([]);
  // Latest day first: Cat's has no rate, Bob's took 12.5 on the second approval, Ann's kept 10.
  expect((await listShifts()).map(({ rate }) => rate)).toEqual([null, 12.5, 10]);
});

test("a month's rota has each worker's hours of the day, and ends with the month", async () => {
  await addShift({ worker: 'Ann', workedOn: '2026-12-31', hours: 4 });
  await booked('b', 'Ann', '2026-12-31', 3.5);
  // Names are compared to the letter, so these 9 hours stay out of Ann's day: 4 + 3.5 = 7.5,
  // approved or not.
  await booked('c', 'ann', '2026-12-31', 9);
  const days = ['2027-01-01', '2026-12-31', '2026-12-01', '2026-11-30'];
  // The spaces must be trimmed off or the name would match no shift; a blank job is stored as
  // null.
  for (const onDate of days) await addRota({ worker: ' Ann ', onDate, job: ' ' });
  // Month 11 is December. Its end is the first of month 12, which `Date.UTC` rolls over to
  // 2027-01-01, so that day is left out.
  const month = await rotaForMonth(2026, 11);
  expect(month.map(({ onDate, workedHours, job }) => [onDate, workedHours, job])).toEqual([
    ['2026-12-01', null, null],
    ['2026-12-31', 7.5, null],
  ]);
  expect(await rotaForMonth(2027, 0)).toHaveLength(1);
});

test('a worker is archived, forgotten and brought back, and a list that cannot be read is never written over', async () => {
  await addShift({ worker: 'Bob', workedOn: '2026-12-01', hours: 4 });
  for (const worker of ['Bob', 'Ann']) await addRota({ worker, onDate: '2026-12-01' });
  expect(await knownWorkers()).toEqual(['Ann', 'Bob']);
  // Started together, so each change has to read the list that the one before it wrote, or a name
  // would be lost. The second Bob adds nothing.
  await Promise.all([archiveWorker('Bob'), archiveWorker('Bob'), archiveWorker('Ann')]);
  expect(await archivedWorkers()).toEqual(['Bob', 'Ann']);
  await forgetWorker('Bob');
  expect(await listArchivedWorkers()).toEqual(['Ann']);
  await unarchiveWorker('Bob');
  // Bob is still on the hidden list, but active workers are judged by the archived list alone.
  expect(await activeWorkers()).toEqual(['Bob']);

  // With its column renamed, the stored list can't be read. The change must then fail as a whole
  // and leave the old text as it was.
  await write((db) => db.run('ALTER TABLE meta RENAME COLUMN value TO kept'));
  await expect(archiveWorker('Cat')).rejects.toThrow();
  expect(await select(undefined, "SELECT kept FROM meta WHERE key = 'archivedWorkers'")).toEqual([{ kept: '["Ann"]' }]);
});

// An empty text parses to no number and falls back to 0; 32 parses, but lies outside 1 to 31.
test.each([
  ['31', 31],
  ['0', 0],
  ['32', 0],
  ['', 0],
])('a stored pay day of "%s" reads as %i', async (stored, day) => {
  await setMetaText('payday', stored);
  expect(await getPayday()).toBe(day);
});

test('a customer is known again by name and e-mail, or by name where one has none, and keeps what is not given', async () => {
  await rememberCustomer({ name: 'Hay & Son', address: 'The Lane', vatRegistered: true });
  await rememberCustomer({ name: 'hay & son', email: 'hay@farm.uk' });
  await rememberCustomer({ name: 'Hay & Son', email: ' HAY@farm.uk ' });
  // Blank texts count as not given, so e-mail and address stay, while `false` is a value and
  // replaces the earlier `true`.
  await rememberCustomer({ name: 'HAY & SON ', email: ' ', address: ' ', holdingNumber: '12/3', vatRegistered: false });
  expect(await listCustomers()).toMatchObject([
    { name: 'HAY & SON', email: 'HAY@farm.uk', address: 'The Lane', holdingNumber: '12/3', vatRegistered: 0 },
  ]);
  // É and é must match too, which SQLite's built-in case folding, being ASCII only, doesn't do.
  // One new customer beside Hay & Son makes two.
  await Promise.all([rememberCustomer({ name: 'ÉCOLE' }), rememberCustomer({ name: 'école' })]);
  expect(await listCustomers()).toHaveLength(2);
});

test('two estates of one office are two customers, and so are two of one name', async () => {
  await rememberCustomer({ name: 'Hollin Estate', email: 'office@agent.uk', address: 'Hollin Hall' });
  await rememberCustomer({ name: 'Grange Farm Trust', email: 'office@agent.uk' });
  await rememberCustomer({ name: 'Hollin Estate', email: 'hollin@farm.uk' });
  const kept = (await listCustomers()).map(({ name, email, address }) => `${name}, ${email}: ${address}`);
  expect(kept.sort()).toEqual([
    'Grange Farm Trust, office@agent.uk: null',
    'Hollin Estate, hollin@farm.uk: null',
    'Hollin Estate, office@agent.uk: Hollin Hall',
  ]);
});

test('the rate last used comes first', async () => {
  await addJobRate({ description: ' Baling ', rate: 3, unit: 'bale' });
  await addJobRate({ description: 'Mowing', rate: 25, unit: 'acre', vatRate: 20 });
  const mowing = (await listJobRates())[1]!;
  await touchJobRate(mowing.id);
  // Unlike a customer, a rate doesn't keep what is left out: the VAT rate of 20 becomes null, and
  // a blank unit becomes hour.
  await updateJobRate(mowing.id, { description: 'Mowing', rate: 30, unit: ' ' });
  expect(await listJobRates()).toMatchObject([
    { description: 'Mowing', rate: 30, unit: 'hour', vatRate: null },
    { description: 'Baling', unit: 'bale' },
  ]);
});
