/*
 * Checks a treatment from the typed boxes to the lines of the medicine book, and what the farmer
 * is told on the way. `treated` makes a complete answer that the tests then spoil or extend in one
 * respect. The boolean passed along says whether milk is sold, which decides if a milk withdrawal
 * is asked for, kept or compared. The later tests set typed figures and a bottle's label against
 * the official sheet.
 */
import { expect, test } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { medicineBook } from '@/lib/store/health/treatments';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { newMedicine, typeIn, withBottle, withSheet, type Typed } from './medicineInHand';
import {
  forbidsMilk,
  newTreatment,
  redoseOn,
  saveTreatment,
  sheetDiffers,
  treatmentSummary,
  whatTreatmentLacks,
} from './treatment';

freshFarm();

const DAY = '2026-10-05';
const cow = animal({ id: '0', tag: 'UK0' });

function treated(typed: Partial<Record<Typed, string>>, species: AnimalSpecies = 'cattle') {
  // The species has to be set before anything is typed, because the meat and milk boxes are filed
  // under product and species. Changed afterwards, the figures would no longer be found.
  const medicine = { ...newMedicine('Wormer', 'b1'), species };
  const filled = Object.entries(typed).reduce((now, [box, text]) => typeIn(now, box as Typed, text), medicine);
  return { ...newTreatment(DAY), medicine: filled, animals: [{ ...cow, species }] };
}

// Meat rounds up to whole days: 2,5 becomes 3. Milk gets 12 hours more before rounding up: 72 + 12
// is 84 hours, or 3.5 days, kept as 4, while 12 + 12 is exactly 1 and 24 + 12 gives 2. Zero stays
// zero, as the 12 hours are not added to it.
test.each([
  [{ meat: '28', milk: '84' }, [28, 4]],
  [{ meat: '2,5', milk: '72' }, [3, 4]],
  [{ meat: '3', milk: '3', milkIn: 'days' }, [3, 4]],
  [{ meat: '2.1', milk: '3,5', milkIn: 'days' }, [3, 4]],
  [{ meat: '0', milk: '0' }, [0, 0]],
  [{ meat: '0', milk: '0', milkIn: 'days' }, [0, 0]],
  [{ meat: '1', milk: '1' }, [1, 1]],
  [{ meat: '1', milk: '12' }, [1, 1]],
  [{ meat: '1', milk: '24' }, [1, 2]],
])('on a dairy farm %o is kept as %o days for meat and milk', async (typed, days) => {
  await saveTreatment(treated(typed), true);
  const [line] = await medicineBook();
  expect([line!.withdrawalDays, line!.withdrawalMilkDays]).toEqual(days);
});

test('milk counts only where it is sold, and sheep’s never does', async () => {
  // Both saves have a milk figure typed in, so the nulls come from the farm and the species, not
  // from an empty box.
  await saveTreatment(treated({ meat: '28', milk: '84' }), false);
  await saveTreatment(treated({ meat: '28', milk: '84' }, 'sheep'), true);
  expect((await medicineBook()).map((line) => line.withdrawalMilkDays)).toEqual([null, null]);
});

test('what is missing is said, and nothing else', () => {
  const said = (typed: Partial<Record<Typed, string>>, more: object = {}, species?: AnimalSpecies) =>
    whatTreatmentLacks({ ...treated(typed, species), ...more }, true)?.[0];
  const whole = { meat: '28', milk: '84' };
  // Six meat texts fail alike. Five aren't a single plain number; 28282828282 is one, but lies
  // beyond the most days allowed. A missing milk figure is asked for with cattle and not with
  // sheep.
  expect([
    said(whole),
    said({ ...whole, batch: ' ' }),
    said(whole, { animals: [] }),
    said(whole, { byNumber: true, group: 'Ewes', heads: '0' }, 'sheep'),
    ...['none', '-1', '28282828282', '4 weeks', '2 8', '28 days'].map((meat) => said({ ...whole, meat })),
    said({ ...whole, milk: '3.5 days' }),
    said({ meat: '28' }),
    said({ meat: '28' }, {}, 'sheep'),
  ]).toEqual([
    undefined,
    'Two things needed',
    'Which animals?',
    'Which sheep?',
    ...Array(6).fill('Withdrawal period'),
    'Milk withdrawal',
    'Milk withdrawal',
    undefined,
  ]);
});

