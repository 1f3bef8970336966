import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { save, select } from '@/lib/store/db';
import { recordDeath, recordMovement, setTag } from '@/lib/store/herd/animals';
import { moveFlock, setFlockGroup } from '@/lib/store/herd/flock';
import { getDairy, setDairy } from '@/lib/store/money/dairy';
import { collateMedicines, setAntibiotic } from './medicines';
import { redosesDue } from './redoses';
import { medicineBook, recordTreatment, type TreatmentEntry } from './treatments';
import { activeWithdrawals, milkWithdrawals, withdrawalsHere } from './withdrawals';

freshFarm();
const itIs = (day: string) => vi.setSystemTime(`${day}T12:00:00Z`);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  itIs('2027-03-01');
  return () => vi.useRealTimers();
});

const cow = { id: 'a', tag: 'UK1' };
const heifer = { id: 'b', tag: 'UK2' };
const treat = (given: Partial<TreatmentEntry>) =>
  recordTreatment({
    animals: [cow],
    product: 'Penicillin',
    batch: 'B1',
    treatedAt: '2027-03-01',
    withdrawalDays: 28,
    ...given,
  });

test('a treatment is one save, with a line and an event for each animal', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await treat({ animals: [cow, heifer], withdrawalMilkDays: 3, dose: '5 ml' });
  expect(notice).toHaveBeenCalledTimes(1);
  expect((await medicineBook()).sort((a, b) => a.animalId.localeCompare(b.animalId))).toMatchObject([
    { animalId: 'a', withdrawalEnd: '2027-03-29', withdrawalMilkEnd: '2027-03-04', species: 'cattle', headCount: null },
    { animalId: 'b', animalTag: 'UK2' },
  ]);
  expect(await select(undefined, 'SELECT animalId, type, happenedAt, details FROM events')).toEqual(
    ['a', 'b'].map((animalId) => ({
      animalId,
      type: 'treatment',
      happenedAt: '2027-03-01',
      details: 'Treated — Penicillin, batch B1',
    })),
  );
});

test('a dose given to a sheep group is one line and no event', async () => {
  await treat({ animals: [], flockDose: { group: 'Ewes', count: 40 }, species: 'sheep' });
  expect(await activeWithdrawals()).toMatchObject([
    { animalId: 'flock:Ewes', animalTag: '40 ewes', headCount: 40, species: 'sheep' },
  ]);
  expect(await select(undefined, 'SELECT id FROM events')).toEqual([]);
});

test('a day that is none leaves nothing written', async () => {
  await expect(treat({ treatedAt: '2027-02-30' })).rejects.toThrow('day of the treatment');
  expect(await medicineBook()).toEqual([]);
});

test('a calf treated before it has its tag is listed by its mother’s, and then by its own', async () => {
  await keepAnimals({ id: 'calf', tag: '', damTag: 'UK1' });
  await treat({ animals: [{ id: 'calf', tag: '' }], withdrawalMilkDays: 3, redoseOn: '2027-03-05' });
  const names = async () => [
    (await activeWithdrawals())[0]?.animalTag,
    (await milkWithdrawals())[0]?.animalTag,
    (await redosesDue())[0]?.who,
  ];
  expect(new Set(await names())).toEqual(new Set(['Untagged calf — dam UK1']));
  expect(await medicineBook()).toMatchObject([{ animalTag: 'Untagged calf — dam UK1' }]);
  await setTag('calf', 'UK7');
  expect(new Set(await names())).toEqual(new Set(['UK7']));

  await treat({ animals: [{ id: 'calf', tag: 'UK7' }] });
  await setTag('calf', 'UK341234100007');
  expect((await medicineBook()).map(({ animalTag }) => animalTag)).toEqual(['UK341234100007', 'UK341234100007']);
});

