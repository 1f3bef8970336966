import { expect, test } from 'vitest';
import { animal, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { medicineBook } from '@/lib/store/health/treatments';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { newMedicine, typeIn, withSheet, type Typed } from './medicineInHand';
import { newTreatment, redoseOn, saveTreatment, sheetDiffers, treatmentSummary, whatTreatmentLacks } from './treatment';

freshFarm();

const DAY = '2026-10-05';
const cow = animal({ id: '0', tag: 'UK0' });

function treated(typed: Partial<Record<Typed, string>>, species: AnimalSpecies = 'cattle') {
  const medicine = { ...newMedicine('Wormer', 'b1'), species };
  const filled = Object.entries(typed).reduce((now, [box, text]) => typeIn(now, box as Typed, text), medicine);
  return { ...newTreatment(DAY), medicine: filled, animals: [{ ...cow, species }] };
}

test.each([
  [{ meat: '28', milk: '84' }, [28, 4]],
  [{ meat: '2,5', milk: '72' }, [3, 3]],
  [{ meat: '2.1', milk: '2,5', milkIn: 'days' }, [3, 3]],
  [{ meat: '0', milk: '0' }, [0, 0]],
  [{ meat: '1', milk: '1' }, [1, 1]],
])('on a dairy farm %o is kept as %o days for meat and milk', async (typed, days) => {
  await saveTreatment(treated(typed), true);
  const [line] = await medicineBook();
  expect([line!.withdrawalDays, line!.withdrawalMilkDays]).toEqual(days);
});

test('milk counts only where it is sold, and sheep’s never does', async () => {
  await saveTreatment(treated({ meat: '28', milk: '84' }), false);
  await saveTreatment(treated({ meat: '28', milk: '84' }, 'sheep'), true);
  expect((await medicineBook()).map((line) => line.withdrawalMilkDays)).toEqual([null, null]);
});

test('what is missing is said, and nothing else', () => {
  const said = (typed: Partial<Record<Typed, string>>, more: object = {}, species?: AnimalSpecies) =>
    whatTreatmentLacks({ ...treated(typed, species), ...more }, true)?.[0];
  const whole = { meat: '28', milk: '84' };
  expect([
    said(whole),
    said({ ...whole, batch: ' ' }),
    said(whole, { animals: [] }),
    said(whole, { byNumber: true, group: 'Ewes', heads: '0' }, 'sheep'),
    said({ ...whole, meat: 'none' }),
    said({ ...whole, meat: '-1' }),
    said({ ...whole, meat: '28282828282' }),
    said({ meat: '28' }),
    said({ meat: '28' }, {}, 'sheep'),
  ]).toEqual([
    undefined,
    'Two things needed',
    'Which animals?',
    'Which sheep?',
    'Withdrawal period',
    'Withdrawal period',
    'Withdrawal period',
    'Milk withdrawal',
    undefined,
  ]);
});

test('a dose that wears off is due again after its weeks', () => {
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
  expect(treatmentSummary(answers, false)).toContainEqual(['Animals', '40 cattle']);
  await wholeOrNot(() => saveTreatment(answers, false));
  expect(await medicineBook()).toHaveLength(40);
});

test('a sheep group is one line for all its heads', async () => {
  const answers = { ...treated({ meat: '28' }, 'sheep'), byNumber: true, group: ' Ewes ', heads: '1,200' };
  await saveTreatment(answers, false);
  expect(await medicineBook()).toMatchObject([{ animalId: 'flock:Ewes', animalTag: '1200 ewes', headCount: 1200 }]);
});

test('figures that aren’t the official sheet’s are told from it', () => {
  const withdrawal = [{ species: 'cattle', meatDays: 35, milkHours: 84 }];
  const says = (typed: Partial<Record<Typed, string>>, isDairy = true) => {
    const { medicine, ...answers } = treated(typed);
    const filled = withSheet(medicine, medicine, { info: { species: [], withdrawal } });
    return sheetDiffers({ ...answers, medicine: filled }, isDairy);
  };
  const sheet = "The VMD's sheet says something else: Meat 35 days · milk 84 hours. Check it against the label.";
  expect([says({}), says({ milk: '4', milkIn: 'days' }), says({ milk: '72' }, false)]).toEqual([null, null, null]);
  expect([says({ meat: '28' }), says({ milk: '72' })]).toEqual([sheet, sheet]);
});
