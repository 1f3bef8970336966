import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayIso } from '@/lib/base/days';
import { fmtShortDate } from '@/lib/base/format';
import { save } from '@/lib/store/db';
import { listAnimals, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { addEvent } from '@/lib/store/herd/events';
import { fillBlanksFromBcms, importAnimals, markGone } from '@/lib/store/herd/herdImport';
import type { ReportKind } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import { insertAll } from '@/lib/store/rows';
import { buildRegister } from './register';
import { registerHtml } from './registerPage';

freshFarm();

type Given = { kind: ReportKind; day: string; place?: string; told?: boolean; id?: string | null; tag?: string };

/** Reports of the animal with the id 0, unless they say otherwise. */
const keepReports = (...reports: Given[]) =>
  save((db) =>
    insertAll(
      db,
      'reports',
      reports.map(({ kind, day, place, told, id = '0', tag = 'UK0' }, i) => ({
        ...{ id: `r${i}`, animalId: id, animalTag: tag, kind, happenedAt: day, place, dueDate: day },
        ...{ reportedAt: told ? day : null, createdAt: `${i}` },
      })),
    ),
  );

const on = (day: string, more: Partial<Given> = {}): Given => ({ kind: 'movement_on', day, place: 'Mart', ...more });
const off = (day: string, more: Partial<Given> = {}): Given => ({ kind: 'movement_off', day, place: 'Bull', ...more });
const death = (day: string, more: Partial<Given> = {}): Given => ({ kind: 'death', day, ...more });

const AGAIN = 'Further movement, same animal';
const DIED = 'Died on holding';

test.each([
  ['never moved', [], [['', '', '', '', '', '']]],
  [
    'came, left, came back and died',
    [on('2026-03-01', { told: true }), off('2026-06-01'), on('2026-09-01'), death('2026-12-01', { told: true })],
    [
      ['01/03/26', 'Mart', '01/06/26', 'Bull', 'On Yes · Off NOT YET', ''],
      ['01/09/26', 'Mart', '01/12/26', DIED, 'On NOT YET · Off Yes', `${DIED}. ${AGAIN}`],
    ],
  ],
  ['was born here and sold', [off('2026-06-01')], [['', '', '01/06/26', 'Bull', 'Off NOT YET', '']]],
  [
    'came on twice and left once',
    [on('2026-03-01'), on('2026-04-01'), off('2026-06-01')],
    [
      ['01/03/26', 'Mart', '01/06/26', 'Bull', 'On NOT YET · Off NOT YET', ''],
      ['01/04/26', 'Mart', '', '', 'On NOT YET', AGAIN],
    ],
  ],
  ['died in hospital', [death('2026-12-01', { place: 'Vet' })], [['', '', '01/12/26', 'Vet', 'Off NOT YET', DIED]]],
  [
    'is known to a report by its tag alone, written otherwise',
    [off('2026-06-01', { id: null, tag: 'uk 0' })],
    [['', '', '01/06/26', 'Bull', 'Off NOT YET', '']],
  ],
  [
    'has reports by its id, which another by its tag is not added to',
    [off('2026-06-01'), on('2026-03-01', { id: null })],
    [['', '', '01/06/26', 'Bull', 'Off NOT YET', '']],
  ],
])('an animal that %s', async (_, reports, lines) => {
  await keepAnimals({});
  await keepReports(...reports);
  const { rows } = await buildRegister();
  expect(rows.map((row) => [row.onDate, row.onFrom, row.offDate, row.offTo, row.reported, row.notes])).toEqual(lines);
});

test('nobody is owed a report of a calf that died without a tag', async () => {
  await keepAnimals({ tag: '' });
  await keepReports(death('2026-12-01'));
  expect((await buildRegister()).rows).toMatchObject([{ offDate: '01/12/26', offTo: DIED, reported: '' }]);
});

test('a day that nobody wrote down is left out: it is neither that of the import nor that of the list', async () => {
  const bought = { breed: 'LIM', sex: 'female', damTag: 'M', dob: '2022-01-05' } as const;
  await importAnimals([
    { tag: 'BOUGHT', ...bought, movedOn: '2022-05-12' },
    { tag: 'GONE', ...bought },
    { tag: 'LOST', ...bought },
    { tag: 'SOLD', ...bought, movedOn: '2022-05-12' },
    { tag: 'STAYS', ...bought },
    { tag: 'TYPED' },
    { tag: 'UNTOLD', ...bought },
  ]);
  await fillBlanksFromBcms([{ tag: 'TYPED', ...bought }]);
  const find = async (tag: string) => (await listAnimals(tag))[0]!;
  const sold = await find('SOLD');
  await markGone([await find('GONE'), sold], 'moved_off', todayIso());
  await markGone([await find('LOST')], 'dead', todayIso());
  await recordMovement({ animalId: sold.id, direction: 'off', place: 'Mart', date: '2026-06-01' }); // on another phone
  const home = { animalId: (await find('BOUGHT')).id, place: 'Mart' }; // unsold
  await recordMovement({ ...home, direction: 'off', date: '2026-03-01' });
  await recordMovement({ ...home, direction: 'on', date: '2026-03-02' });
  const left = { animalId: (await find('UNTOLD')).id, type: 'movement_off', happenedAt: '2026-07-01' } as const;
  await save((db) => addEvent(db, { ...left, details: 'Moved off' }));
  const { rows, gaps } = await buildRegister();
  expect(new Set(rows.map(({ registeredBirth }) => registeredBirth))).toEqual(new Set(['Yes']));
  expect(rows.map((row) => [row.tag, row.onDate, row.offDate, row.offTo, row.reported, row.notes])).toEqual([
    ['BOUGHT', '12/05/22', '01/03/26', 'Mart', 'Off NOT YET', ''],
    ['BOUGHT', '02/03/26', '', '', 'On NOT YET', AGAIN],
    ['GONE', '', '', '', '', 'Moved off, day not known'],
    ['LOST', '', '', DIED, '', `${DIED}, day not known`],
    ['SOLD', '12/05/22', '01/06/26', 'Mart', 'Off NOT YET', ''],
    ['STAYS', '', '', '', '', ''],
    ['TYPED', '', '', '', '', ''],
    ['UNTOLD', '', '01/07/26', '', '', ''],
  ]);
  expect(gaps.map((gap) => gap.match(/\(.*?\)/)?.[0])).toEqual(
    expect.arrayContaining(['(column 8)', '(column 9)', '(column 10)']),
  );
});

test.each(['2026-03-27', '2026-03-28', '2026-03-29'])(
  'cattle that a list of 28 March took off, and that were sold or died on %s, have one line with that day',
  async (date) => {
    await keepAnimals({}, {});
    await markGone(await listAnimals(), 'moved_off', '2026-03-28');
    await new Promise((later) => setTimeout(later, 2));
    await recordMovement({ animalId: '0', direction: 'off', place: 'Hexham', date });
    await recordDeath({ animalId: '1', date });
    const day = fmtShortDate(date);
    expect((await buildRegister()).rows.map(({ offDate, offTo, notes }) => [offDate, offTo, notes])).toEqual([
      [day, 'Hexham', ''],
      [day, DIED, DIED],
    ]);
  },
);

test.each([
  ['that day', 0],
  ['two days before', -2],
])('an animal that a list took off, and that had come back %s, is here', async (_, days) => {
  await keepAnimals({});
  await markGone(await listAnimals(), 'moved_off', todayIso());
  await new Promise((later) => setTimeout(later, 2));
  await recordMovement({ animalId: '0', direction: 'on', place: 'Mart', date: addDays(todayIso(), days) });
  expect((await buildRegister()).rows.map(({ onFrom, notes }) => [onFrom, notes])).toEqual([
    ['', 'Moved off, day not known'],
    ['Mart', AGAIN],
  ]);
});

test('every beast has its lines, oldest first, and the gaps are named once', async () => {
  await keepAnimals(
    { tag: 'B' },
    { tag: 'D', dob: '2026-11-04', breed: 'AAX', sex: 'female', damTag: 'M', passportAppliedAt: '2026-11-20' },
    { tag: 'C', dob: '2026-11-04', status: 'dead' },
    { tag: 'A', status: 'moved_off' }, // it neither left nor came: its arrival was taken back
    { tag: 'S', species: 'sheep' },
    { tag: '' },
  );
  await keepReports(
    on('2026-12-01', { place: '' }),
    off('2026-12-02', { place: '' }),
    death('2026-12-03', { id: '', tag: '' }),
  );
  const { rows, gaps } = await buildRegister();
  expect(rows.map(({ no, tag, offDate }) => [no, tag, offDate])).toEqual([
    [1, 'C', ''],
    [2, 'D', ''],
    [3, '', ''], // a calf without a tag isn't the one that a report without a tag is about
    [4, 'B', '02/12/26'],
  ]);
  expect(rows[1]).toMatchObject({ dob: '04/11/26', registeredBirth: 'Yes 20/11/26', sex: 'F', dam: 'Dam: M' });
  expect(gaps.map((gap) => gap.match(/\(.*?\)/)?.[0])).toEqual([
    '(column 4)',
    '(column 5)',
    '(columns 6-8)',
    '(column 2)',
    '(column 8)',
    '(column 10)',
    '(column 6)',
    '(the RT line of column 1)',
  ]);
});

test('the page shows what was typed, and says what is missing', async () => {
  await setMeta('farmName', 'Hill & <Dale>');
  expect(registerHtml(await buildRegister())).toMatch(
    /Hill &amp; &lt;Dale&gt;[^]*Address:<\/b> —[^]*No cattle recorded yet\./,
  );
  await keepAnimals({ tag: '<b>' });
  await keepReports(off('2026-06-01'));
  const page = registerHtml(await buildRegister());
  expect(page).toContain('<td class="tag">&lt;b&gt;</td>');
  expect(page).toContain('<td class="warn">Off NOT YET</td>');
  expect(page).not.toContain('No cattle recorded yet.');
});