test('meat counts its last day, milk goes in the tank on it', async () => {
  await treat({ withdrawalMilkDays: 3 });
  await treat({ withdrawalMilkDays: 8, withdrawalDays: 2, product: 'Calcium' });
  await treat({ withdrawalMilkDays: 8, withdrawalDays: 0, product: 'Glucose' });
  await treat({ withdrawalMilkDays: 0, withdrawalDays: 0, animals: [heifer] });

  expect((await activeWithdrawals()).map((row) => row.product)).toEqual(['Calcium', 'Penicillin']); // 0 days are none
  expect((await milkWithdrawals()).map((row) => [row.animalTag, row.product, row.milkEnd, row.daysLeft])).toEqual([
    ['UK1', 'Calcium', '2027-03-09', 8],
  ]);
  itIs('2027-03-09');
  expect(await milkWithdrawals()).toEqual([]);
  itIs('2027-03-03');
  expect((await activeWithdrawals()).map((row) => [row.product, row.daysLeft])).toEqual([
    ['Calcium', 0],
    ['Penicillin', 26],
  ]);
  itIs('2027-03-30');
  expect(await activeWithdrawals()).toEqual([]);
});

test('no sheep is clear while a dose by number runs that may have gone into it', async () => {
  const byNumber = (group: string, withdrawalDays: number) =>
    treat({ animals: [], flockDose: { group, count: 40 }, withdrawalDays });
  await treat({ withdrawalDays: 1 });
  await treat({ animals: [heifer], species: 'sheep', withdrawalDays: 2 });
  for (const [i, group] of ['Ewes', 'Lambs', 'ewes', 'Rams'].entries()) await byNumber(group, 3 + i);
  expect((await withdrawalsHere()).map((one) => [one.animalTag, one.withdrawalEnd, one.lastEnd])).toEqual([
    ['UK1', '2027-03-02', '2027-03-02'], // a cow
    ['UK2', '2027-03-03', '2027-03-07'],
    ['40 ewes', '2027-03-04', '2027-03-06'],
    ['40 lambs', '2027-03-05', '2027-03-05'],
    ['40 ewes', '2027-03-06', '2027-03-06'],
    ['40 rams', '2027-03-07', '2027-03-07'],
  ]);
});

test('second doses stand by product and day, within the days asked for', async () => {
  await treat({ animals: [cow, heifer], redoseOn: '2027-03-08' });
  await treat({ redoseOn: '2027-03-02', product: 'Vaccine' });
  await treat({ redoseOn: '2027-03-09', product: 'Later' });
  expect(await redosesDue()).toEqual([
    { product: 'Vaccine', who: 'UK1', stock: 'cattle', redoseOn: '2027-03-02', daysLeft: 1 },
    { product: 'Penicillin', who: '2 animals', stock: 'cattle', redoseOn: '2027-03-08', daysLeft: 7 },
  ]);
  expect(await redosesDue(0)).toEqual([]);
});

test('the collation joins the spellings of a product and adds up its doses', async () => {
  await treat({ product: 'Pen  Strep', dose: '5 ml', animals: [cow, heifer] });
  await treat({ product: ' pen strep', dose: '1 l', treatedAt: '2027-03-31' });
  await treat({ product: 'pen strep', dose: 'a bit' });
  await treat({ product: 'Drench', treatedAt: '2027-04-01' });
  await setAntibiotic('Pen Strep', false);
  await setAntibiotic('PEN strep ', true);
  expect(await collateMedicines('2027-03-01', '2027-03-31')).toEqual([
    {
      key: 'pen strep',
      product: 'Pen  Strep',
      treatments: 4,
      totals: new Map([['ml', 1010]]),
      uncounted: 1,
      antibiotic: true,
    },
  ]);
  expect(await collateMedicines('2027-04-01', '2027-04-01')).toMatchObject([{ key: 'drench', antibiotic: null }]);
});

