import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { answers } from '@/lib/device/dialogBox.node';
import { farmBooks } from '@/lib/money/totals/books';
import { write } from '@/lib/store/db';
import { insert } from '@/lib/store/rows';
import { approveShifts, getShift, listShifts, updateShift, type ShiftRecord } from '@/lib/store/staff/shifts';
import { activeWorkers, archiveWorker, forgetWorker } from '@/lib/store/staff/workers';
import { addUp, fmtHours, fmtWages, readDecimal } from './figures';
import { byMonth, monthLine, statement, wagesLine } from './months';
import { putOnRota } from './rota';
import { saveShift } from './shiftForm';
import { approve, binShift, editOf, readTimesheets, saveEdit } from './timesheets';

freshFarm();
beforeEach(() => void (answers.length = 0));

let made = 0;
const shift = (worker: string, workedOn: string, hours: number, rate: number | null = null): ShiftRecord => ({
  ...{ id: `s${++made}`, worker, workedOn, hours, rate, approved: 1, createdAt: String(made) },
  ...{ submittedBy: null, source: null, note: null },
});
const enter = (...shifts: ShiftRecord[]) =>
  write(async (db) => {
    for (const each of shifts) await insert(db, 'shifts', each);
  });

test.each([
  [7.25, '7.3'],
  [7.249, '7.2'],
  [1.15, '1.2'],
  [8.45, '8.5'],
  [0.05, '0.1'],
  [40, '40.0'],
])('%d hours show as %s', (hours, shown) => {
  expect(fmtHours(hours)).toBe(shown);
});

test.each([
  [[[0.25, 0.5]], '£0.13'],
  [[[0.25, 16.06]], '£4.02'], // a hair below its half, as a computer has it
  [[[7.5, 14.555]], '£109.16'],
  [
    [
      [1, 0.005],
      [1, 0.005],
    ],
    '£0.01',
  ], // not rounded before they are added
  [Array.from({ length: 15_001 }, () => [7.25, 11.44]), '£1,244,182.94'],
  [Array.from({ length: 15_001 }, () => [7.25, 12.42]), '£1,350,765.05'], // ends on a half
])('wages are right to the penny, %#', (days, shown) => {
  const [month] = byMonth(days.map(([hours, rate]) => shift('Ann', '2026-09-01', hours!, rate)));
  expect(wagesLine(month!)).toBe(shown);
});

test.each([
  ['7,5', 7.5],
  ['7,125', 7.125],
  ['8h', 8],
  ['£ 14.50', 14.5],
  ['.5', 0.5],
  ['-3', -3],
  ['', null],
  ['abc', null],
])('"%s" reads as %s', (typed, read) => {
  expect(readDecimal(typed)).toBe(read);
});

test('shifts are filed by month, the latest first', () => {
  const shifts = [
    shift('Ann', '2026-09-02', 8),
    shift('Bob', '2026-10-01', 4, 0),
    shift('Cat', '2026-09-02', 7.25),
    shift('Ann', '', 5),
    shift('Ann', '2026-09-30', 1),
  ];
  const [october, september, ...others] = byMonth(shifts);
  expect(others).toEqual([]);
  expect([october!.key, october!.label, monthLine(october!), wagesLine(october!)]).toEqual([
    ...['2026-10', 'October 2026', '4.0 hours · 1 day', '£0.00'],
  ]);
  expect(september!.rows.map(({ worker, hours }) => [worker, hours])).toEqual([
    ['Ann', 1],
    ['Ann', 8],
    ['Cat', 7.25],
  ]);
  expect([monthLine(september!), wagesLine(september!)]).toEqual(['16.3 hours · 3 days', '—']);
});

test('the wages of a month are sent worker by worker', () => {
  const [month] = byMonth([
    shift('Bob', '2026-09-02', 5),
    shift('Ann', '2026-09-03', 7.25, 12.1),
    shift('Ann', '2026-09-01', 8, 14.555),
    shift('Cat', '2026-09-01', 2, 0),
  ]);
  expect(statement(month!)).toBe(
    [
      'Tavrel — wages for September 2026',
      '',
      'Ann  15.3h  £204.17', // 87.725 and 116.44
      'Bob  5.0h  —',
      'Cat  2.0h  —',
      '',
      'Total  22.3 hours · £204.17',
    ].join('\n'),
  );
  const [without] = byMonth([shift('Bob', '2026-09-02', 5)]);
  expect(statement(without!)).toMatch(/\n\nTotal {2}5\.0 hours$/);
});

