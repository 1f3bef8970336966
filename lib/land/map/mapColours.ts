import { housedIn } from '@/lib/land/housing';
import { badgeFor, type BadgeContext } from '@/lib/store/land/fieldBadges';
import { byCrop, byLastJob, byLime, byRest, type ColourBy, type LegendRow, type MapColouring } from './colourings';
import type { Land, Recorded } from './mapRecords';
import { byStock } from './stockOnMap';

type Badges = MapColouring['badges'];

/** How ready each field is to be grazed. */
export const fieldBadges = ({ fields }: Land, context: BadgeContext): Badges =>
  Object.fromEntries(fields.map((field) => [field.id, badgeFor(field, context).text]));

/** How many head each building houses. */
const buildingBadges = ({ buildings }: Land, context: BadgeContext): Badges =>
  Object.fromEntries(
    buildings.map((building) => {
      const head = housedIn(building, context).reduce((sum, housed) => sum + housed.head, 0);
      return [building.id, head ? `${head} in` : ''];
    }),
  );

/** What the map shows: the fields' colours, the words under the names, and the legend. */
export function colouringOf(
  by: ColourBy,
  land: Land,
  { events, context }: Pick<Recorded, 'events' | 'context'>,
): MapColouring {
  const colouring = {
    stock: () => byStock(context, fieldBadges(land, context)),
    crop: () => byCrop(land.fields, events),
    job: () => byLastJob(land.fields, events),
    rest: () => byRest(land.fields, context),
    lime: () => byLime(land.fields, events),
  }[by]();
  return { ...colouring, badges: { ...buildingBadges(land, context), ...colouring.badges } };
}

const MOST = 6;

/** The legend as it stands on the map, where there is room for a few lines. */
export function legendLines(by: ColourBy, key: readonly LegendRow[]) {
  const lines = key.slice(0, MOST).map(({ label, colour, count }) => ({
    colour,
    text: by !== 'stock' && count > 1 ? `${label} · ${count}` : label,
  }));
  return { lines, more: key.length > MOST ? `+${key.length - MOST} more` : null };
}

/** What the map says in place of a legend where there is nothing to colour by. */
export const NOTHING_YET: { readonly [By in ColourBy]: string } = {
  stock: 'No stock in a field yet. Move a group in to see it here.',
  crop: 'No crops recorded yet. Open a field and add what’s sown or planned.',
  job: 'Nothing done to a field this year yet. Record a job on a field, or send one.',
  rest: 'No grazing on record yet. Move a group in or out to start the clock.',
  lime: 'No soil pH on record yet. Open a field and add its last soil test.',
};
