import { isDay } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { isWholeTag } from '@/lib/base/tags';
import { dayAndYear } from '@/lib/base/when';
import { canTakeBackBirth } from '@/lib/herd/breeding/wrongBirth';
import { breedName } from '@/lib/herd/breeds';
import { ageLabel, daysOld } from '@/lib/store/herd/ages';
import { getAnimal, statusLabel, type AnimalRecord } from '@/lib/store/herd/animals';
import { breedingFor, cowBreeding, type BreedingEvent } from '@/lib/store/herd/breeding';
import type { CowStatus } from '@/lib/store/herd/cowStatus';
import { animalEvents, type AnimalEvent, type WeightGain } from '@/lib/store/herd/events';
import { kindLabel } from '@/lib/store/herd/kinds';
import { birthFiling, getFilingManagedByUs, type CtsBirth } from '@/lib/store/herd/reports';
import { LAST_MOVE } from '@/lib/store/herd/takeBack';
import { gainOf } from '@/lib/store/herd/weighings';
import { isUnwritten } from '@/lib/store/herd/whereabouts';

/** What an animal's page shows, and its words. */

/** Everything the register holds on one animal; null where there is no such animal. */
export async function readAnimal(id: string) {
  const animal = await getAnimal(id);
  if (!animal) return null;
  const breeds = animal.species === 'cattle' && animal.sex === 'female';
  const [events, gain, agentFiles, filing, status, records] = await Promise.all([
    animalEvents(id),
    gainOf(id),
    getFilingManagedByUs().catch(() => false),
    birthFiling(id).catch(() => null),
    breeds ? cowBreeding(animal).catch(() => null) : null,
    breeds ? breedingFor(id).catch(() => []) : [],
  ]);
  const passport = passportCard(animal, agentFiles, filing);
  return {
    animal,
    events: toldOnce(events),
    gain,
    passport,
    mistakes: await mistakesOf(animal, events, passport),
    breeding: { status, records },
  };
}

/** What may have been recorded here by mistake. */
export type Mistakes = {
  /**
   * Whether the facts of its birth can be put right: where that, or its arrival, was recorded here. A tag that another card
   * of its page asks for isn't among them.
   */
  facts: { tag: boolean; damTag: boolean } | null;
  /** What can be taken back: how it came, left or died, or that it was born at all. */
  takesBack: 'move' | 'birth' | null;
};

async function mistakesOf(
  animal: AnimalRecord,
  events: readonly AnimalEvent[],
  passport: PassportState | null,
): Promise<Mistakes> {
  const told = new Set(events.filter((event) => !isUnwritten(event)).map(({ type }) => type));
  const isOurs = told.has('birth') || told.has('movement_on');
  return {
    facts: isOurs ? { tag: !needsTag(animal), damTag: !passport?.missing?.dam } : null,
    takesBack: told.has(LAST_MOVE[animal.status]) ? 'move' : (await canTakeBackBirth(animal)) ? 'birth' : null,
  };
}

/** Two phones without signal may each have written down one death, move or note. */
function toldOnce(events: readonly AnimalEvent[]) {
  const told = new Set<string>();
  return events.filter(({ type, happenedAt, details }) => {
    const what = `${type} ${happenedAt} ${details}`;
    const isAgain = /^(death|movement|note)/.test(type) && told.has(what);
    told.add(what);
    return !isAgain;
  });
}

/** What is known of the animal, a line each. */
export function detailLines({ species, breed, dob, damTag, status, groupName, ...kinded }: AnimalRecord) {
  const kind = kindLabel(kinded);
  return [
    species && `Species: ${species}`,
    breed && `Breed: ${breed}`,
    kind && `Kind: ${kind}`,
    dob && `Born: ${dayAndYear(dob)}`,
    dob && `Age: ${ageLabel(dob) ?? ''}`,
    damTag && `Dam: ${damTag}`,
    `Status: ${statusLabel(status)}`,
    groupName && `Group: ${groupName}`,
  ].filter((line) => !!line);
}

export const gainLine = ({ latest, dlwg, days }: WeightGain) =>
  `${latest}kg · gaining ${dlwg.toFixed(2)}kg/day over ${days} days`;

/** What a calf's registration needs and its birth didn't say. */
export type Missing = { tag: boolean; dam: boolean; breed: boolean };

/** How a calf's passport stands: with the service host, which files for the farm, or with the farmer. */
export type PassportState = {
  /** Left out where none of it may be filled in any more, or isn't known from a birth here. */
  missing?: Missing;
  /** It was refused this morning; what was filled in since counts on the next. */
  refused?: boolean;
} & (
  | { by: 'agent'; heading: string; words: string; underWay: boolean }
  /** Whether its birth is to be registered: of cattle that came from elsewhere it's only asked whether their passport is here. */
  | { by: 'farmer'; isBirth: boolean }
);

type Calf = Pick<AnimalRecord, 'tag' | 'damTag' | 'breed'>;

const missingOf = ({ tag, damTag, breed }: Calf): Missing => ({
  tag: !isWholeTag(tag),
  dam: !isWholeTag(damTag),
  breed: !breed,
});

type Known = Pick<AnimalRecord, 'species' | 'status' | 'tag' | 'passportAppliedAt'>;

