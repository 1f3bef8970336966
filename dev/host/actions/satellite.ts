import { addDays, daysBetween } from '@/lib/base/days';
import type { GreenReading } from '@/lib/land/lookUps/greenness';
import { measure, outerRing, parseGeometry, polygonOf, type Point } from '@/lib/store/land/outlines';
import { drawLand } from '../aerial';
import type { Actions, Host } from '../host';
import { landColour } from '../landColours';
import { landIn } from '../parcels';
import { hash, recordsOf, todayOf } from '../play';

/** It passes every fifth day, and clouds hide the land every other time. */
function clearPasses(host: Host) {
  const yesterday = addDays(todayOf(host), -1);
  const days = Array.from({ length: 90 }, (_, i) => addDays(yesterday, -i));
  return days.filter((day) => daysBetween('2000-01-01', day) % 5 === 0 && hash('clouds', day) < 0.5);
}

const isHazy = (day: string) => hash('haze', day) < 0.25;
const timeOf = (day: string) => `${day}T11:06:21.000Z`;

/** How green a field is on a day: each has its own crop, and its own time to grow. */
function greennessOf(ring: readonly Point[], day: string) {
  const [lng, lat] = ring[0] ?? [0, 0];
  const place = `${lng.toFixed(4)} ${lat.toFixed(4)}`;
  const season = Math.sin(daysBetween('2000-01-01', day) / 25 + 6 * hash('time', place));
  return 0.25 + 0.5 * hash('crop', place) + 0.12 * season;
}

/** Degrees beyond which only the farm's own fields are drawn: there would be thousands of others. */
const WIDE = 0.15;

export const satellite: Actions<'satLatest' | 'fieldGreen'> = {
  satLatest: (host, { bbox, kind }, { farm }) => {
    const day = clearPasses(host).find((pass) => !isHazy(pass));
    if (!day) return { none: true };
    const [west, south, east, north] = bbox;
    const isWide = east - west > WIDE || north - south > WIDE;
    const around = isWide ? [] : landIn(bbox);
    const own = recordsOf(host, farm, 'fields').flatMap((field) => {
      const outline = parseGeometry(field);
      return outline ? [{ outline, cover: field.kind === 'building' ? 'Hard standing' : '' }] : [];
    });
    const patches = [...around, ...own].map(({ outline, cover }) => ({
      outline,
      colour: landColour(kind, greennessOf(outerRing(outline), day), cover),
    }));
    return {
      png: drawLand(bbox, patches).toString('base64'),
      type: 'png',
      corners: [
        [west, north],
        [east, north],
        [east, south],
        [west, south],
      ],
      taken: timeOf(day),
    };
  },

  fieldGreen: (host, { fields }) => {
    const passes = clearPasses(host).slice(0, 4);
    return {
      passes: passes.map((day) => ({ taken: timeOf(day), suspect: isHazy(day) })),
      fields: Object.fromEntries(
        fields.map(({ id, ring }) => [id, isTooSmall(ring) ? [] : passes.map(readingOf(ring))]),
      ),
    };
  },
};

const isTooSmall = (ring: readonly Point[]) => measure(polygonOf(ring)).areaHa < 0.15;

const readingOf =
  (ring: readonly Point[]) =>
  (day: string): GreenReading => {
    const suspect = isHazy(day);
    const ndvi = greennessOf(ring, day) * (suspect ? 0.7 : 1);
    return { ndvi: Number(ndvi.toFixed(2)), taken: timeOf(day), suspect };
  };
