/*
 * Checks when land facts are asked of the service host, how replies are merged with what the phone
 * has kept, and how the facts read in words. The look-up tests save fields, call landFacts and
 * compare both its result and the list of ids in each request, since a needless request would not
 * show in the result. Bad replies and lost connections are set on the shared host. The last tests
 * need neither store nor host: they feed layers straight to the text functions.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import type { Ask } from '@/lib/link/actions';
import { saveField } from '@/lib/store/land/fields';
import { polygonOf, type Point } from '@/lib/store/land/outlines';
import { setMeta } from '@/lib/store/meta';
import { factsLine, factsLines, landFacts, savedFacts, type LandFacts, type LandLayer } from './facts';

freshFarm();
const host = freshHost();

const drawn = (...points: Point[]) => JSON.stringify(polygonOf(points));
/**
 * TOP and LOW are triangles of the same shape a degree of latitude apart, so each gets its own
 * outline mark.
 */
const TOP = drawn([-2, 52], [-1.99, 52], [-1.99, 52.01]);
const LOW = drawn([-2, 51], [-1.99, 51], [-1.99, 51.01]);

/** The ids of the fields that the service host is asked about from now on, by request. */
function requests() {
  // The caller holds this same array, which goes on filling with one entry per request; the usual
  // answer is still given.
  const ids: string[][] = [];
  host.answers.fieldFacts = (body, usual) => {
    ids.push((body as Ask<'fieldFacts'>).fields.map(({ id }) => id));
    return usual();
  };
  return ids;
}

test('each field is looked up once for its outline, and one drawn anew again', async () => {
  await setMeta('region', 'GB-WLS');
  const asked = requests();
  const top = await saveField({ id: 'top', name: 'Top', geometry: TOP });
  const barn = await saveField({ id: 'barn', name: 'Barn', geometry: TOP, kind: 'building' });
  const line = await saveField({ id: 'line', name: 'Line', geometry: drawn([-2, 52], [-1.99, 52]) });
  // A building and a line with two corners both yield no ring, so there is nothing to ask, and
  // with nothing kept yet the result is null.
  expect(await landFacts([barn, line])).toBeNull();
  const first = await landFacts([top, barn, line]);
  expect(factsLine(first?.fields.top)).toContain('Whole-Wales pollution rules');
  expect(await landFacts([top, barn, line])).toEqual(first);

  const low = await saveField({ id: 'low', name: 'Low', geometry: LOW });
  const both = await landFacts([top, low]);
  // The second request is for the new field alone; the facts of the first come from the merge with
  // what was kept.
  expect(both?.fields).toEqual({ top: first?.fields.top, low: expect.anything() });
  // The outline mark rounds degrees to seven decimals, so this move of 0.0000001 is the smallest
  // step that it tells apart.
  const moved = await saveField({ ...top, geometry: drawn([-2, 52], [-1.99, 52], [-1.99, 52.0100001]) });
  await landFacts([moved, low]);
  // Both fields are known by now, so it is force alone that sends them again.
  await landFacts([moved, low], true);
  expect(asked).toEqual([['top'], ['low'], ['top'], ['top', 'low']]);
});

test('a farm that turns out to lie in another region is looked up on the maps of that one', async () => {
  const asked = requests();
  const top = await saveField({ id: 'top', name: 'Top', geometry: TOP });
  // Layer keys begin with the country, so their first two letters show whose maps answered.
  const countries = async () => new Set((await landFacts([top]))?.fields.top?.layers.map(({ key }) => key.slice(0, 2)));
  expect(await countries()).toEqual(new Set(['en']));
  // England and no region chosen count as the same when the mark is made, so choosing England
  // causes no second request.
  await setMeta('region', 'GB-ENG');
  await countries();
  expect(asked).toHaveLength(1);
  // The region's letters go into the mark, so the same outline is no longer known once the farm is
  // in Wales.
  await setMeta('region', 'GB-WLS');
  expect(await countries()).toEqual(new Set(['wa']));
  await countries();
  expect(asked).toHaveLength(2);
});

test('what a field’s page asks for doesn’t undo what the map asked for meanwhile', async () => {
  const top = await saveField({ id: 'top', name: 'Top', geometry: TOP });
  const low = await saveField({ id: 'low', name: 'Low', geometry: LOW });
  // The first request is held open while a second one asks for both fields and finishes.
  const held = holdAnswer(host, 'fieldFacts');
  const page = landFacts([top]);
  await held.asked;
  await landFacts([top, low]);
  // The late reply tells of one field. Because landFacts reads the kept facts again after the
  // reply, the other field isn't lost.
  held.answer();
  expect((await page)?.fields).toEqual({ top: expect.anything(), low: expect.anything() });
  expect(await savedFacts()).toEqual(await page);
});