test('who left is out of the totals, also once forgotten, but in the months', async () => {
  await enter(
    shift('Ann', '2026-09-03', 8, 10),
    shift('Bob', '2026-09-02', 5),
    shift('Cat', '2026-09-02', 1),
    shift('Ann', '2026-08-01', 0.25),
    { ...shift('Dan', '2026-09-01', 3), approved: 0 },
    { ...shift('Bob', '2026-09-01', 2.5), approved: 0 },
    { ...shift('Dan', '2026-08-01', 3.3), approved: 0 },
  );
  for (const worker of ['Bob', 'Cat']) await archiveWorker(worker);
  await forgetWorker('Cat');
  const { totals, gone, months, waiting, toApprove } = await readTimesheets();
  expect(totals).toEqual([
    { worker: 'Ann', hours: 8.25, wages: 80, hasRate: true },
    { worker: 'Dan', hours: 6.3, wages: 0, hasRate: false },
  ]);
  expect(gone).toEqual(['Bob']);
  expect(months.map(({ hours }) => hours)).toEqual([19.5, 3.55]);
  // Both booked the same latest day.
  expect(waiting.map(({ worker, hours, shifts }) => [worker, hours, shifts.length])).toEqual([
    ['Bob', 2.5, 1],
    ['Dan', 6.3, 2],
  ]);
  expect(toApprove).toBe(3);
});

test.each([
  ['logged', () => saveShift({ worker: 'Bob ', workedOn: '2027-03-01', hours: '8', rate: '' })],
  ['approved', () => approve('Bob', ['booked'])],
  ['put on the rota', () => putOnRota({ worker: ' Bob', onDate: '2027-03-01', job: '' })],
])('a forgotten worker whose hours are %s is back, and can leave once more', async (_, work) => {
  await enter(shift('Bob', '2026-09-02', 5), { ...shift('Bob', '2027-02-28', 8), id: 'booked', approved: 0 });
  const listed = async () => {
    const { totals, gone } = await readTimesheets();
    return [totals.map(({ worker }) => worker), gone, await activeWorkers()];
  };
  await archiveWorker('Bob');
  await work();
  expect(await listed()).toEqual([[], ['Bob'], []]); // what they did before they left may come in late
  await forgetWorker('Bob');
  await wholeOrNot(work);
  expect(await listed()).toEqual([['Bob'], [], ['Bob']]);
  await archiveWorker('Bob');
  expect(await listed()).toEqual([[], ['Bob'], []]);
});

test('approving gives a rate to the days that have none, and changes no other', async () => {
  const days = [null, 12, 0, null].map((rate, i) => ({ ...shift('Jo', `2026-09-0${i + 1}`, 8, rate), approved: 0 }));
  await enter(shift('Jo', '2026-08-31', 8), ...days);
  const ids = days.map(({ id }) => id);
  const rates = async () => (await listShifts()).map(({ rate }) => rate).reverse();
  for (const wrong of ['5k', '-5']) await expect(approve('Jo', ids, wrong)).rejects.toThrow('in pounds');
  expect((await readTimesheets()).toApprove).toBe(4);
  await wholeOrNot(() => approve('Jo', ids, '14,50'));
  expect(await rates()).toEqual([null, 14.5, 12, 0, 14.5]);
  await approve('Jo', ids, '20'); // another phone's question was still open
  expect(await rates()).toEqual([null, 14.5, 12, 0, 14.5]);
  const { months, toApprove } = await readTimesheets();
  expect([toApprove, wagesLine(months[0]!)]).toEqual([0, '£328.00']);
  const { checks, variable, overheads } = await farmBooks('2026-09-01', '2026-09-30');
  expect([checks.shiftsWithoutRate, [...variable, ...overheads].map(({ amount }) => amount)]).toEqual([0, [328]]);
});

