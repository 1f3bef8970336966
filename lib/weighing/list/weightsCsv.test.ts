import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { recordDeath } from '@/lib/store/herd/animals';
import { addEvent, recordWeight } from '@/lib/store/herd/events';
import { lastWeighing, weightTable } from '@/lib/store/herd/weighings';
import { weightsCsv } from './weightsCsv';

freshFarm();

test('the table keeps the dead, and a spreadsheet runs none of its cells', async () => {
  const named = await born('=HYPERLINK("x")', { breed: 'LIM, pure' });
  const dead = await born('', { breed: '-AAX' });
  await born('UK1');
  for (const [animalId, date, kg] of [
    [named.id, '2025-03-11', 395.5],
    [named.id, '2025-03-01', 400],
    [dead.id, '2025-03-01', 80],
  ] as const)
    await recordWeight({ animalId, date, kg });
  await save((db) => addEvent(db, { animalId: null, type: 'weight', happenedAt: '2025-03-01', details: '9kg' }));
  await recordDeath({ animalId: dead.id, date: '2025-03-02' });

  const rows = await weightTable();
  expect(rows.map(({ animal, latest, overallDlwg }) => [animal.id, latest.kg, overallDlwg])).toEqual([
    [named.id, 395.5, -0.45],
    [dead.id, 80, null],
  ]);
  expect((await weightTable('on_farm')).map(({ animal }) => animal.id)).toEqual([named.id]);
  expect(await lastWeighing(named.id)).toMatchObject({ kg: 395.5, gain: -4.5 });
  expect(weightsCsv(rows)).toBe(
    [
      'Tag,Breed,Group,Date,Weight (kg),Days since last,Gain (kg),DLWG (kg/day),Overall DLWG (kg/day)',
      ",'-AAX,,01/03/2025,80,,,,",
      `"'=HYPERLINK(""x"")","LIM, pure",,01/03/2025,400,,,,`,
      `"'=HYPERLINK(""x"")","LIM, pure",,11/03/2025,395.5,10,-4.5,-0.45,-0.45`,
    ].join('\n'),
  );
});
