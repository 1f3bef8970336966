import type { StockGroup } from '@/lib/store/herd/stockGroups';
import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import { whereNow, type GrazingStay } from '@/lib/store/land/grazing';
import type { MapColouring } from './colourings';

/** White comes last: it is close to a field without stock. */
const COLOURS = ['#4FC3F7', '#FFE082', '#CE93D8', '#F48FB1', '#90A4AE', '#D7B98E', '#80DEEA', '#FFFFFF'] as const;

type PlacedGroup = { group: StockGroup; colour: string; stay: GrazingStay };

/** The farm's stock groups: those that stand in a field or building, each with its colour, and those that don't. */
export function stockOnMap({ groups, stays }: Pick<BadgeContext, 'groups' | 'stays'>) {
  const places = whereNow(stays);
  const colours = coloursOf(new Set(groups.map(({ key }) => key).filter((key) => places.has(key))), stays);
  const placed = groups.flatMap((group): PlacedGroup[] => {
    const stay = places.get(group.key);
    return stay ? [{ group, stay, colour: colours.get(group.key)! }] : [];
  });
  return { placed, elsewhere: groups.filter(({ key }) => !places.has(key)) };
}

/**
 * The colours of the groups that are on the map. Each has one from when it first came there, and keeps it as others come and
 * go. Where two have the same, the later one takes one that is left.
 */
function coloursOf(onMap: ReadonlySet<string>, stays: readonly GrazingStay[]) {
  const ever = [...new Set(stays.map(({ groupKey }) => groupKey).reverse())];
  const colours = new Map<string, string>();
  const isLeft = (colour: string) => ![...colours.values()].includes(colour);
  const own = (key: string) => COLOURS[ever.indexOf(key) % COLOURS.length]!;
  const here = ever.filter((key) => onMap.has(key));
  for (const key of here) if (isLeft(own(key))) colours.set(key, own(key));
  for (const key of here) if (!colours.has(key)) colours.set(key, COLOURS.find(isLeft) ?? own(key));
  return colours;
}

/** Each field in the colour of the group in it; of several, the one that went in first. */
export function byStock(context: BadgeContext, badges: MapColouring['badges']): MapColouring {
  const { placed } = stockOnMap(context);
  const place = ({ stay }: PlacedGroup) => context.stays.indexOf(stay); // the newest stand first
  const latestFirst = [...placed].sort((a, b) => place(a) - place(b));
  return {
    tints: Object.fromEntries(latestFirst.map(({ stay, colour }) => [stay.fieldId, colour])),
    badges,
    key: placed.map(({ group, colour }) => ({ label: group.label, colour, count: 1 })),
  };
}
