import { isDay } from '@/lib/base/days';
import { readAmount, readCount } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';
import { fillFromBcmsLive } from '@/lib/herd/filing/ctws';
import { fileMovement } from '@/lib/herd/filing/filing';
import { save, type Db } from '@/lib/store/db';
import {
  animalsHere,
  recordMovements,
  setPurchasePriceMany,
  type AnimalRecord,
  type AnimalSpecies,
} from '@/lib/store/herd/animals';
import { moveFlock, type SheepGroup } from '@/lib/store/herd/flock';
import { takeOn, type ArrivingAnimal } from './movementArrivals';

/** What the farmer says about stock that moves off the farm or onto it. */
export type MovementAnswers = {
  species: AnimalSpecies;
  direction: 'off' | 'on';
  place: string;
  date: string;
  /** The cattle that leave. */
  going: readonly AnimalRecord[];
  coming: readonly ArrivingAnimal[];
  price: string;
  group: SheepGroup;
  heads: string;
  breed: string;
};

/** The cattle on the farm. */
export const cattleHere = async () => (await animalsHere()).filter(({ species }) => species === 'cattle');

export const newMovement = (today: string): MovementAnswers => ({
  species: 'cattle',
  direction: 'off',
  place: '',
  date: today,
  going: [],
  coming: [],
  price: '',
  group: 'Lambs',
  heads: '',
  breed: '',
});

export type Question = {
  key: 'species' | 'direction' | 'where' | 'sheep' | 'going' | 'coming' | 'kinds' | 'price' | 'check';
  title: string;
  hint?: string;
  ready?: boolean;
  missing?: string;
};

const NO_TAGS = 'Read, photograph or type the tags coming on.';

/** What is asked, in this order. */
export function movementQuestions(answers: MovementAnswers, farmAssured: boolean): Question[] {
  const { species, direction, place, date, going, coming, heads } = answers;
  const off = direction === 'off';
  const unsaid = coming.filter(({ kind }) => !kind).length;
  const sheep: Question[] = [
    { key: 'sheep', title: 'Which sheep?', ready: readCount(heads) > 0, missing: 'Say how many.' },
  ];
  const leaving: Question[] = [
    {
      key: 'going',
      title: 'Which cattle are going?',
      hint: 'Read tags with your wand, photograph the passports, or search.',
      ready: going.length > 0,
      missing: 'Pick the animals.',
    },
  ];
  const arriving: Question[] = [
    {
      key: 'coming',
      title: 'Which cattle?',
      hint: 'Photograph their passports, read the tags with your wand, or type them. They go on your register.',
      ready: coming.length > 0,
      missing: NO_TAGS,
    },
    {
      key: 'kinds',
      title: coming.length === 1 ? 'What is it?' : 'What are they?',
      hint: farmAssured
        ? 'Bull, steer, cow or heifer for each one — and whether it came from a farm-assured farm. Not all of them need be the same.'
        : 'Bull, steer, cow or heifer for each one. Not all of them need be the same.',
      ready: coming.length > 0 && !unsaid,
      missing: coming.length ? `Say what each one is — ${unsaid} still to do.` : NO_TAGS,
    },
    {
      key: 'price',
      title: 'What did you pay?',
      hint: 'Per head, if you know it — it helps show what each one makes you. Leave it empty if not.',
    },
  ];
  return [
    { key: 'species', title: 'Cattle or sheep?' },
    { key: 'direction', title: 'Off or on?' },
    {
      key: 'where',
      title: off ? 'Where to, and when?' : 'Where from, and when?',
      ready: !!place.trim() && isDay(date),
      missing: 'Say where, and pick the date.',
    },
    ...(species === 'sheep' ? sheep : off ? leaving : arriving),
    { key: 'check', title: 'Check and save' },
  ];
}

/** What was paid a head; 0 where that isn't known. */
export const pricePaid = (typed: string) => Math.max(0, readAmount(typed));

/** One save for all that moves. It gives the cattle among it. */
export const saveMovement = (answers: MovementAnswers) =>
  save(async (db): Promise<AnimalRecord[]> => {
    const { species, direction, date, group, heads, breed } = answers;
    const place = answers.place.trim();
    if (species === 'sheep') {
      await moveFlock({ group, count: readCount(heads), direction, place, date, breed }, db);
      return [];
    }
    const moving = direction === 'off' ? await stillHere(answers.going, db) : await takeOn(answers.coming, db);
    const ids = moving.map(({ id }) => id);
    await recordMovements(ids, { direction, place, date }, db);
    const price = pricePaid(answers.price);
    if (direction === 'on' && price) await setPurchasePriceMany(ids, price, db);
    return moving;
  });

/** Another phone may have told of what became of an animal meanwhile. */
async function stillHere(going: readonly AnimalRecord[], db: Db) {
  const leaving = new Set(going.map(({ id }) => id));
  return (await animalsHere(db)).filter(({ id }) => leaving.has(id));
}

/** Sees to the filing of what was saved, and gives what the farmer is told. */
export async function fileSaved(answers: MovementAnswers, moved: readonly AnimalRecord[]): Promise<Words> {
  const { species, direction, date, group, heads } = answers;
  const place = answers.place.trim();
  if (species === 'sheep') {
    const way = direction === 'off' ? 'off to' : 'on from';
    return ['Saved', `${readCount(heads)} ${group.toLowerCase()} moved ${way} ${place}.`];
  }
  const tags = moved.map(({ tag }) => tag);
  const filing = await fileMovement({ direction, otherHolding: place, date, species, tags }).catch(() => null);
  if (filing?.status !== 'filed') return ['Done', `Movement recorded. ${filing?.message ?? ''}`.trim()];
  if (direction === 'on') void fillFromBcmsLive(true).catch(() => {});
  return ['Done', 'Movement recorded. It goes to BCMS with the morning filing.'];
}
