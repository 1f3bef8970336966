import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import { herdsOf, type GrazingStay, type Herd } from '@/lib/store/land/whereStock';
import type { MapColouring } from './colourings';

/** White comes last: it is close to a field without stock. */
const COLOURS = ['#4FC3F7', '#FFE082', '#CE93D8', '#F48FB1', '#90A4AE', '#D7B98E', '#80DEEA', '#FFFFFF'] as const;

type PlacedHerd = Herd & { stay: GrazingStay; colour: string };

/** The farm's stock: who stands in a field or building, each group with its colour, and who doesn't. */
export function stockOnMap({ groups, stays }: Pick<BadgeContext, 'groups' | 'stays'>) {
  const herds = groups.flatMap((group) => herdsOf(group, stays));
  const colours = coloursOf(new Set(herds.flatMap(({ group, stay }) => (stay ? group.key : []))), stays);
  const placed = herds.flatMap(({ stay, ...herd }): PlacedHerd[] =>
    stay ? [{ ...herd, stay, colour: colours.get(herd.group.key)! }] : [],
  );
  return { placed, elsewhere: herds.filter(({ stay }) => !stay) };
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
  const place = ({ stay }: PlacedHerd) => context.stays.indexOf(stay); // the newest stand first
  const latestFirst = [...placed].sort((a, b) => place(a) - place(b));
  return {
    tints: Object.fromEntries(latestFirst.map(({ stay, colour }) => [stay.fieldId, colour])),
    badges,
    key: [...new Map(placed.map(({ group, colour }) => [group, colour]))].map(([{ label }, colour]) => ({
      label,
      colour,
      count: 1,
    })),
  };
}
