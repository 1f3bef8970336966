/*
 * Builds a medicine by folding small steps over a fresh one, then checks what `shown` reads out of
 * it. The steps are pure functions, so each row of the table is a timeline whose order matters. An
 * official answer carries the product and species it was asked for, and a photo carries the
 * medicine as it stood when it was taken, which lets a row play a late arrival without any
 * waiting. The remaining tests cover milk units and when the list is still to be asked.
 */
import { expect, test } from 'vitest';
import type { LabelReading, MedicineInfo } from '@/lib/link/papers/readings';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { isUnasked, named, newMedicine, shown, typeIn, withBottle, withSheet, type Medicine } from './medicineInHand';

type Step = (medicine: Medicine) => Medicine;
/**
 * Runs the steps from left to right. An empty list gives the medicine back as it was, which
 * `photo` relies on when nothing happened meanwhile.
 */
const then = (steps: readonly Step[]) => (medicine: Medicine) => steps.reduce((now, step) => step(now), medicine);

/**
 * Sets the name without calling `named`, so a label that was filed without a name stays open to
 * the next product until a `named` step ties it down.
 */
const box = (product: string) => (now: Medicine) => ({ ...now, product });
const to = (species: AnimalSpecies) => (now: Medicine) => ({ ...now, species });
/**
 * `typeIn` files the figure under the product and species of that moment, so this step has to come
 * after the `box` and `to` that it belongs to.
 */
const meat = (days: string) => (now: Medicine) => typeIn(now, 'meat', days);
const batch = (text: string) => (now: Medicine) => typeIn(now, 'batch', text);

/**
 * `more` is spread last: a `withdrawal` in it replaces the whole default list, and `meatDays` then
 * has no effect.
 */
const sheetFor = (species: AnimalSpecies, meatDays: number, more: Partial<MedicineInfo> = {}): MedicineInfo => ({
  species: [],
  withdrawal: [{ species, meatDays }],
  ...more,
});
/** The official list's answer about a product, whatever is in the box by then. */
const answer =
  (product: string, species: AnimalSpecies, meatDays: number, more?: Partial<MedicineInfo>) => (now: Medicine) =>
    withSheet(now, { product, species }, { info: sheetFor(species, meatDays, more) });
/** A photo, and what the farmer did until it was read. */
const photo =
  (label: LabelReading, info?: MedicineInfo, ...meanwhile: Step[]) =>
  (asked: Medicine) =>
    withBottle(then(meanwhile)(asked), asked, { label, info });
const label = (product: string, meatDays?: number, read: LabelReading = {}): LabelReading => ({
  product,
  withdrawal: meatDays == null ? null : [{ species: 'cattle', meatDays }],
  ...read,
});