/** Whether an animal is asked for its tag: while it has none, and of cattle without a passport also where it has a part. */
export const needsTag = ({ species, status, tag, passportAppliedAt }: Known) =>
  status !== 'dead' && (!tag || (species === 'cattle' && !passportAppliedAt && !isWholeTag(tag)));

/** Whether an animal without a passport was born here, which the register waits to hear: such a birth has its day. */
const isBirthOwed = ({ arrivedOn, dob }: Pick<AnimalRecord, 'arrivedOn' | 'dob'>) => !arrivedOn && !!dob;

export function passportCard(
  animal: Known & Pick<AnimalRecord, 'arrivedOn' | 'dob'> & Calf,
  agentFiles: boolean,
  filing: CtsBirth | null,
): PassportState | null {
  const { species, status, passportAppliedAt } = animal;
  if (species !== 'cattle' || status !== 'on_farm' || passportAppliedAt) return null;
  if (!isBirthOwed(animal)) return pack().features.passports ? { by: 'farmer', isBirth: false } : null;
  const missing = missingOf(animal);
  if (!agentFiles) return { by: 'farmer', isBirth: true, missing };
  if (filing?.inBatch) {
    const words =
      'Tavrel is registering this birth with BCMS for you. The passport comes in the post, and this card goes when BCMS have it.';
    return { by: 'agent', heading: 'Birth being registered', words, underWay: true };
  }
  return {
    by: 'agent',
    heading: 'Birth to register',
    words: whatItWaitsFor(animal, filing),
    underWay: false,
    missing,
    refused: !!filing?.note && !Object.values(missing).includes(true),
  };
}

function whatItWaitsFor(calf: Calf, filing: CtsBirth | null) {
  const { tag, dam, breed } = missingOf(calf);
  const missing = [
    tag && (calf.tag ? 'its whole tag number' : 'its tag number'),
    dam && (calf.damTag ? "its mother's whole tag" : "its mother's tag"),
    breed && 'its breed',
  ].filter(Boolean);
  if (missing.length) return `Tavrel registers this birth with BCMS for you, once it has ${missing.join(' and ')}.`;
  if (filing?.note) return `Tavrel couldn't register it yet: ${filing.note}.`;
  return 'Tavrel registers this birth with BCMS for you, the morning after it was saved.';
}

/** An animal's details in one line, to paste into the cattle register's own pages. */
export function calfForBcms(animal: AnimalRecord) {
  const { tag, dob, sex, breed, damTag } = animal;
  const who = isBirthOwed(animal) ? `Calf ${tag || 'not tagged yet'}` : tag;
  return [who, dob && `born ${dob}`, sex, breed && `breed ${breed}`, damTag && `dam ${damTag}`]
    .filter(Boolean)
    .join(' · ');
}

/** Whether an animal's breeding is shown: a cow's, and a heifer's once she is a year old or has records. */
export const showsBreeding = (
  { femaleType, dob }: Pick<AnimalRecord, 'femaleType' | 'dob'>,
  records: readonly unknown[],
  today?: string,
) => femaleType === 'cow' || records.length > 0 || (isDay(dob) && daysOld(dob, today) >= 365);

type Sire = Pick<BreedingEvent, 'method' | 'sire'>;

const sireWords = ({ method, sire }: Sire) =>
  [method === 'ai' ? 'AI' : method === 'bull' ? 'the bull' : '', sire && breedName(sire)].filter(Boolean).join(', ');

const inBrackets = (words: string) => (words ? ` (${words})` : '');

/** How a cow stands, in one line. */
export function cowLine(cow: CowStatus) {
  const { state, servedOn, scannedOn, lastHeat, lastCalved, due, driedOffOn } = cow;
  const sire = sireWords(cow);
  const dry = driedOffOn ? ` · dried off ${dayAndYear(driedOffOn)}` : '';
  if (state === 'in_calf') {
    return `In calf${sire && ` to ${sire}`}${due ? ` · due ${dayAndYear(due)}` : ''}${dry}`;
  }
  if (state === 'served') {
    const about = due ? ` · due about ${dayAndYear(due)} if it held` : '';
    return `Served ${dayAndYear(servedOn ?? '')}${inBrackets(sire)}${about}${dry}`;
  }
  if (state === 'empty') return `Scanned empty ${dayAndYear(scannedOn ?? '')}`;
  if (lastHeat && lastCalved) return `Bulling ${dayAndYear(lastHeat)} · not in calf`;
  return lastCalved ? `Calved ${dayAndYear(lastCalved)} · not served since` : 'Not served yet';
}

/** What one breeding record says. */
export function rowWords(record: Pick<BreedingEvent, 'kind' | 'result' | 'weeks' | 'note'> & Sire) {
  const { kind, result, weeks, note } = record;
  switch (kind) {
    case 'served':
      return `Served${inBrackets(sireWords(record))}${note ? ` · ${note}` : ''}`;
    case 'scan':
      return result === 'empty' ? 'Scanned empty' : `Scanned in calf${weeks ? `, ${weeks} weeks` : ''}`;
    case 'heat':
      return 'Seen bulling';
    case 'dry_off':
      return 'Dried off';
    default:
      return kind;
  }
}
