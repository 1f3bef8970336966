import { expect, test } from 'vitest';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import type { BadgeContext } from '@/lib/store/land/fieldBadges';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { GrazingStay } from '@/lib/store/land/whereStock';
import { colouringOf, legendLines } from './mapColours';

const place = (id: string, more: Partial<FieldRecord> = {}) => ({ id, name: id, ...more }) as FieldRecord;
const land = { fields: ['Top', 'Low', 'Far'].map((id) => place(id)), buildings: [place('Shed', { kind: 'building' })] };

/** Groups of ten, and where each went: the last move first. */
const context = (labels: string[], moves: [group: string, fieldId: string, outOn?: string][]): BadgeContext => ({
  groups: labels.map((label): StockGroup => ({ key: label, label, kind: 'cattle', count: 10 })),
  stays: moves.map(([groupKey, fieldId, outOn = null]) => ({ groupKey, fieldId, outOn, headCount: 10 }) as GrazingStay),
  factor: 1,
  cuts: [],
  rain48: null,
});

test('a field takes the colour of the group that went in first; sheds tell how many head they hold', () => {
  const stock = context(
    ['Cows', 'Calves', 'Bulls', 'Heifers'],
    [
      ['Bulls', 'Top'],
      ['Sold since', 'Far'],
      ['Calves', 'Shed'],
      ['Cows', 'Top'],
      ['Bulls', 'Low', '2027-01-02'],
    ],
  );
  const { tints, badges, key } = colouringOf('stock', land, { events: [], context: stock });
  expect(tints).toEqual({ Top: '#FFE082', Shed: '#CE93D8' });
  expect(badges).toMatchObject({ Top: 'Bulls 10 · Cows 10', Shed: '10 in' });
  expect(key.map(({ label, colour }) => `${label} ${colour}`)).toEqual([
    'Cows #FFE082',
    'Calves #CE93D8',
    'Bulls #4FC3F7',
  ]);
  expect(colouringOf('rest', land, { events: [], context: stock }).badges).toMatchObject({ Shed: '10 in' });
});

test('groups on the map share no colour while one is left, and keep theirs as others come and go', () => {
  /** The groups came onto the map by the alphabet; some have left it since. */
  const colours = (all: string, gone = '') => {
    const moves = [...all].reverse().map((label) => [label, 'Far', gone.includes(label) ? '2027-01-02' : undefined]);
    const { key } = colouringOf('stock', land, { events: [], context: context([...all].reverse(), moves as never) });
    return Object.fromEntries(key.map(({ label, colour }) => [label, colour]));
  };
  const eight = colours('ABCDEFGH');
  expect(new Set(Object.values(eight)).size).toBe(8);
  expect(colours('ABCDEFGHI', 'C')).toEqual({ ...eight, C: undefined, I: eight.C });
  expect(colours('ABCDEFGHI', 'AC')).toEqual({ ...eight, A: undefined, C: undefined, I: eight.A });
  expect(colours('ABCDEFGHI')).toEqual({ ...eight, I: eight.A });
});

test('a legend has six lines at most, with the fields of each counted', () => {
  const rows = Array.from({ length: 8 }, (_, i) => ({ label: `Crop ${i}`, colour: '#FFFFFF', count: 3 - (i % 3) }));
  const { lines, more } = legendLines('crop', rows);
  expect(lines.map(({ text }) => text)).toEqual([
    'Crop 0 · 3',
    'Crop 1 · 2',
    'Crop 2',
    'Crop 3 · 3',
    'Crop 4 · 2',
    'Crop 5',
  ]);
  expect(more).toBe('+2 more');
  expect(legendLines('stock', rows.slice(0, 6))).toMatchObject({
    lines: [{ text: 'Crop 0' }, {}, {}, {}, {}, {}],
    more: null,
  });
});
