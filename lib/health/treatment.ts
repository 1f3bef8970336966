import { addDays, isDay } from '@/lib/base/days';
import { readAmount, readCount } from '@/lib/base/readNumber';
import { pack } from '@/lib/base/regions';
import { untilDay } from '@/lib/base/untilDay';
import type { Words } from '@/lib/device/dialogs';
import { fullName } from '@/lib/herd/tags/untagged';
import { dosesAgain, type DosesAgain } from '@/lib/store/health/redoses';
import { groupDosed, isFlockDose, MOST_DAYS, recordTreatment } from '@/lib/store/health/treatments';
import { animalsHere, type AnimalRecord, type AnimalSpecies } from '@/lib/store/herd/animals';
import { headsIn, listFlock } from '@/lib/store/herd/flock';
import { newMedicine, shown, typeIn, type Medicine } from './medicineInHand';
import { eachPeriod, withdrawalText } from './medicineLookUp';
import { hoursIn, meatDays, milkDays } from './periods';

/** What the farmer says about a medicine that was given. */
export type TreatmentAnswers = {
  medicine: Medicine;
  /** The animals that had it, each of which gets its own line. */
  animals: readonly AnimalRecord[];
  /** Sheep are written down as so many of a group. */
  byNumber: boolean;
  group: string;
  heads: string;
  dose: string;
  giver: string;
  date: string;
};

export const newTreatment = (today: string, product?: string, batch?: string, meat?: string): TreatmentAnswers => ({
  medicine: meat ? typeIn(newMedicine(product, batch), 'meat', meat) : newMedicine(product, batch),
  animals: [],
  byNumber: false,
  group: '',
  heads: '',
  dose: '',
  giver: '',
  date: today,
});

/** The answers for a dose that is due again: it's for those that had the last one, as far as they are here. */
export async function doseAgain(due: DosesAgain): Promise<Partial<TreatmentAnswers>> {
  const [doses, here, flock] = await Promise.all([dosesAgain(due), animalsHere(), listFlock()]);
  const species: AnimalSpecies = due.stock === 'cattle' ? 'cattle' : 'sheep';
  const had = new Set(doses.map(({ animalId }) => animalId));
  const animals = here.filter(({ id }) => had.has(id));
  const counted = doses.find(isFlockDose);
  const group = counted ? groupDosed(counted) : '';
  const dosed = doses.reduce((sum, { headCount }) => sum + (headCount ?? 0), 0);
  const heads = flock.length ? Math.min(dosed, headsIn(flock, group)) : dosed;
  return {
    medicine: { ...newMedicine(due.product), species },
    animals,
    byNumber: species === 'sheep' && !animals.length,
    group,
    heads: String(heads || ''),
  };
}

/** Whether it was given to so many sheep of a group. */
export const isGroup = ({ medicine, byNumber }: TreatmentAnswers) => medicine.species === 'sheep' && byNumber;

/** Whether several animals had it, each its own dose. */
export const areSeveral = (answers: TreatmentAnswers) => !isGroup(answers) && answers.animals.length > 1;

/** Whether the milk of the treated animals is sold. */
export const milkMatters = ({ medicine }: TreatmentAnswers, isDairy: boolean) =>
  isDairy && medicine.species === 'cattle';

/** The day on which the dose has worn off; null where it needn't be given again. */
export function redoseOn({ medicine, date }: TreatmentAnswers) {
  const days = 7 * readAmount(shown(medicine).weeks);
  return days > 0 && days <= MOST_DAYS && isDay(date) ? addDays(date, Math.round(days)) : null;
}

export type Question = {
  key: 'species' | 'which' | 'product' | 'withdrawal' | 'again' | 'who' | 'check';
  title: string;
  hint?: string;
  ready?: boolean;
  missing?: string;
};

/** Whether it is said who had it. */
const isWhoSaid = (answers: TreatmentAnswers) =>
  isGroup(answers) ? !!answers.group.trim() && readCount(answers.heads) > 0 : answers.animals.length > 0;

/** What is asked, in this order. */
export function treatmentQuestions(answers: TreatmentAnswers, isDairy: boolean): Question[] {
  const { medicine, date } = answers;
  const { info, official, batch, meat, milk, milkIn } = shown(medicine);
  const milks = milkMatters(answers, isDairy);
  const byNumber = isGroup(answers);
  const areRead = meatDays(meat) !== null && (!milks || milkDays(milk, milkIn) !== null);
  const several = eachPeriod(info?.withdrawal, medicine.species, milks).length > 0;
  return [
    { key: 'species', title: 'Cattle or sheep?' },
    {
      key: 'which',
      title: medicine.species === 'sheep' ? 'Which sheep?' : 'Which animals?',
      hint: byNumber
        ? 'Pick the group and say how many.'
        : `Read tags with your wand, ${pack().features.passports ? 'photograph the passports, ' : ''}or pick them.`,
      ready: isWhoSaid(answers),
      missing: byNumber ? 'Say which group and how many.' : 'Pick the animals it went into.',
    },
    {
      key: 'product',
      title: 'What did they have?',
      hint: 'Photograph the bottle and Tavrel fills this in, withdrawal too. Or type it.',
      ready: !!medicine.product.trim() && !!batch.trim(),
      missing: 'Name the product and give the batch number.',
    },
    {
      key: 'withdrawal',
      title: 'Withdrawal',
      hint: official
        ? `Filled in ${several ? 'with the longest period on' : 'from'} the VMD's sheet for ${info?.title ?? medicine.product.trim()}. Check it against the label.`
        : "It's on the label. 0 if there isn't one.",
      ready: areRead,
      missing:
        meat.trim() && (!milks || milk.trim())
          ? 'Put in one number and nothing else, like 28.'
          : milks
            ? 'Put in the meat and the milk withdrawal — 0 if none.'
            : 'Put in the withdrawal days — 0 if none.',
    },
    {
      key: 'again',
      title: 'Does it need doing again?',
      hint: 'A wormer or fluke dose that wears off — say after how long and Tavrel reminds you. Leave it empty if not.',
    },
    {
      key: 'who',
      title: 'Who, why and when',
      hint: `${pack().livestock.assurance.name} ask for who gave it and why.`,
      ...untilDay(date),
    },
    { key: 'check', title: 'Check and save' },
  ];
}

