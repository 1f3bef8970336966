import { fmtCount } from '@/lib/base/format';
import { limeStatus } from '@/lib/land/field/lime';
import { housedIn, housedWords, slurryRoom } from '@/lib/land/housing';
import { factsLine } from '@/lib/land/lookUps/factsText';
import { greenText } from '@/lib/land/lookUps/greenness';
import { areaText } from '@/lib/store/land/areaUnit';
import { buildingTypeOf, capacityText } from '@/lib/store/land/buildings';
import { badgeFor, type BadgeContext } from '@/lib/store/land/fieldBadges';
import { hectaresOf, isBuilding, LAND_USES, type FieldRecord } from '@/lib/store/land/fields';
import type { LandNews } from './landNews';
import type { Land, Recorded } from './mapRecords';

/** What the farm map's panels say of fields and buildings. `recorded` is missing until it has been read. */

const joined = (...parts: (string | null | undefined | false)[]) => parts.filter(Boolean).join(' · ');

/** What stands under a selected building's name. */
export function buildingLine(building: FieldRecord, recorded?: Recorded) {
  const { label, housing } = buildingTypeOf(building.buildingType);
  const capacity = capacityText(building);
  if (!housing || !recorded) return joined(label, capacity && `holds ${capacity}`);
  return joined(label, housedWords(housedIn(building, recorded.context)) || 'Empty');
}

/** What stands under a selected field's name, line by line; `lime` adds whether it needs any. */
export function fieldLines(field: FieldRecord, news: LandNews, recorded?: Recorded, lime = false) {
  const use = LAND_USES.find(({ key }) => key === field.landUse)?.label;
  return [
    joined(areaText(field.areaHa), use, field.crop),
    recorded && badgeFor(field, recorded.context).line,
    greenText(news.greenness?.fields[field.id]),
    factsLine(news.facts?.fields[field.id]),
    lime && recorded && limeStatus(field, recorded.events).line,
  ].filter((line): line is string => Boolean(line));
}

/** A row of the list of fields and buildings. */
export function placeLine(place: FieldRecord, news: LandNews, context?: BadgeContext) {
  if (isBuilding(place)) return buildingTypeOf(place.buildingType).label;
  const grazing = context && badgeFor(place, context).text;
  return joined(areaText(place.areaHa), grazing, greenText(news.greenness?.fields[place.id]));
}

/** 3 fields · 12.4 ac (5.02 ha) */
export const fieldCountLine = (fields: readonly FieldRecord[]) =>
  joined(fmtCount(fields.length, 'field'), areaText(hectaresOf(fields)));

/** How long the slurry stores last; null with no store, or no cattle housed. */
export function slurryLine({ buildings }: Land, context: BadgeContext) {
  const { stores, months } = slurryRoom(buildings, context);
  if (!stores || months === null) return null;
  return { text: `Slurry: about ${fmtCount(Math.floor(months), 'month')} of room left`, isShort: months < 5 };
}
