import { tagKey } from '@/lib/base/compareTags';
import { addDays, isDay, todayIso } from '@/lib/base/days';
import { inGroups } from '@/lib/base/groupBy';
import { spacedTag } from '@/lib/base/tags';
import { dayAndYear } from '@/lib/base/when';
import { Told } from '@/lib/device/dialogs';
import { breedName } from '@/lib/herd/breeds';
import type { PassportDetails } from '@/lib/link/papers/readings';
import type { Db } from '@/lib/store/db';
import { setCameAssuredMany } from '@/lib/store/health/assurance';
import {
  cameOn,
  goneLately,
  hereBefore,
  listAnimals,
  setFemaleTypeMany,
  setMaleTypeMany,
  setPurchasePriceMany,
  type AnimalSex,
  type CattleKind,
  type DoubtfulAnimal,
} from '@/lib/store/herd/animals';
import { fillBlanksFromBcms, importAnimals, type IncomingAnimal } from '@/lib/store/herd/herdImport';
import { KINDS } from '@/lib/store/herd/kinds';
import { goneByList } from '@/lib/store/herd/mayLeave';

/** One of the cattle coming onto the farm: what its passport says, and what the farmer says of it. */
export type ArrivingAnimal = {
  /** As tags are compared. */
  tag: string;
  breed?: string;
  sex?: AnimalSex;
  dob?: string;
  damTag?: string;
  kind?: CattleKind;
  cameAssured?: boolean;
  /** It had moved off lately, or was down as being here, and did come on. */
  cameBack?: boolean;
};

/** What arrivals are compared with. The wand easily reads a cow of the farm that stands beside them. */
export async function readDoubtful() {
  const doubtful: DoubtfulAnimal[] = [
    ...(await goneLately()),
    ...(await goneByList()),
    ...(await hereBefore(addDays(todayIso(), -7))),
  ];
  return [...new Map(doubtful.map((animal) => [animal.id, animal])).values()];
}

/**
 * The arrivals that the register has as dead, as moved off so lately that this isn't reported or by a list alone, or as long
 * here: each may be a mistake.
 */
export const inDoubt = (coming: readonly ArrivingAnimal[], doubtful: readonly DoubtfulAnimal[] = []) =>
  coming.flatMap(({ tag, cameBack }) =>
    havingTag(tag, doubtful).filter(({ status }) => status === 'dead' || !cameBack),
  );

/** Asked at every key that is typed. */
const havingTag = inGroups(({ tag }: DoubtfulAnimal) => tagKey(tag));

/** Those of the arrivals that the register doesn't have as dead. */
export function livingOnes(coming: readonly ArrivingAnimal[], doubtful?: readonly DoubtfulAnimal[]) {
  const dead = new Set(inDoubt(coming, doubtful).flatMap(({ tag, status }) => (status === 'dead' ? tagKey(tag) : [])));
  return coming.filter(({ tag }) => !dead.has(tag));
}

/** The arrivals with those that were read just now. A tag that is read twice is one animal. */
export function withRead(
  coming: readonly ArrivingAnimal[],
  tags: readonly string[],
  details: readonly PassportDetails[] = [],
): ArrivingAnimal[] {
  const known = new Map(coming.map((arrival) => [arrival.tag, arrival]));
  for (const tag of tags.map(tagKey)) if (tag && !known.has(tag)) known.set(tag, { tag });
  for (const passport of details) {
    const arrival = known.get(tagKey(passport.tag));
    if (arrival) known.set(arrival.tag, withPassport(arrival, passport));
  }
  return [...known.values()];
}

function withPassport(arrival: ArrivingAnimal, { breed, sex, dob, damTag }: PassportDetails): ArrivingAnimal {
  const read: ArrivingAnimal = {
    ...arrival,
    ...(breed && { breed }),
    ...((sex === 'male' || sex === 'female') && { sex }),
    ...(isDay(dob) && { dob }),
    ...(damTag && { damTag }),
  };
  return { ...read, kind: canBe(read, arrival.kind) ? arrival.kind : undefined };
}

/** What an arrival may be, as far as its passport tells. */
export const kindsOf = ({ sex }: ArrivingAnimal) => KINDS.filter((kind) => !sex || kind.sex === sex);

const canBe = (arrival: ArrivingAnimal, kind?: CattleKind) => kindsOf(arrival).some(({ key }) => key === kind);

/** Makes all of them that kind, but for those that can't be. */
export const allOfKind = (coming: readonly ArrivingAnimal[], kind: CattleKind) =>
  coming.map((arrival) => (canBe(arrival, kind) ? { ...arrival, kind } : arrival));

/** What a passport says of an arrival; nothing where only its sex is known. */
export const passportLine = ({ breed, sex, dob }: ArrivingAnimal) =>
  breed || dob
    ? [breed && breedName(breed), sex, dob && `born ${dayAndYear(dob)}`].filter((known) => !!known).join(' · ')
    : '';

/**
 * Puts arrivals on the register. What was said of them is kept also for those that it held already. Where one is dead, as
 * another phone may have told meanwhile, none comes on.
 */
export async function takeOn(coming: readonly ArrivingAnimal[], db: Db) {
  const incoming = coming.map(asIncoming);
  await importAnimals(incoming, db);
  await fillBlanksFromBcms(incoming, db);
  const said = new Map(coming.map((arrival) => [arrival.tag, arrival]));
  const arrived = (await listAnimals('', db)).flatMap((animal) => {
    const arrival = animal.status !== 'dead' && said.get(tagKey(animal.tag));
    return arrival ? [{ animal, arrival }] : [];
  });
  const living = new Set(arrived.map(({ arrival }) => arrival.tag));
  const dead = coming.flatMap(({ tag }) => (living.has(tag) ? [] : spacedTag(tag)));
  if (dead.length) throw new Told('Nothing saved', `Your register has ${dead.join(', ')} as dead. ${GO_BACK}`);
  const ids = (those: typeof arrived) => those.map(({ animal }) => animal.id);
  const ofKind = (kind: CattleKind, sex: AnimalSex) =>
    ids(arrived.filter(({ animal, arrival }) => arrival.kind === kind && animal.sex === sex));
  for (const kind of ['bull', 'steer'] as const) await setMaleTypeMany(ofKind(kind, 'male'), kind, db);
  for (const kind of ['cow', 'heifer'] as const) await setFemaleTypeMany(ofKind(kind, 'female'), kind, db);
  return arrived.map(({ animal }) => animal);
}

/**
 * Keeps what was said of where they came from and what was paid for them. One that is home unsold was never away, and didn't
 * come that day: what is known of it stays.
 */
export async function keepOrigin(coming: readonly ArrivingAnimal[], date: string, price: number, db: Db) {
  const assured = new Map(coming.map(({ tag, cameAssured }) => [tag, cameAssured]));
  const came = (await cameOn(date, db)).filter(({ tag }) => assured.has(tagKey(tag)));
  const ids = (those: typeof came) => those.map(({ id }) => id);
  for (const answer of [true, false])
    await setCameAssuredMany(ids(came.filter(({ tag }) => assured.get(tagKey(tag)) === answer)), answer, db);
  if (price) await setPurchasePriceMany(ids(came), price, db);
}

const GO_BACK = 'Go back to “Which cattle?” to leave it out, or to put that right.';

const asIncoming = ({ tag, breed, sex, dob, damTag, kind }: ArrivingAnimal): IncomingAnimal => ({
  tag,
  species: 'cattle',
  sex: sex ?? KINDS.find(({ key }) => key === kind)?.sex,
  dob,
  breed,
  damTag,
});
