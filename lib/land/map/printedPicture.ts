import type { Spot } from '@/lib/device/mapTypes';
import { hazardItems, type HazardItem } from '@/lib/store/land/hazards';
import { bboxOf, type Point } from '@/lib/store/land/outlines';
import { outlinedOf } from './mapFeatures';
import type { Land } from './mapRecords';
import { wordsFor, type Named, type Word } from './printedWords';

/** A picture of the map without any words. */
export type MapPicture = {
  /** A data address. */
  image: string;
  /** How wide and how high the map is on the screen, in points. */
  size: Spot;
  /** Where a point of the land lies on it. */
  spotOf: (point: Point) => Promise<Spot>;
};

/** What is written on a picture of that size. */
export type Written = { size: Spot; words: Word[] };

/** The picture's size on paper: what it has more, above and below or at the sides, is cut off. */
export const PICTURE_MM = { wide: 186, high: 115 };

const MARGIN = 14;

/** The room to leave round the farm on a map of that size, whose picture is to be printed. */
export function printedRoom([width, height]: Spot) {
  const shape = PICTURE_MM.wide / PICTURE_MM.high;
  const above = Math.max(0, (height - width / shape) / 2) + MARGIN;
  const beside = Math.max(0, (width - height * shape) / 2) + MARGIN;
  return [above, beside, above, beside];
}

/** How wide the dot of a hazard is, and what is kept free on its line, in points. */
const DOT = 4;

export async function writeOn({ size, spotOf }: MapPicture, { fields, buildings }: Land): Promise<Written> {
  const outlined = (rows: Land['fields']) =>
    Promise.all(
      outlinedOf(rows).map(async ({ name, outline }): Promise<Named> => {
        const [southWest, northEast] = bboxOf([outline])!;
        const [[left, bottom], [right, top]] = [await spotOf(southWest), await spotOf(northEast)];
        return { name, at: [(left + right) / 2, (top + bottom) / 2], wide: right - left, high: bottom - top };
      }),
    );
  const hazards = fields.flatMap(hazardItems).flatMap((hazard) => {
    const place = middleOf(hazard);
    return place ? { name: hazard.label, place } : [];
  });
  const dots = await Promise.all(
    hazards.map(async ({ name, place }): Promise<Named> => ({ name, at: await spotOf(place), wide: DOT, high: DOT })),
  );
  const [wide, high] = size;
  const mm = Math.min(wide / PICTURE_MM.wide, high / PICTURE_MM.high);
  return { size, words: wordsFor(await outlined(fields), [...dots, ...(await outlined(buildings))], mm) };
}

/** Where a hazard's name belongs. */
function middleOf({ line, at }: HazardItem): Point | undefined {
  if (!line || line.length < 2) return at;
  const half = (line.length - 1) / 2;
  const [one, other] = [line[Math.floor(half)]!, line[Math.ceil(half)]!];
  return [(one[0] + other[0]) / 2, (one[1] + other[1]) / 2];
}
