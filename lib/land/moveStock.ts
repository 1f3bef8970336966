import { todayHere } from '@/lib/base/days';
import { readAmount } from '@/lib/base/readNumber';
import { dayAndYear } from '@/lib/base/when';
import { Told, type Words } from '@/lib/device/dialogs';
import { save, type Db } from '@/lib/store/db';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import { badgeContext, badgeFor, keepOutLine, nextFieldFor } from '@/lib/store/land/fieldBadges';
import { getField, isBuilding, listBuildings, listFields } from '@/lib/store/land/fields';
import { headAt, listStays, moveGroup, whereNow, type GrassFound, type GrazingStay } from '@/lib/store/land/grazing';

/** Who can be moved, and the fields and buildings that stock can go into. */
export async function readStock() {
  const [fields, buildings, context] = await Promise.all([listFields(), listBuildings(), badgeContext()]);
  return { fields, buildings: buildings.filter(({ buildingType }) => buildingTypeOf(buildingType).housing), context };
}
export type Stock = Awaited<ReturnType<typeof readStock>>;

/** Stands for a destination off the map: sold, or away. */
export const OFF = 'off';

export type MoveAnswers = {
  /** The group's key. */
  group: string | null;
  /** The id of a field or building, or `OFF`. */
  to: string | null;
  /** Null for today, whichever day that is by then. */
  day: string | null;
  /** Null for as many as are there. */
  head: string | null;
  grass: GrassFound | null;
};

const placesOf = ({ fields, buildings }: Stock) => [...fields, ...buildings];

/** A screen that is asked for a place where no stock can go takes the group off the map. */
export function newMove({ group, to }: { group?: string; to?: string }, stock: Stock): MoveAnswers {
  const isPlace = placesOf(stock).some(({ id }) => id === to);
  return { group: group || null, to: to ? (isPlace ? to : OFF) : null, day: null, head: null, grass: null };
}

/** What the answers mean by the records as they are now. What has left the farm or the map since is no longer chosen. */
export function moveInHand({ group: key, to, head, grass, day }: MoveAnswers, stock: Stock) {
  const { fields, context } = stock;
  const placeOf = (id?: string | null) => placesOf(stock).find((place) => place.id === id) ?? null;
  const group = context.groups.find((one) => one.key === key) ?? null;
  const stay = group && whereNow(context.stays).get(group.key);
  // One without animals can only come off the map.
  const isGone = group?.count === 0;
  const place = isGone ? null : placeOf(to);
  const field = place && !isBuilding(place) ? place : null;
  return {
    group,
    place,
    isOff: isGone || to === OFF,
    isGone,
    /** Where the group is now. */
    here: placeOf(stay?.fieldId),
    head: head ?? String(group ? headAt(stay ?? { headCount: null }, group) : ''),
    grass,
    day: day ?? todayHere(),
    keepOut: field && keepOutLine(field),
    /** How the field is, besides. */
    state: field && badgeFor({ ...field, stockOutUntil: null }, context).line,
    next: group && nextFieldFor(group, fields, context),
  };
}
export type Move = ReturnType<typeof moveInHand>;

/** What stands under the group's name; `coming` while it may still turn out where the group is. */
export function groupLine({ group, here, isGone }: Pick<Move, 'group' | 'here' | 'isGone'>, coming = false) {
  if (isGone) return 'None on the farm now';
  const place = here ? ` · in ${here.name}` : coming ? '' : ' · not on the map yet';
  return `${group?.count} on the farm${place}`;
}

/** What stands over the map. */
export function moveBanner({ group, place, isOff, here }: Pick<Move, 'group' | 'place' | 'isOff' | 'here'>) {
  const sub = here && `${group?.count ? 'Now' : 'Still down as'} in ${here.name}`;
  if (!group) return { main: 'Which stock are you moving?' };
  if (place) return { main: `${group.label} → ${place.name}`, sub };
  return { main: isOff ? `${group.label} off the map` : `Tap the field or shed ${group.label} are going into`, sub };
}

/** What keeps a move from being saved, with the group's stay as it is by then; null when nothing does. */
export function whatMoveLacks(
  { group, place, isOff, head, day }: Pick<Move, 'group' | 'place' | 'isOff' | 'head' | 'day'>,
  stay?: Pick<GrazingStay, 'fieldId' | 'inOn'>,
  today = todayHere(),
): Words | null {
  if (!group) return ['Which stock?', ''];
  if (!place && !isOff) return ['Where are they going?', 'Tap the field on the map.'];
  if (place && stay?.fieldId === place.id) return [`They’re already in ${place.name}`, ''];
  if (place && !headIn(head)) return ['How many?', 'The number going in.'];
  // A stay that begins ahead of today was put down by a phone whose clock was wrong, and must not hold the group fast.
  if (stay && day < stay.inOn && stay.inOn <= today) {
    return ['Check the day', `They only went in on ${dayAndYear(stay.inOn)}. Pick that day or a later one.`];
  }
  return null;
}

const headIn = (typed: string) => Math.max(0, Math.round(readAmount(typed)));

/** Moves the group from wherever it is by now: another phone may have moved it meanwhile. */
export const saveMove = (move: Move, open?: Db) =>
  save(async (db) => {
    const { group, place, head, day, grass } = move;
    const stay = group ? whereNow(await listStays(db)).get(group.key) : undefined;
    const lack = whatMoveLacks(move, stay);
    if (lack) throw new Told(...lack);
    if (place && !(await getField(place.id, db)))
      throw new Told(`${place.name} is gone`, 'Another phone took it off the map.');
    await moveGroup({ group: group!, toFieldId: place?.id, on: day, headCount: headIn(head), grass }, db);
  }, open);
