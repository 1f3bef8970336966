import type { StockGroup } from '@/lib/store/herd/stockGroups';
import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import { whereNow, type GrazingStay } from '@/lib/store/land/grazing';
import type { MapColouring } from './colourings';

const COLOURS = ['#4FC3F7', '#FFE082', '#CE93D8', '#F48FB1', '#FFFFFF', '#90A4AE', '#D7B98E', '#80DEEA'] as const;

export type PlacedGroup = { group: StockGroup; colour: string; stay: GrazingStay };

/** The farm's stock groups: those that stand in a field or building, each with its colour, and those that don't. */
export function stockOnMap({ groups, stays }: Pick<BadgeContext, 'groups' | 'stays'>) {
  const places = whereNow(stays);
  const placed: PlacedGroup[] = [];
  const elsewhere: StockGroup[] = [];
  groups.forEach((group, i) => {
    const stay = places.get(group.key);
    if (stay) placed.push({ group, stay, colour: COLOURS[i % COLOURS.length]! });
    else elsewhere.push(group);
  });
  return { placed, elsewhere };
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
