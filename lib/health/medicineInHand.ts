import { Refused } from '@/lib/link/failures';
import type { LabelReading, MedicineInfo } from '@/lib/link/papers/readings';
import { productKey } from '@/lib/store/health/medicines';
import type { AnimalSpecies } from '@/lib/store/herd/animals';
import { lookupMedicine, withdrawalFor, type BottleScan } from './medicineLookUp';

/**
 * The medicine that is being written down. What was typed, photographed and looked up is each kept under what it is true
 * of, and `shown` reads it from there: a withdrawal period never stands beside another product or species than its own,
 * in whatever order the answers come.
 */
export type Medicine = {
  product: string;
  species: AnimalSpecies;
  typed: Record<string, string>;
  labels: Record<string, LabelReading>;
  sheets: Record<string, Sheet>;
};

/** What the official list says of a product for a species, or in `error` why it says nothing. */
type Sheet = {
  info?: MedicineInfo;
  error?: string;
  asking?: boolean;
  /** Nobody knows yet whether it is on the list. */
  again?: boolean;
};

type About = Pick<Medicine, 'product' | 'species'>;

const labelKey = (product: string) => `label ${productKey(product)}`;
const sheetKey = ({ product, species }: About) => `${species} ${labelKey(product)}`;
const NAMELESS = labelKey('');

/** What a typed text is true of: the period of one medicine in one species, all else whatever is in the box. */
const TYPED = { batch: 'any', reason: 'any', weeks: 'any', meat: 'one', milk: 'one', milkIn: 'one' } as const;
export type Typed = keyof typeof TYPED;

const slot = (about: About, box: Typed) => (TYPED[box] === 'one' ? `${box} ${sheetKey(about)}` : box);

export const newMedicine = (product = '', batch = ''): Medicine => ({
  product,
  species: 'cattle',
  typed: batch ? { batch } : {},
  labels: {},
  sheets: {},
});

export type MilkUnit = 'hours' | 'days';

/** What stands in the boxes: what was typed, else what is on the official sheet, else what the label says. */
export function shown(medicine: Medicine) {
  const { product, species, typed, labels, sheets } = medicine;
  const label = labels[labelKey(product)] ?? labels[NAMELESS];
  const { info, error, asking = false } = sheets[sheetKey(medicine)] ?? {};
  const official = withdrawalFor(info?.withdrawal, species);
  const printed = withdrawalFor(label?.withdrawal, species);
  const period = official ?? printed;
  const box = (name: Typed, read?: string | number | null) => typed[slot(medicine, name)] ?? String(read ?? '');
  const milkIn = box('milkIn', 'hours') as MilkUnit;
  const hours = period?.notForMilk ? null : period?.milkHours;
  return {
    info,
    official,
    printed,
    error,
    asking,
    expiry: label?.expiry,
    batch: box('batch', label?.batch?.trim().toUpperCase()),
    meat: box('meat', period?.meatDays),
    milk: box('milk', milkIn === 'days' && hours ? Math.round((100 * hours) / 24) / 100 : hours),
    milkIn,
    reason: box('reason', info?.purpose),
    weeks: box('weeks', info?.lastsWeeks || null),
  };
}

export const typeIn = (medicine: Medicine, name: Typed, text: string): Medicine => ({
  ...medicine,
  typed: { ...medicine.typed, [slot(medicine, name)]: text },
});

/** Without what was typed into these boxes, where that gives way to what was read. */
const giveWay = (typed: Medicine['typed'], gives: (text: string, slot: string) => boolean) =>
  Object.fromEntries(Object.entries(typed).filter(([name, text]) => !gives(text, name)));

/** The name is settled. A photo that showed none was of the bottle that has it. */
export function named(medicine: Medicine, product = medicine.product): Medicine {
  const { [NAMELESS]: nameless, ...labels } = medicine.labels;
  const key = labelKey(product);
  if (!nameless || key === NAMELESS) return { ...medicine, product };
  return { ...medicine, product, labels: { ...labels, [key]: { ...nameless, ...labels[key] } } };
}