test('without an answer that reads, what was known stays, and a field left out is asked for again', async () => {
  const fields = [
    await saveField({ id: 'top', name: 'Top', geometry: TOP }),
    await saveField({ id: 'low', name: 'Low', geometry: LOW }),
  ];
  const layer = { key: 'en.nvz', label: 'NVZ', source: 'map' };
  // Just the first of these has both a key and a label as text; the other three are dropped
  // without spoiling the field.
  const mixed = [layer, null, { key: 'en.nvz' }, { label: 'NVZ', key: 5 }];
  // The empty terrain line is dropped as well, and layers that are no list make the second field
  // unreadable, so it gets no entry and no mark.
  host.answers.fieldFacts = {
    fields: { top: { layers: mixed, terrain: { line: '' } }, low: { layers: 'none' } },
  } as never;
  const known = await landFacts(fields);
  expect(known?.fields).toEqual({ top: { layers: [layer] } });
  // The second field is still unknown, so this call does send a request, and its failure leads
  // back to what was kept.
  host.fault = () => 'lost';
  expect(await landFacts(fields)).toEqual(known);
  host.fault = () => undefined;
  // A list in place of an object by id is refused as a whole.
  host.answers.fieldFacts = { fields: [] } as never;
  expect(await landFacts(fields)).toEqual(known);
  expect(await savedFacts()).toEqual(known);
  const asked = requests();
  expect((await landFacts(fields))?.fields).toEqual({ top: { layers: [layer] }, low: expect.anything() });
  expect(asked).toEqual([['low']]);
});

const layer = (key: string, label: string, detail?: string): LandLayer => ({ key, label, detail, source: 'a map' });
// The first matching pattern wins, so "wa.nvz" must be tried before any ".nvz". For the grades,
// prefix and brackets are cut: "Predicted land grade: 3b (good to moderate)" leaves "3b", while
// "Prime agricultural land" leaves nothing and so keeps its full label. Keys are matched by case,
// so "en.NVZ" falls through to its label.
test.each([
  ['wa.nvz', 'Zone', 'Whole-Wales pollution rules'],
  ['en.nvz', 'Zone', 'NVZ'],
  ['ni.nap', 'Programme', 'NAP rules'],
  ['en.sssi', 'Site', 'SSSI'],
  ['ni.assi', 'Area', 'ASSI'],
  ['en.alc', 'Predicted land grade: 3b (good to moderate)', '3b land'],
  ['sc.prime', 'Prime agricultural land', 'Prime agricultural land'],
  ['sc.landclass', 'land grade 4.1 (a) and (b) ', '4.1 land'],
  ['en.lfa', 'Above the moorland line', 'LFA, above the Moorland Line'],
  ['en.lfa', 'Severely disadvantaged', 'LFA'],
  ['en.floodzones', 'Some of it is in Flood zone 3, the rest not', 'Flood zone 3'],
  ['en.flood', 'Floods at times', 'Floods at times'],
  ['en.peaty', 'DEEP peat', 'Deep peat'],
  ['en.peat', 'Shallow', 'Peaty soil'],
  ['en.sm', 'Barrow', 'Scheduled monument'],
  ['sc.grazings', 'Croft', 'Common land'],
  ['sc.awi', 'Wood', 'Ancient woodland'],
  ['en.phi', 'Meadow', 'Priority habitat'],
  ['en.spz', 'Groundwater Source Protection Zone 2', 'Source Protection Zone 2'],
  ['en.mainriver', 'River', 'Main river'],
  ['en.np', 'Some National Park', 'Some National Park'],
  ['en.aonb', 'Some Hills', 'National Landscape'],
  ['en.NVZ', 'Something else', 'Something else'],
])('%s "%s" is "%s" in short', (key, label, short) => expect(factsLine({ layers: [layer(key, label)] })).toBe(short));

test('a field in one line and in full', () => {
  // Two zones share one short name, which the short line gives once; the full list keeps both, as
  // their labels differ.
  const facts: LandFacts = {
    layers: [layer('en.nvz', 'Zone A', 'since 2021'), layer('en.np', 'Park'), layer('en.nvz', 'Zone B')],
    terrain: { line: 'Steep', source: 'heights' },
  };
  expect(factsLine(facts)).toBe('NVZ · Park · Steep');
  expect(factsLines(facts)).toEqual([
    { text: 'Zone A: since 2021', source: 'a map' },
    { text: 'Park', source: 'a map' },
    { text: 'Zone B', source: 'a map' },
    { text: 'Steep', source: 'heights' },
  ]);
  expect([factsLine({ layers: [] }), factsLine(null), factsLines(undefined)]).toEqual([null, null, []]);
});