test('what each sheep of a group got counts for every one of them; what they got together counts once', async () => {
  const ewes = { product: 'Drench', animals: [], flockDose: { group: 'Ewes', count: 120 } };
  await treat({ ...ewes, dose: '2.5ml each' });
  await treat({ ...ewes, dose: '2.5ml each', flockDose: { group: 'Rams', count: 4 } });
  await treat({ ...ewes, dose: '250 ml' });
  await treat({ ...ewes, dose: '2.5ml per head' });
  await treat({ ...ewes, dose: '1ml per 10kg' });
  await treat({ product: 'Drench', dose: '2.5ml each', animals: [cow, heifer] });
  expect(await collateMedicines('2027-03-01', '2027-03-01')).toMatchObject([
    { treatments: 7, totals: new Map([['ml', 300 + 10 + 250 + 300 + 5]]), uncounted: 1 },
  ]);
});

test('of an animal’s or a group’s doses of a product the latest says when the next is due, and one that has left has none', async () => {
  const dose = { product: 'Worm', redoseOn: '2027-03-03', withdrawalMilkDays: 9 };
  const due = async () => (await redosesDue()).map(({ who, redoseOn }) => `${who} ${redoseOn}`);
  await keepAnimals({ id: 'a' }, { id: 'b' });
  for (const animal of [cow, heifer]) await treat({ ...dose, animals: [animal], treatedAt: '2027-02-01' });
  const ewes = (count: number) => ({ ...dose, animals: [], flockDose: { group: 'Ewes', count } });
  await treat({ ...ewes(40), treatedAt: '2027-02-01' });
  await treat({ ...ewes(30), treatedAt: '2027-02-02', redoseOn: '2027-03-04' }); // the rest of them
  await treat({ ...ewes(10), redoseOn: '2027-03-08' }); // bought in since
  const sheep = ['40 ewes 2027-03-03', '30 ewes 2027-03-04', '10 ewes 2027-03-08'];
  expect(await due()).toEqual(['2 animals 2027-03-03', ...sheep]);
  await treat({ ...dose, product: 'worm ', redoseOn: '2027-03-08' });
  const latest = ['UK2 2027-03-03', ...sheep, 'UK1 2027-03-08'];
  expect(await due()).toEqual(latest);
  vi.advanceTimersByTime(1000);
  await treat({ product: 'worm ' }); // the partner wrote the same dose down, without signal for the medicine's sheet
  expect(await due()).toEqual(latest);

  await recordDeath({ animalId: 'a', date: '2027-03-01' });
  await recordMovement({ animalId: 'b', direction: 'off', place: 'Mart', date: '2027-03-01' });
  expect(await due()).toEqual(sheep);
  expect(await milkWithdrawals()).toMatchObject([{ animalId: 'flock:Ewes' }]);
  expect(await activeWithdrawals()).toHaveLength(6);
  expect((await withdrawalsHere()).map(({ animalTag }) => animalTag)).toEqual(['40 ewes', '30 ewes', '10 ewes']);
  await treat({ ...ewes(66), flockDose: { group: 'ewes', count: 66 }, redoseOn: null }); // four have died
  expect(await due()).toEqual(['10 ewes 2027-03-08']);
});

test('a group of which many were sold had its second dose with most of those left, on however many days', async () => {
  const dose = (count: number, given: Partial<TreatmentEntry>) =>
    treat({ animals: [], flockDose: { group: 'Lambs', count }, ...given });
  const due = async () => (await redosesDue(28)).map(({ who }) => who);
  await setFlockGroup('Lambs', 40);
  await dose(40, { redoseOn: '2027-03-29' });
  await moveFlock({ group: 'Lambs', count: 25, direction: 'off', place: 'Mart', date: '2027-03-20' });
  await dose(7, { treatedAt: '2027-03-27' });
  expect(await due()).toEqual(['40 lambs']);
  await dose(7, { treatedAt: '2027-03-28' });
  expect(await due()).toEqual([]);
});

test('a farm is a dairy farm by its word or by its cattle', async () => {
  expect(await getDairy()).toBe(false);
  await keepAnimals({ breed: 'Holstein Friesian' });
  await setDairy(false);
  expect(await getDairy()).toBe(true);
  await save((db) => db.run("UPDATE animals SET status = 'moved_off'"));
  expect(await getDairy()).toBe(false);
  await setDairy(true);
  expect(await getDairy()).toBe(true);
});