/**
 * A bottle was photographed: it names the product, over a name that was typed. Figures that were typed before (`asked` is
 * the medicine as it stood then) give way to those that it brings, later ones stay.
 */
export function withBottle(now: Medicine, asked: Medicine, { label, info, error }: BottleScan): Medicine {
  if (!label && !info) return noted(now, now, { error });
  const name = label?.product?.trim() || info?.title?.trim();
  // A side without a name is of the bottle that was in hand when it was photographed.
  const about = { product: name || asked.product.trim() || now.product, species: asked.species };
  const key = labelKey(about.product);
  const isOther = !!name && !!now.product.trim() && key !== labelKey(now.product);

  const period = withdrawalFor(info?.withdrawal, about.species) ?? withdrawalFor(label?.withdrawal, about.species);
  const brought = [
    period?.meatDays != null && slot(about, 'meat'),
    (period?.notForMilk || period?.milkHours != null) && [slot(about, 'milk'), slot(about, 'milkIn')],
  ].flat();
  // Else one bottle's batch would stand beside another's name.
  const isOthers = (box: string) => box === 'batch' && isOther && !!label?.batch;
  const typed = giveWay(
    now.typed,
    (text, box) => !text.trim() || isOthers(box) || (brought.includes(box) && text === asked.typed[box]),
  );

  const read = named({ ...now, typed }, name || now.product);
  const labels = { ...read.labels, [key]: { ...read.labels[key], ...given(asked.species, label) } };
  const missing = label?.product
    ? { error: `Read "${name}" but couldn't find it in the VMD's list. Put the withdrawal in off the label.` }
    : { error, again: true };
  return withSheet({ ...read, labels }, about, info ? { info } : missing);
}

/**
 * What a photo did read: the next one may be of the bottle's other side. Its only period, whatever it says that is for, also
 * holds for the species that it was read for, and for no other.
 */
function given(species: AnimalSpecies, { withdrawal, ...label }: LabelReading = {}): LabelReading {
  const entries = withdrawal?.length === 1 ? [...withdrawal, { ...withdrawal[0], species }] : withdrawal;
  const all = Object.entries({ ...label, withdrawal: entries });
  return Object.fromEntries(all.filter(([, read]) => read != null && read !== ''));
}

/** An answer of the official list is about the product and species that it was asked for, whatever is in the box by now. */
export function withSheet(now: Medicine, about: About, sheet: Sheet): Medicine {
  const key = sheetKey(about);
  if (!sheet.info && now.sheets[key]?.info) return now; // a photo has brought it meanwhile
  const boxes = (['meat', 'milk', 'reason', 'weeks'] as const).map((name) => slot(about, name));
  return {
    ...now,
    sheets: { ...now.sheets, [key]: sheet },
    typed: sheet.info ? giveWay(now.typed, (text, name) => !text.trim() && boxes.includes(name)) : now.typed,
  };
}

/** What was known of it before stays. */
function noted(now: Medicine, about: About, news: Sheet): Medicine {
  const key = sheetKey(about);
  return { ...now, sheets: { ...now.sheets, [key]: { again: true, ...now.sheets[key], ...news } } };
}

/** The list is being asked. */
export const asking = (now: Medicine, about: About) => noted(now, about, { asking: true });

/** Whether the official list is still to be asked. */
export function isUnasked(medicine: Medicine) {
  const { info, asking, again } = medicine.sheets[sheetKey(medicine)] ?? { again: true };
  return medicine.product.trim().length >= 3 && !info && !asking && !!again;
}

/** Asks the official list. */
export async function askSheet({ product, species }: About): Promise<Sheet> {
  const name = product.trim();
  try {
    const info = await lookupMedicine(name, species);
    return info ? { info } : { error: notFound(name) };
  } catch (error) {
    if (error instanceof Refused) return { error: notFound(name), again: true };
    return { error: 'No signal — put the withdrawal in off the label.', again: true };
  }
}

const notFound = (name: string) => `Couldn't find "${name}" in the VMD's list. Put the withdrawal in off the label.`;