/** What forbids it for animals whose milk is sold, if anything does: the label counts without signal, too. */
export function forbidsMilk(answers: TreatmentAnswers, isDairy: boolean) {
  const { official, printed } = shown(answers.medicine);
  if (!milkMatters(answers, isDairy)) return null;
  return official?.notForMilk ? "The VMD's sheet" : printed?.notForMilk ? 'The label' : null;
}

/** What the official sheet says, where other figures were put in; it may have come only after that. */
export function sheetDiffers(answers: TreatmentAnswers, isDairy: boolean) {
  const { official, meat, milk, milkIn } = shown(answers.medicine);
  const milks = milkMatters(answers, isDairy);
  const days = official?.meatDays;
  const hours = milks && !official?.notForMilk ? official?.milkHours : null;
  const isOtherMeat = !!meat.trim() && days != null && meatDays(meat) !== Math.ceil(days);
  // 84 hours may be put in as 4 days, too.
  const isMilk = (typed: number) => typed === hours || typed === 24 * Math.ceil(hours! / 24);
  const isOtherMilk = !!milk.trim() && hours != null && !isMilk(Math.round(hoursIn(milk, milkIn) ?? -1));
  return isOtherMeat || isOtherMilk
    ? `The VMD's sheet says something else: ${withdrawalText(official, milks)}. Check it against the label.`
    : null;
}

/** What keeps a treatment from being saved; null when nothing does. */
export function whatTreatmentLacks(answers: TreatmentAnswers, isDairy: boolean): Words | null {
  const { medicine } = answers;
  const { batch, meat, milk, milkIn } = shown(medicine);
  if (!medicine.product.trim() || !batch.trim())
    return ['Two things needed', 'Name the product and give the batch number off the bottle.'];
  if (!isWhoSaid(answers))
    return isGroup(answers)
      ? ['Which sheep?', 'Say which group — ewes, lambs — and how many.']
      : ['Which animals?', 'Pick the animals it went into.'];
  if (meatDays(meat) === null)
    return ['Withdrawal period', 'Put the withdrawal in days — it’s on the label. Use 0 if there isn’t one.'];
  if (milkMatters(answers, isDairy) && milkDays(milk, milkIn) === null)
    return [
      'Milk withdrawal',
      'Put the milk withdrawal off the label — 0 if there isn’t one, or if none of these are milking.',
    ];
  return null;
}

/** What will be saved, an answer a row. */
export function treatmentSummary(answers: TreatmentAnswers, isDairy: boolean) {
  const { medicine, animals, group, heads, dose, giver, date } = answers;
  const { batch, meat, milk, milkIn, reason } = shown(medicine);
  const who = isGroup(answers)
    ? `${heads.trim() || '?'} ${group.trim() || 'sheep'}`
    : animals.length > 3
      ? `${animals.length} ${medicine.species}`
      : animals.map(fullName).join(', ');
  const withMilk = milkMatters(answers, isDairy) ? ` · ${milk.trim() || 0} ${milkIn} milk` : '';
  return [
    [medicine.species === 'sheep' ? 'Sheep' : 'Animals', who],
    ['Product', medicine.product.trim()],
    ['Batch', batch.trim().toUpperCase()],
    [areSeveral(answers) ? 'Quantity, each' : 'Quantity', dose.trim()],
    ['Withdrawal', `${meat.trim() || 0} days meat${withMilk}`],
    ['Given by', giver.trim()],
    ['Why', reason.trim()],
    ['Date', date],
    ['Do again', redoseOn(answers)],
  ] as const;
}

/** One save, however many animals had it. */
export function saveTreatment(answers: TreatmentAnswers, isDairy: boolean) {
  const { medicine, animals, group, heads, dose, giver, date } = answers;
  const { batch, meat, milk, milkIn, reason } = shown(medicine);
  const inGroup = isGroup(answers);
  return recordTreatment({
    animals: inGroup ? [] : animals,
    flockDose: inGroup ? { group: group.trim(), count: readCount(heads) } : null,
    species: medicine.species,
    product: medicine.product.trim(),
    batch: batch.trim().toUpperCase(),
    dose: dose.trim() || null,
    treatedAt: date,
    withdrawalDays: meatDays(meat)!,
    withdrawalMilkDays: milkMatters(answers, isDairy) ? milkDays(milk, milkIn) : null,
    administeredBy: giver.trim() || null,
    reason: reason.trim() || null,
    redoseOn: redoseOn(answers),
  });
}
