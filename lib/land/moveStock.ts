import { todayHere } from '@/lib/base/days';
import { readAmount } from '@/lib/base/readNumber';
import { dayAndYear } from '@/lib/base/when';
import { Told, type Words } from '@/lib/device/dialogs';
import { save, type Db } from '@/lib/store/db';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import { badgeContext, badgeFor, keepOutLine, nextFieldFor } from '@/lib/store/land/fieldBadges';
import { getField, isBuilding, listBuildings, listFields } from '@/lib/store/land/fields';
import { moveGroup, type GrassFound } from '@/lib/store/land/grazing';
import { herdsOf, listStays, type GrazingStay, type Herd } from '@/lib/store/land/whereStock';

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
  /** Where those of it stand who are moved, by its id, or `OFF`; null for where the group went last. */
  from: string | null;
  /** The id of a field or building, or `OFF`. */
  to: string | null;
  /** Null for today, whichever day that is by then. */
  day: string | null;
  /** Null for as many as are there. */
  head: string | null;
  grass: GrassFound | null;
};

const placesOf = ({ fields, buildings }: Stock) => [...fields, ...buildings];

export type AskedMove = { group?: string; from?: string; to?: string };

/** A screen that is asked for a place where no stock can go takes the group off the map. */
export function newMove({ group, from, to }: AskedMove, stock: Stock): MoveAnswers {
  const isPlace = placesOf(stock).some(({ id }) => id === to);
  const goingTo = to ? (isPlace ? to : OFF) : null;
  return { group: group || null, from: from || null, to: goingTo, day: null, head: null, grass: null };
}

/** Where a herd stands, as an answer. */
export const placeOf = ({ stay }: Herd) => stay?.fieldId ?? OFF;

/** Those of a group who are meant; another phone may have moved them since. */
function herdIn(group: StockGroup, from: string | null, stays: readonly GrazingStay[]) {
  const herds = herdsOf(group, stays);
  return herds.find((herd) => placeOf(herd) === from) ?? herds[0];
}

/** What there is to pick from: each group once, or once for each place where some of it are. */
export function herdChoices(stock: Stock) {
  return stock.context.groups.flatMap((group) => {
    const herds = herdsOf(group, stock.context.stays);
    return herds.map((herd) => {
      const place = herds.length > 1 && placesOf(stock).find(({ id }) => id === herd.stay?.fieldId);
      const label = `${group.label} · ${herd.head}${place ? ` in ${place.name}` : ''}`;
      return { key: `${group.key} ${placeOf(herd)}`, label, answers: { group: group.key, from: placeOf(herd) } };
    });
  });
}

/** What the answers mean by the records as they are now. What has left the farm or the map since is no longer chosen. */
export function moveInHand({ group: key, from, to, head, grass, day }: MoveAnswers, stock: Stock) {
  const { fields, context } = stock;
  const placeAt = (id?: string | null) => placesOf(stock).find((place) => place.id === id) ?? null;
  const group = context.groups.find((one) => one.key === key) ?? null;
  const herd = group && herdIn(group, from, context.stays);
  const place = placeAt(to);
  const field = place && !isBuilding(place) ? place : null;
  return {
    group,
    /** Those of it who are meant, and `from`, as the answers have it. */
    herd,
    from,
    place,
    isOff: to === OFF,
    /** Where they are now. */
    here: placeAt(herd?.stay?.fieldId),
    head: head ?? String(herd?.head ?? ''),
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
export function groupLine({ herd, here }: Pick<Move, 'herd' | 'here'>, coming = false) {
  if (!herd) return '';
  const { group, head } = herd;
  const others = herd.others.length;
  const some = head < group.count ? `${head} ` : '';
  const place = here ? ` · ${some}in ${here.name}` : coming ? '' : ` · ${some}not on the map yet`;
  const grown = others === 1 ? 'has grown up there goes' : 'have grown up there go';
  return `${group.count} on the farm${place}${others ? ` · ${others} who ${grown} along` : ''}`;
}

/** What stands over the map. */
export function moveBanner({ group, place, isOff, here }: Pick<Move, 'group' | 'place' | 'isOff' | 'here'>) {
  const sub = here && `Now in ${here.name}`;
  if (!group) return { main: 'Which stock are you moving?' };
  if (place) return { main: `${group.label} → ${place.name}`, sub };
  return { main: isOff ? `${group.label} off the map` : `Tap the field or shed ${group.label} are going into`, sub };
}

/** What keeps a move from being saved, with the group's stay as it is by then; null when nothing does. */
export function whatMoveLacks(
  { group, place, isOff, head, day }: Pick<Move, 'group' | 'place' | 'isOff' | 'head' | 'day'>,
  stay?: Pick<GrazingStay, 'fieldId' | 'inOn'> | null,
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
    const { group, from, place, head, day, grass } = move;
    const stay = group && herdIn(group, from, await listStays(db))?.stay;
    const lack = whatMoveLacks(move, stay);
    if (lack) throw new Told(...lack);
    if (place && !(await getField(place.id, db)))
      throw new Told(`${place.name} is gone`, 'Another phone took it off the map.');
    const found = { from: stay?.fieldId ?? null, toFieldId: place?.id, on: day, headCount: headIn(head), grass };
    await moveGroup({ group: group!, ...found }, db);
  }, open);
