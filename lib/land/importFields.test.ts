import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { wholeOrNot } from '@/dev/wholeOrNot';
import type { Parcel } from '@/lib/land/lookUps/parcels';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { listFields, saveField } from '@/lib/store/land/fields';
import { polygonOf } from '@/lib/store/land/outlines';
import { setMeta } from '@/lib/store/meta';
import { addFields, addNamed, findNew, firstNames, offered, tickedFirst } from './importFields';

freshFarm();
freshHost();

const geometry = polygonOf([
  [-2.99, 52.19],
  [-2.98, 52.19],
  [-2.98, 52.2],
]);
/** The land beside it. */
const east = polygonOf(geometry.coordinates[0]!.map(([lng, lat]) => [lng + 0.01, lat]));
const parcel = (more: Partial<Parcel> = {}): Parcel => ({ geometry, ...more });
const RPA = { source: 'rpa', sbi: '106123456' } as const;

/** Brings in parcels with those names, and gives what the farm then has. */
async function add(parcels: Parcel[], names: string[] = []) {
  const offers = offered(parcels);
  await addFields(offers, Object.fromEntries(offers.map(({ key }, i) => [key, names[i] ?? ''])), RPA);
  return listFields();
}

test('each parcel has a key of its own, also where references repeat or look like a place in the list', () => {
  const offers = offered([parcel({ ref: 'SO1' }), parcel({ ref: 'p2' }), parcel(), parcel({ ref: 'SO1' }), parcel()]);
  expect(offers.map(({ key }) => key)).toEqual(['SO1', 'p2', 'p2 (2)', 'SO1 (2)', 'p4']);
  expect(offers.map(({ called }) => called)).toEqual(['SO1', 'p2', '3', 'SO1', '5']);
});

test('a parcel starts ticked from 0.2 hectares on, by its outline where it has no area', () => {
  const offers = offered([parcel({ areaHa: 0.19 }), parcel({ areaHa: 0.2 }), parcel()]);
  expect([...tickedFirst(offers)]).toEqual(['p1', 'p2']);
});

test('a parcel that is a field already, archived or not, isn’t offered again', async () => {
  await saveField({ name: 'Long Acre', parcelRef: 'SO1' });
  await saveField({ name: 'Sold', parcelRef: 'SO2', archived: 1 });
  const parcels = ['SO1', 'SO2', 'SO3', undefined].map((ref) => parcel({ ref }));
  expect((await findNew(parcels, '')).map(({ key }) => key)).toEqual(['SO3', 'p1']);
  await expect(findNew(parcels.slice(0, 2), '')).rejects.toThrow('All in already');
  await expect(findNew([], 'None there')).rejects.toThrow('No fields came back: None there');
  await setMeta('arrival', 'coming'); // on a phone that has just joined the farm
  await expect(findNew(parcels, '')).rejects.toThrow('aren’t all here yet');
});

test('land that the farm has starts unticked and says whose it is, and is added twice only on purpose', async () => {
  await saveField({ name: 'Top Field', geometry: JSON.stringify(geometry) });
  await saveField({ name: 'Sold', geometry: JSON.stringify(east), archived: 1 });
  await saveField({ name: 'Shed', geometry: JSON.stringify(east), kind: 'building' });
  const file = [parcel({ name: 'Kay' }), parcel({ name: 'Low', geometry: east })];
  const find = () => findNew(file, '');
  const offers = await find();
  expect(offers.map(({ known }) => known)).toEqual([['Top Field'], []]);
  expect([...tickedFirst(offers)]).toEqual(['p1']);

  const add = (picked: typeof offers) => addFields(picked, firstNames(offers), { source: 'import' });
  const names = async () => (await listFields()).map(({ name }) => name);
  await add(offers.slice(1));
  expect(await names()).toEqual(['Low', 'Top Field']);
  await expect(add(offers.slice(1))).rejects.toThrow('All in already'); // as when another phone was faster
  expect([...tickedFirst(await find())]).toEqual([]);
  await add(await find());
  expect(await names()).toEqual(['Kay', 'Low', 'Low (2)', 'Top Field']);
});

test('fields are named as typed, else by their reference, and no two alike', async () => {
  await saveField({ name: 'Long Acre' });
  await saveField({ name: 'Sold', archived: 1 });
  const refs = ['SO1', 'SO2', 'SO3', undefined, 'SO4', 'SO4', 'SO5', 'SO6'];
  const typed = [' Top Field ', 'top field', 'TOP FIELD', '', ' ', '', 'long acre', 'Sold'];
  const names = (
    await add(
      refs.map((ref) => parcel({ ref })),
      typed,
    )
  ).map(({ name }) => name);
  expect(names).toEqual([
    'Field p3',
    'Field SO4',
    'Field SO4 (2)',
    'Long Acre',
    'long acre (2)',
    'Sold',
    'Top Field',
    'top field (2)',
    'TOP FIELD (2) (2)',
  ]);
});

test.each([
  ['Arable land', 'crop'],
  ['Winter CROPS', 'crop'],
  ['Permanent grassland', 'grazing'],
  [undefined, 'grazing'],
])('land described as %s is for %s', async (description, landUse) => {
  expect(await add([parcel({ description })])).toMatchObject([{ landUse }]);
});

test('all ticked fields are saved, or none; what another phone brought in meanwhile is left out', async () => {
  const offers = offered([parcel({ ref: 'SO1', name: 'Top Field' }), parcel({ ref: 'SO2' }), parcel({ ref: 'SO3' })]);
  await saveField({ name: 'Theirs', parcelRef: 'SO2' });
  await wholeOrNot(() => addFields(offers, firstNames(offers), RPA));
  const stored = { geometry: JSON.stringify(geometry), areaHa: expect.closeTo(38, 0), source: 'rpa', sbi: RPA.sbi };
  expect(await listFields()).toMatchObject([
    { name: 'Field SO3', parcelRef: 'SO3', ...stored },
    { name: 'Theirs' },
    { name: 'Top Field', parcelRef: 'SO1', ...stored },
  ]);
  await expect(addFields(offers, {}, RPA)).rejects.toThrow('All in already');
});

test('two phones that bring in the farm’s fields at one time have each of them once', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const parcels = [parcel({ ref: 'SO1' }), parcel({ ref: 'SO2', geometry: east })];
  const bringIn = async (offers: Awaited<ReturnType<typeof findNew>>) => {
    await addNamed(offers, {}, RPA);
    await syncNow();
  };
  const offers = await findNew(parcels, '');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await bringIn((await findNew(parcels, '')).slice(0, 1));
  });
  await bringIn(offers);
  expect((await listFields()).map(({ name }) => name)).toEqual(['Field SO1', 'Field SO2']);
  await onPhone('partner', () => expect(findNew(parcels, '')).rejects.toThrow('All in already'));
});
