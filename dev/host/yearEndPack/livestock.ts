import { groupBy } from '@/lib/base/groupBy';
import { sumOf } from '@/lib/base/money';
import type { LivestockRow } from '@/lib/books/yearEnd/yearEndPack';
import { monthsOld } from '@/lib/store/herd/ages';
import { FLOCK_GROUPS } from '@/lib/store/herd/flock';
import type { Row } from '@/lib/store/schema';
import type { Host } from '../host';
import { recordsOf } from '../play';

/** Animals of one kind, as a stocktaking has them. */
export type Held = LivestockRow & {
  /** What those cost together that were bought in at a known price. */
  cost: number;
  /** The head of all others: HMRC takes them at a share of their market value. */
  homeBred: number;
  share: number;
};

/** What HMRC takes of the market value of animals that were born on the farm. */
export const SHARES = { cattle: 0.6, sheep: 0.75 };

const CATTLE = {
  cows: 'Cows',
  bulls: 'Bulls',
  calves: 'Calves under a year',
  yearlings: 'Cattle of 1 to 2 years',
  cattle: 'Other cattle',
} as const;

/** The order of the rows. */
const KEYS: string[] = [...Object.keys(CATTLE), ...FLOCK_GROUPS];

type Animal = Row<'animals'>;
type Event = Row<'events'>;

/** The livestock that a farm had on a day, kind by kind. */
export function livestockOn(host: Host, farm: string, day: string): Held[] {
  const events = recordsOf(host, farm, 'events').sort((a, b) => (a.happenedAt < b.happenedAt ? -1 : 1));
  const ofAnimal = groupBy(events, ({ animalId }) => animalId ?? '');
  const tagged = recordsOf(host, farm, 'animals')
    .filter((animal) => wasHere(animal, ofAnimal.get(animal.id) ?? [], day))
    .map((animal) => ({ ...kindOn(animal, day), head: 1, price: animal.purchasePrice }));
  const counted = flockOn(recordsOf(host, farm, 'flock'), ofAnimal.get('') ?? [], day);
  return [...groupBy([...tagged, ...counted], ({ key }) => key)]
    .map(([key, held]) => {
      const bought = held.flatMap(({ price }) => price ?? []);
      const count = held.reduce((sum, { head }) => sum + head, 0);
      const { label, species } = held[0]!;
      return { key, label, count, cost: sumOf(bought), homeBred: count - bought.length, share: SHARES[species] };
    })
    .filter(({ count }) => count > 0)
    .sort((a, b) => (KEYS.indexOf(a.key) + 1 || 99) - (KEYS.indexOf(b.key) + 1 || 99));
}

const ENDS = ['movement_off', 'death'];

/** The last move by then tells; before the first one an animal was where that took it from. */
function wasHere({ status, arrivedOn, dob }: Animal, events: readonly Event[], day: string) {
  const moves = events.filter(({ type }) => type === 'movement_on' || ENDS.includes(type));
  const last = moves.findLast(({ happenedAt }) => happenedAt <= day);
  if (last) return last.type === 'movement_on';
  const [next] = moves;
  if (next ? next.type === 'movement_on' : status !== 'on_farm') return false;
  // A later move on has written its own day over that of the first.
  const came = arrivedOn && (!next || arrivedOn <= next.happenedAt) ? arrivedOn : dob;
  return !came || came <= day;
}

/** Marks are as they are now, so a young one that has been marked as a cow since counts by its age. */
function kindOn({ species, dob, femaleType, maleType, groupName }: Animal, day: string) {
  if (species === 'sheep')
    return { key: groupName || 'Tagged sheep', label: groupName || 'Tagged sheep', species } as const;
  const months = dob ? monthsOld(dob, day) : Infinity;
  const key =
    months < 12
      ? 'calves'
      : maleType === 'bull'
        ? 'bulls'
        : months < 24
          ? 'yearlings'
          : femaleType === 'cow'
            ? 'cows'
            : 'cattle';
  return { key, label: CATTLE[key], species: 'cattle' } as const;
}

/** "12 texel store lambs moved off to Ludlow", "1 lamb born" */
const CHANGE = /^(\d+) (.+?) (born|moved on from|moved off to)\b/;

/** Sheep groups know only their head now: what came and went since is taken back. */
function flockOn(groups: readonly Row<'flock'>[], events: readonly Event[], day: string) {
  const names = [...new Set(groups.map(({ name }) => name))].sort((a, b) => b.length - a.length);
  const since = new Map<string, number>();
  for (const { happenedAt, details } of events) {
    const [, head, who = '', how] = CHANGE.exec(details) ?? [];
    const name = names.find((name) => who.replace(/lamb$/, 'lambs').endsWith(name.toLowerCase()));
    if (!name || happenedAt <= day) continue;
    since.set(name, (since.get(name) ?? 0) + (how === 'moved off to' ? -Number(head) : Number(head)));
  }
  return names.map((name) => {
    const now = groups.filter((group) => group.name === name).reduce((sum, { headCount }) => sum + headCount, 0);
    return {
      key: name,
      label: name,
      species: 'sheep',
      head: Math.max(0, now - (since.get(name) ?? 0)),
      price: null,
    } as const;
  });
}