// Only the keys in the last column are compared. In the rows on a label's only figure, `given`
// adds a copy of the 28-day entry under the species asked for. Asked for cattle, both entries are
// about cattle, so sheep find none, and with two entries the rule that a lone one serves any
// species no longer applies. Asked for sheep, the list has one entry for each, and both read 28.
test.each<[string, Step[], Partial<ReturnType<typeof shown>> & { product?: string }]>([
  ['the sheet fills the figure in', [box('One'), answer('One', 'cattle', 35)], { meat: '35' }],
  [
    'another product has no figure',
    [box('One'), answer('One', 'cattle', 35), box('Two')],
    { meat: '', info: undefined },
  ],
  ['not a typed one either', [box('One'), meat('28'), box('Two')], { meat: '' }],
  ['another species has none', [box('One'), answer('One', 'cattle', 35), to('sheep')], { meat: '', info: undefined }],
  ['not a typed one either', [box('One'), meat('28'), to('sheep')], { meat: '' }],
  [
    'each species has its own',
    [box('One'), answer('One', 'cattle', 35), to('sheep'), answer('One', 'sheep', 14)],
    { meat: '14' },
  ],
  ['an answer for the last product changes nothing', [box('Two'), answer('One', 'cattle', 35)], { meat: '' }],
  ['nor for the last species', [box('One'), to('sheep'), answer('One', 'cattle', 35)], { meat: '' }],
  ['answers in the other order', [box('Two'), answer('Two', 'cattle', 7), answer('One', 'cattle', 35)], { meat: '7' }],
  ['a typed figure stays when the answer comes', [box('One'), meat('42'), answer('One', 'cattle', 35)], { meat: '42' }],
  [
    'one that was rubbed out is filled in',
    [box('One'), meat('4'), meat(''), answer('One', 'cattle', 35)],
    { meat: '35' },
  ],
  ['the same name in other letters', [box('One  a'), answer('One  a', 'cattle', 35), box(' ONE A')], { meat: '35' }],

  [
    'a photo names the product over a typed name, whose figure goes',
    [box('One'), meat('28'), photo(label('Two'))],
    { product: 'Two', meat: '' },
  ],
  [
    'also when it comes late, and the figure was typed since',
    [box('One'), photo(label('Two'), undefined, meat('28'))],
    { product: 'Two', meat: '' },
  ],
  ['the label’s figure serves without a sheet', [photo(label('One', 28))], { meat: '28' }],
  ['and else the sheet’s', [photo(label('One', 28), sheetFor('cattle', 35))], { meat: '35' }],
  [
    'a photo of the same product comes before a figure typed earlier',
    [box('One'), meat('10'), photo(label('One', 28))],
    { meat: '28' },
  ],
  ['not before one typed since', [box('One'), photo(label('One', 28), undefined, meat('10'))], { meat: '10' }],
  ['and a photo without a figure leaves it', [box('One'), meat('10'), photo(label('One'))], { meat: '10' }],
  [
    'a photo’s sheet for the last species isn’t this one’s',
    [photo(label('One'), sheetFor('cattle', 35), to('sheep'))],
    { product: 'One', meat: '', info: undefined },
  ],
  ['nor is what its label says for it', [photo(label('One', 28)), to('sheep')], { meat: '' }],
  [
    'but its only figure serves the species that it was read for',
    [to('sheep'), photo(label('One', 28)), to('cattle'), to('sheep')],
    { meat: '28' },
  ],

  ['a read batch goes with its product', [photo(label('One', 28, { batch: 'b1' })), box('Two')], { batch: '' }],
  [
    'a typed one stays',
    [batch('B7'), box('One'), photo(label('ONE', 28, { batch: 'b1' })), box('Two')],
    { batch: 'B7' },
  ],
  [
    'but isn’t another bottle’s',
    [photo(label('Two', 28, { batch: 'b1' }), undefined, box('One'), batch('B7'))],
    { batch: 'B1' },
  ],
  [
    'the bottle’s two sides, photographed one by one',
    [photo({ batch: 'b1', expiry: '2028-01' }), photo(label('One', 28))],
    { batch: 'B1', expiry: '2028-01', meat: '28' },
  ],
  [
    'a photo that shows no name is of the bottle that is named next, and of no other',
    [photo({ batch: 'b1' }), box('One'), named, box('Two')],
    { batch: '' },
  ],
  [
    'nor of another that was named while it was read',
    [box('One'), photo({ batch: 'b1', withdrawal: [{ meatDays: 28 }] }, undefined, box('Two'))],
    { product: 'Two', batch: '', meat: '' },
  ],
  [
    'why and how long go with the product too',
    [box('One'), answer('One', 'cattle', 35, { purpose: 'Fluke', lastsWeeks: 8 }), box('Two')],
    { reason: '', weeks: '' },
  ],
])('%s', (_, steps, expected) => {
  const medicine = then(steps)(newMedicine());
  // `shown` doesn't return the product, so it is added for the rows where a photo renames it.
  expect({ product: medicine.product, ...shown(medicine) }).toMatchObject(expected);
});

test('milk withdrawals are filled in by the hour, and the same in days', () => {
  const fill = answer('One', 'cattle', 35, { withdrawal: [{ species: 'cattle', milkHours: 100 }] });
  const medicine = then([box('One'), fill])(newMedicine());
  expect(shown(medicine)).toMatchObject({ milk: '100', milkIn: 'hours' });
  // No milk figure was typed, only the unit, so the sheet's hours are converted: 100 / 24 is
  // 4.1667, rounded to 4.17.
  expect(shown(typeIn(medicine, 'milkIn', 'days'))).toMatchObject({ milk: '4.17' });
  // An entry without a species still serves, being the only one. Its 0 hours would show as "0" if
  // `notForMilk` didn't empty the box.
  const notForMilk = answer('Two', 'cattle', 35, { withdrawal: [{ milkHours: 0, notForMilk: true }] });
  expect(shown(then([box('Two'), notForMilk])(medicine))).toMatchObject({ meat: '', milk: '' });
});

test('the list is asked once for each name and species, and again where nobody knows yet', () => {
  const one = box('One')(newMedicine());
  // "On " is two letters once trimmed, and three are needed. The photo named the product but
  // brought no official data, which leaves an error without `again` and so closes the question.
  expect([isUnasked(box('On ')(one)), isUnasked(one), isUnasked(photo(label('One'))(one))]).toEqual([
    false,
    true,
    false,
  ]);
  // An error alone closes the question for this name and species. Sheep have a key of their own
  // and are still unasked, while `again` keeps the same key open.
  const unknown = withSheet(one, one, { error: 'not there' });
  const unheard = withSheet(one, one, { error: 'no signal', again: true });
  expect([isUnasked(unknown), isUnasked(to('sheep')(unknown)), isUnasked(unheard)]).toEqual([false, true, true]);
});