test('a dose that wears off is due again after its weeks', () => {
  // Eight weeks are 56 days, from 5 October to 30 November. One and a half are 10.5 days, counted
  // as 11. Zero, nothing and an absurdly large number give no date.
  expect(['8', '1,5', '0', '', '88888888888'].map((weeks) => redoseOn(treated({ weeks })))).toEqual([
    '2026-11-30',
    '2026-10-16',
    null,
    null,
    null,
  ]);
});

test('forty cattle are one save, each with its own line', async () => {
  const herd = Array.from({ length: 40 }, (_, i) => animal({ id: `${i}`, tag: `UK${i}` }));
  await keepAnimals(...herd);
  const answers = { ...treated({ meat: '28' }), animals: herd };
  expect(treatmentSummary({ ...answers, dose: '10ml' }, false)).toEqual(
    expect.arrayContaining([
      ['Animals', '40 cattle'],
      ['Quantity, each', '10ml'],
    ]),
  );
  // Handed over as a function, so that `wholeOrNot` starts the save itself. Exactly forty lines
  // must be in the book afterwards.
  await wholeOrNot(() => saveTreatment(answers, false));
  expect(await medicineBook()).toHaveLength(40);
});

test('a sheep group is one line for all its heads', async () => {
  // The comma in a head count separates thousands, so 1,200 is 1200 heads, whereas 2,5 in a
  // withdrawal box is two and a half. `animals` still holds the cow, but with `byNumber` set only
  // the group gets a line.
  const answers = { ...treated({ meat: '28' }, 'sheep'), byNumber: true, group: ' Ewes ', heads: '1,200' };
  await saveTreatment(answers, false);
  expect(await medicineBook()).toMatchObject([{ animalId: 'flock:Ewes', animalTag: '1200 ewes', headCount: 1200 }]);
});

test('figures that aren’t the official sheet’s are told from it', () => {
  const says = (typed: Partial<Record<Typed, string>>, isDairy = true, milkHours = 84) => {
    const withdrawal = [{ species: 'cattle', meatDays: 35, milkHours }];
    const { medicine, ...answers } = treated(typed);
    const filled = withSheet(medicine, medicine, { info: { species: [], withdrawal } });
    return sheetDiffers({ ...answers, medicine: filled }, isDairy);
  };
  const sheet = "The VMD's sheet says something else: Meat 35 days · milk 84 hours. Check it against the label.";
  // 84 hours are 3.5 days, so a typed 4 whole days doesn't count as different.
  expect([says({}), says({ milk: '4', milkIn: 'days' }), says({ milk: '72' }, false)]).toEqual([null, null, null]);
  // 72 and 84 hours would both be kept as 4 days, yet the shorter figure is still pointed out.
  expect([says({ meat: '28' }), says({ milk: '72' })]).toEqual([sheet, sheet]);
  const inDays = (milk?: string) => ({ ...(milk && { milk }), milkIn: 'days' });
  // With only the unit typed, 80 hours show as 3.33 days, which is 79.92 hours. That rounding must
  // not pass for a difference.
  expect([says(inDays('3'), true, 72), says(inDays(), true, 80)]).toEqual([null, null]);
  expect([says({ milk: '84' }, true, 96), says(inDays('4'), true, 72)]).toEqual([
    expect.stringContaining('milk 96 hours'),
    expect.stringContaining('milk 72 hours'),
  ]);
});

test('a label that forbids milk counts where the official sheet isn’t known, or is silent', () => {
  const withdrawal = [{ species: 'Cattle', meatDays: 28, notForMilk: true }];
  const { medicine: asked, ...answers } = treated({});
  const medicine = withBottle(asked, asked, { label: { product: 'Wormer', withdrawal } });
  const says = (entry: object) => {
    const found = withSheet(medicine, medicine, {
      info: { species: [], withdrawal: [{ species: 'Cattle', ...entry }] },
    });
    return forbidsMilk({ ...answers, medicine: found }, true);
  };
  expect([true, false].map((isDairy) => forbidsMilk({ ...answers, medicine }, isDairy))).toEqual(['The label', null]);
  // Zero hours on the sheet don't lift the label's ban. Where both forbid milk, the sheet is the
  // one named.
  expect([says({ milkHours: 0 }), says({ notForMilk: true })]).toEqual(['The label', "The VMD's sheet"]);
});
