import type { Point } from '@/lib/store/land/outlines';
import type { Shape } from './shapes';

/** What stands in each element of that name, whatever its prefix, with what its tag says. */
const elements = (xml: string, name: string) =>
  [...xml.matchAll(new RegExp(`<((?:[\\w-]+:)?${name})(\\s[^>]*)?>([^]*?)</\\1\\s*>`, 'g'))].map(
    ([, , tag = '', inside]) => ({ tag, inside: inside! }),
  );

const first = (xml: string, name: string) => elements(xml, name)[0]?.inside;

const SIGNS: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&' };

function text(xml = '') {
  const plain = xml.replace(/<!\[CDATA\[([^]*?)\]\]>|&(\w+);|&#(x?)([\da-f]+);/gi, (all, data, sign, hex, code) => {
    if (code) return String.fromCodePoint(parseInt(code, hex ? 16 : 10));
    return data ?? SIGNS[sign] ?? all;
  });
  return plain
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim(); // a description may be a page of HTML
}

/** The places in a KML file. */
export const readKml = (xml: string): Shape[] =>
  elements(xml.replace(/<!--[^]*?-->/g, ''), 'Placemark').map(({ inside }) => ({
    polygons: elements(inside, 'Polygon').map(({ inside: polygon }) =>
      [...elements(polygon, 'outerBoundaryIs'), ...elements(polygon, 'innerBoundaryIs')].flatMap((boundary) =>
        elements(boundary.inside, 'coordinates').map((ring) => pointsIn(ring.inside)),
      ),
    ),
    told: {
      name: text(first(inside, 'name')),
      description: text(first(inside, 'description')),
      ...Object.fromEntries(
        [...elements(inside, 'SimpleData'), ...elements(inside, 'Data')].map(({ tag, inside: value }) => [
          /name\s*=\s*["']([^"']*)/.exec(tag)?.[1] ?? '',
          text(first(value, 'value') ?? value),
        ]),
      ),
    },
  }));

/** "-2.98,52.19,0 -2.97,52.19,0" */
const pointsIn = (written: string) =>
  written
    .trim()
    .split(/\s+/)
    .map((point) => point.split(',').slice(0, 2).map(Number) as Point);
