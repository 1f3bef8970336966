import { isDay } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { readAmount, readCount } from '@/lib/base/readNumber';
import { pack } from '@/lib/base/regions';
import type { Words } from '@/lib/device/dialogs';
import { fillFromBcmsLive } from '@/lib/herd/filing/ctws';
import { fileMovement } from '@/lib/herd/filing/filing';
import { notWhole } from '@/lib/herd/tags/picking';
import { tagsTyped } from '@/lib/herd/tags/wand';
import { save } from '@/lib/store/db';
import { recordMovements, type AnimalRecord, type AnimalSpecies } from '@/lib/store/herd/animals';
import type { SheepGroup } from '@/lib/store/herd/flock';
import { mayLeave, mayStillLeave } from '@/lib/store/herd/mayLeave';
import { keepOrigin, takeOn, withRead, type ArrivingAnimal } from './movementArrivals';
import { asksForTags, saveSheep, sheepGoing, sheepSaved, type SheepHere } from './sheepMovement';

/** What the farmer says about stock that moves off the farm or onto it. */
export type MovementAnswers = {
  species: AnimalSpecies;
  direction: 'off' | 'on';
  place: string;
  date: string;
  /** The cattle that leave. */
  going: readonly AnimalRecord[];
  coming: readonly ArrivingAnimal[];
  /** What stands in the box for their tags, and isn't among them yet. */
  inBox: string;
  price: string;
  group: SheepGroup;
  heads: string;
  /** The sheep with tags among those that leave. */
  tagged: readonly AnimalRecord[];
  breed: string;
};

/** The cattle that can go: those on the farm, and those that only a list took off. */
export const cattleToGo = async () => (await mayLeave()).filter(({ species }) => species === 'cattle');

export const newMovement = (today: string): MovementAnswers => ({
  species: 'cattle',
  direction: 'off',
  place: '',
  date: today,
  going: [],
  coming: [],
  inBox: '',
  price: '',
  group: 'Lambs',
  heads: '',
  tagged: [],
  breed: '',
});

export type Question = {
  key: 'species' | 'direction' | 'where' | 'sheep' | 'tagged' | 'going' | 'coming' | 'kinds' | 'price' | 'check';
  title: string;
  hint?: string;
  ready?: boolean;
  missing?: string;
};

const NO_TAGS = 'Read, photograph or type the tags coming on.';

const NO_SHEEP: SheepHere = { tagged: [], flock: [] };

/** What is asked, in this order. */
export function movementQuestions(answers: MovementAnswers, farmAssured: boolean, here = NO_SHEEP): Question[] {
  const { species, direction, place, date, going, coming, inBox, heads, group, tagged } = answers;
  const off = direction === 'off';
  const { passports } = pack().features;
  const unsaid = coming.filter(({ kind }) => !kind).length;
  const sheep: Question[] = [
    { key: 'sheep', title: 'Which sheep?', ready: readCount(heads) > 0, missing: 'Say how many.' },
  ];
  if (off && asksForTags(answers, here)) {
    const { said, counted } = sheepGoing(answers, here);
    sheep.push({
      key: 'tagged',
      title: 'Which tagged ones went?',
      hint: `${said} go, and your register counts ${counted || 'no'} ${group.toLowerCase()} by head. Pick those with tags.`,
      ready: tagged.length <= said,
      missing: `You picked ${tagged.length}, and only ${said} go.`,
    });
  }
  const anyoneGoes = { ready: going.length > 0, missing: 'Pick the animals.' };
  const leaving: Question[] = [
    {
      key: 'going',
      title: 'Which cattle are going?',
      hint: `Read tags with your wand, ${passports ? 'photograph the passports, ' : ''}or search.`,
      ...anyoneGoes,
    },
  ];
  const arriving: Question[] = [
    {
      key: 'coming',
      title: 'Which cattle?',
      hint: `${passports ? 'Photograph their passports, read the tags with your wand,' : 'Read the tags with your wand'} or type them. They go on your register.`,
      ready: inBox.trim() ? tagsTyped(inBox).length > 0 : coming.length > 0,
      missing: inBox.trim() ? `${notWhole(inBox)} Finish it, or clear the box.` : NO_TAGS,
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
    { key: 'check', title: 'Check and save', ...(species === 'cattle' && off && anyoneGoes) },
  ];
}

/** A whole tag that still stands in the box comes too. */
export const takeFromBox = ({ coming, inBox }: MovementAnswers) => ({
  coming: withRead(coming, tagsTyped(inBox)),
  inBox: '',
});

/** What was paid a head; 0 where that isn't known. */
export const pricePaid = (typed: string) => Math.max(0, readAmount(typed));

/** What was saved: the animals that moved, and of how many sheep the register now knows that they did. */
export type Moved = { animals: readonly AnimalRecord[]; sheep: number };

/** One save for all that moves. */
export const saveMovement = (answers: MovementAnswers) =>
  save(async (db): Promise<Moved> => {
    const { species, direction, date } = answers;
    const place = answers.place.trim();
    if (species === 'sheep') return saveSheep({ ...answers, place }, db);
    const moving = direction === 'off' ? await mayStillLeave(answers.going, db) : await takeOn(answers.coming, db);
    const ids = moving.map(({ id }) => id);
    await recordMovements(ids, { direction, place, date }, db);
    if (direction === 'on') await keepOrigin(answers.coming, date, pricePaid(answers.price), db);
    return { animals: moving, sheep: 0 };
  });

/** Sees to the filing of what was saved, and gives what the farmer is told. */
export async function fileSaved(answers: MovementAnswers, moved: Moved): Promise<Words> {
  const { species, direction, date } = answers;
  const place = answers.place.trim();
  const tags = moved.animals.flatMap(({ tag }) => tag || []);
  const file = () => fileMovement({ direction, otherHolding: place, date, species, tags }).catch(() => null);
  if (species === 'sheep') {
    const said = sheepSaved({ ...answers, place }, moved);
    const filing = tags.length ? await file() : null; // those that are counted by head are filed by nobody
    return [
      'Saved',
      filing ? `${said} ${fmtCount(tags.length, 'sheep with a tag', 'sheep with tags')}: ${filing.message}` : said,
    ];
  }
  const filing = await file();
  if (filing?.status !== 'filed') return ['Done', `Movement recorded. ${filing?.message ?? ''}`.trim()];
  if (direction === 'on') void fillFromBcmsLive(true).catch(() => {});
  return ['Done', 'Movement recorded. It goes to BCMS with the morning filing.'];
}