test('whose hours come without a rate is offered the one that they had last', async () => {
  const waiting = (day: string) => ({ ...shift('Jo', day, 8), approved: 0 });
  await enter(shift('Jo', '2026-08-01', 8, 12), shift('Jo', '2026-08-02', 8, 13), shift('Jo', '2026-08-03', 8));
  await enter(
    waiting('2026-09-01'),
    { ...waiting('2026-09-02'), rate: 14 },
    { ...waiting('2026-09-02'), worker: 'Al' },
  );
  expect((await readTimesheets()).waiting.map(({ worker, lastRate }) => [worker, lastRate])).toEqual([
    ['Al', null],
    ['Jo', 14],
  ]);
});

test('a corrected day keeps what another phone changed meanwhile', async () => {
  await enter({ ...shift('Ann', '2026-09-03', 8, 10), id: 'day' });
  const edit = editOf((await getShift('day'))!);
  await updateShift('day', { hours: 8, workedOn: '2026-09-04' });
  await saveEdit({ ...edit, hours: '7,5' });
  expect(await getShift('day')).toMatchObject({ workedOn: '2026-09-04', hours: 7.5 });
  await updateShift('day', { hours: 6, workedOn: '2026-09-04' });
  await saveEdit({ ...edit, workedOn: '2026-09-05' });
  expect(await getShift('day')).toMatchObject({ workedOn: '2026-09-05', hours: 6 });
});

test('a day is changed to a real one, with hours', async () => {
  await enter({ ...shift('Ann', '2026-09-03', 8, 10), id: 'day', approved: 0, note: 'Silage' });
  const edit = editOf((await getShift('day'))!);
  expect(edit).toMatchObject({ workedOn: '2026-09-03', hours: '8' });
  for (const wrong of [{ workedOn: '2026-9-15' }, { workedOn: '2026-02-31' }, { hours: '0' }, { hours: 'x' }])
    await expect(saveEdit({ ...edit, ...wrong })).rejects.toThrow('Check it');
  await wholeOrNot(() => saveEdit({ ...edit, workedOn: '2026-09-15', hours: '7,5' }));
  expect(await listShifts()).toMatchObject([
    { worker: 'Ann', workedOn: '2026-09-15', hours: 7.5, rate: 10, approved: 0, note: 'Silage' },
  ]);
});

test('a wrong rate is set right where it stands, so that the worker doesn’t miss the day and put it in again', async () => {
  await enter({ ...shift('Ann', '2026-09-03', 8, 1450), id: 'day', source: 'worker' });
  const edit = async () => editOf((await getShift('day'))!);
  for (const wrong of ['5k', '-5'])
    await expect(saveEdit({ ...(await edit()), rate: wrong })).rejects.toThrow('pounds');
  await wholeOrNot(async () => saveEdit({ ...(await edit()), rate: '14,50' }));
  expect(await getShift('day')).toMatchObject({ workedOn: '2026-09-03', hours: 8, rate: 14.5, source: 'worker' });
  await saveEdit({ ...(await edit()), rate: '' }); // the farmer would rather not say
  expect((await getShift('day'))?.rate).toBeNull();
  const stale = await edit();
  await saveEdit({ ...(await edit()), rate: '15' }); // on another phone
  await saveEdit({ ...stale, hours: '7' });
  expect(await getShift('day')).toMatchObject({ hours: 7, rate: 15 });
});

test('waiting hours are binned, but not once another phone has approved them', async () => {
  const [late, wrong] = ['2026-09-03', '2026-09-04'].map((day) => ({ ...shift('Ann', day, 8), approved: 0 }));
  await enter(late!, wrong!);
  await approveShifts([late!.id]);
  await expect(binShift(late!)).rejects.toThrow("Ann's hours were approved on another phone meanwhile");
  await wholeOrNot(() => binShift(wrong!));
  expect((await listShifts()).map(({ id }) => id)).toEqual([late!.id]);
});

test('sums have no stray decimals', () => {
  expect(addUp([0.1, 0.2, null, 'x' as never])).toBe(0.3);
  expect(fmtWages(1234.5)).toBe('£1,234.50');
});
