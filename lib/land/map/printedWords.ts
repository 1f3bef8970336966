import type { Spot } from '@/lib/device/mapTypes';

/** What stands on the printed picture of the map: all of it must be read on paper, where a phone's own letters run together. */

/** Something to be named on a picture: `at` is its middle, all in the picture's own points. */
export type Named = { name: string; at: Spot; wide: number; high: number };

/** A name as it is written: the middle of its lines, and how high its letters are. */
export type Word = { lines: string[]; at: Spot; size: number };

/** In millimetres on paper. */
const LARGEST = 3.2;
const SMALLEST = 1.5;
const STEP = 0.1;
const GAP = 1.2;

/** A letter's width and a line's height, as parts of the letters' size. */
const LETTER = 0.6;
export const LINE = 1.1;

type Box = [left: number, top: number, right: number, bottom: number];

const boxAt = ([x, y]: Spot, wide: number, high: number): Box => [
  x - wide / 2,
  y - high / 2,
  x + wide / 2,
  y + high / 2,
];

const sizeOf = ({ lines, size }: Word) => ({
  wide: Math.max(...lines.map(({ length }) => length)) * LETTER * size,
  high: lines.length * LINE * size,
});

const boxOf = (word: Word) => {
  const { wide, high } = sizeOf(word);
  return boxAt(word.at, wide, high);
};

const overlap = (one: Box, other: Box) =>
  Math.max(0, Math.min(one[2], other[2]) - Math.max(one[0], other[0])) *
  Math.max(0, Math.min(one[3], other[3]) - Math.max(one[1], other[1]));

const hidden = (word: Word, by: readonly Box[]) => {
  const box = boxOf(word);
  return by.reduce((sum, other) => sum + overlap(box, other), 0);
};

/** Lines of up to so many letters; a longer word has one of its own. */
const inLines = (name: string, most: number) =>
  name.split(/\s+/).reduce<string[]>((lines, word) => {
    const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
    return lines.length && longer.length <= most ? [...lines.slice(0, -1), longer] : [...lines, word];
  }, []);

const written = ({ name, at, wide }: Named, size: number): Word => ({
  lines: inLines(name, wide / (LETTER * size)),
  at,
  size,
});

/** How large a name may be in its place. */
function sizeIn(place: Named, mm: number) {
  for (let size = LARGEST; size > SMALLEST; size -= STEP) {
    const { wide, high } = sizeOf(written(place, size * mm));
    if (wide <= place.wide && high <= place.high) return size * mm;
  }
  return SMALLEST * mm;
}

/** Where a name may make room for a mark, or for a neighbour's: never so far that it would name another field. */
function near(word: Word, field: Named, mm: number): Word[] {
  const { wide, high } = sizeOf(word);
  const aside = Math.min(wide / 2 + GAP * mm, field.wide / 3);
  const above = Math.min(high / 2 + GAP * mm, field.high / 3);
  const ways = [
    [0, 0],
    [0, -above],
    [0, above],
    [-aside, 0],
    [aside, 0],
  ] as const;
  return ways.map(([right, down]) => ({ ...word, at: [word.at[0] + right, word.at[1] + down] }));
}

/**
 * Writes every field's name, and those of marks and buildings where they hide none of that: the tables tell them too. `mm`
 * is how many of the picture's points a millimetre on paper has.
 */
export function wordsFor(fields: readonly Named[], marks: readonly Named[], mm: number): Word[] {
  const markBoxes = marks.map(({ at, wide, high }) => boxAt(at, wide, high));
  const sizes = fields.map((field) => sizeIn(field, mm));
  const usual = [...sizes].sort((a, b) => a - b)[Math.floor(fields.length / 10)] ?? 2 * mm; // nine in ten are alike
  const words = fields.map((field, i) => written(field, Math.min(sizes[i]!, usual)));
  words.forEach((word, i) => {
    const others = [...markBoxes, ...words.filter((_, other) => other !== i).map(boxOf)];
    const places = near(word, fields[i]!, mm).map((place) => ({ place, cost: hidden(place, others) }));
    words[i] = places.reduce((best, one) => (one.cost < best.cost ? one : best)).place;
  });
  const size = Math.min(2 * mm, usual);
  for (const mark of marks) {
    const word = { lines: [mark.name], at: mark.at, size };
    const free = besides(word, mark).find((place) => !hidden(place, [...markBoxes, ...words.map(boxOf)]));
    if (free) words.push(free);
  }
  return words;
}

/** Right of a mark, left of it, below and above. */
function besides(word: Word, { at: [x, y], wide, high }: Named): Word[] {
  const own = sizeOf(word);
  const [aside, above] = [(wide + own.wide) / 2, (high + own.high) / 2];
  const places: Spot[] = [
    [x + aside, y],
    [x - aside, y],
    [x, y + above],
    [x, y - above],
  ];
  return places.map((at) => ({ ...word, at }));
}
