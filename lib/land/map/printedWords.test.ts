import { expect, test } from 'vitest';
import { wordsFor, type Named } from './printedWords';

const place = (name: string, x: number, y: number, side: number): Named => ({
  name,
  at: [x, y],
  wide: side,
  high: side,
});
const texts = (words: ReturnType<typeof wordsFor>) => words.map(({ lines }) => lines.join('/'));

test('250 fields of 6 mm are all named, each in its middle and in letters that can be read', () => {
  const fields = Array.from({ length: 250 }, (_, i) => place('Long Meadow 2', 6 * (i % 16), 6 * Math.floor(i / 16), 6));
  const words = wordsFor(fields, [], 1);
  expect(words.map(({ at }) => at)).toEqual(fields.map(({ at }) => at));
  expect(new Set(texts(words))).toEqual(new Set(['Long/Meadow/2']));
  expect(Math.min(...words.map(({ size }) => size))).toBeGreaterThanOrEqual(1.5);
});

test('names are as large as most fields allow, on a picture of any size; one that has little room is smaller', () => {
  const names = ['Top', 'Low', 'Barn', 'Mill', 'Oak', 'Far', 'Near', 'Long', 'Hill', 'Bank'];
  const fields = names.map((name, i) => place(name, 40 * i, 0, 30));
  const sizes = (mm: number) =>
    wordsFor([...fields, place('Leatherjacket', 20, 20, 14)], [], mm).map(({ size }) => Number((size / mm).toFixed(1)));
  expect(sizes(1)).toEqual([...names.map(() => 3.2), 1.7]);
  expect(sizes(0.5)).toEqual([...names.map(() => 3.2), 3.2]);
});

test('a name makes room for a mark in its field; the mark has its own beside it, if that hides no other', () => {
  const trough = place('Trough', 0, 0, 2);
  const [top, mark] = wordsFor([place('Top', 0, 0, 30)], [trough], 1);
  expect([top!.at[0], mark!.at[1]]).toEqual([0, 0]);
  expect(top!.at[1]).toBeLessThan(-2);
  expect(mark!.at[0]).toBeGreaterThan(4);

  const around = [-5, 0, 5].flatMap((x) => [-3, 0, 3].map((y) => place('Orchard', x, y, 5)));
  expect(texts(wordsFor(around, [trough], 1))).toEqual(around.map(({ name }) => name));
});
