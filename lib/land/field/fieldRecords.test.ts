import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { addDays, todayIso } from '@/lib/base/days';
import { addFieldEvent, listFieldEvents } from '@/lib/store/land/fieldEvents';
import { deleteField, getField, saveField } from '@/lib/store/land/fields';
import { setMeta } from '@/lib/store/meta';
import { recordLine, recordTitle } from './fieldHistory';
import { recordOf, saveRecord } from './fieldRecords';
import { NEW_RECORD, whatRecordLacks, type RecordAnswers, type RecordKind } from './recordForm';

freshFarm();

const answers = (given: Partial<RecordAnswers>) => ({ ...NEW_RECORD, ...given });

test.each<[RecordKind, Partial<RecordAnswers>, string | undefined]>([
  ['harvest', { amount: '9.1' }, undefined],
  ['harvest', { amount: '' }, undefined],
  ['sown', { crop: ' ', product: 'KWS Extase' }, 'Which crop was sown?'],
  ['sown', { crop: 'Oats' }, undefined],
  ['harvest', { amount: '9 t' }, 'The amount should be a number'],
  ['harvest', { amount: '-9' }, 'The amount should be a number'],
  ['harvest', { amount: '9..1' }, 'The amount should be a number'],
  ['harvest', { amount: '99999999' }, 'The amount should be a number'],
  ['topped', { amount: 'left from a harvest' }, undefined],
  ['soil_test', { ph: '2.9' }, 'That pH doesn’t look right'],
  ['soil_test', { ph: '9.6' }, 'That pH doesn’t look right'],
  ['soil_test', { ph: 'six' }, 'That pH doesn’t look right'],
  ['soil_test', { ph: '3' }, undefined],
  ['soil_test', { ph: '9,5' }, undefined],
  ['soil_test', {}, undefined],
  ['spray', { stockDays: '14' }, undefined],
  ['spray', { stockDays: '14141414' }, 'Keep stock out'],
  ['spray', { stockDays: '-3' }, 'Keep stock out'],
])('a %s record with %j: %s', (kind, given, title) => expect(whatRecordLacks(kind, answers(given))?.[0]).toBe(title));

test.each<[RecordKind, Partial<RecordAnswers>, object]>([
  ['harvest', { amount: '1,500', unit: 'bales', crop: ' Oats ' }, { amount: 1500, amountUnit: 'bales', crop: 'Oats' }],
  ['harvest', { amount: '2,5' }, { amount: 2.5, amountUnit: 't/ha' }],
  ['slurry', { unit: 'loads' }, { amount: null, amountUnit: null }],
  // What a cancelled record of another kind has left in the boxes.
  ['slurry', { amount: '3', unit: 't/ha', crop: 'Oats' }, { amount: 3, amountUnit: 'gal/acre', crop: null }],
  ['topped', { amount: '3', product: 'Seed', rate: '1 L' }, { amount: null, product: null, details: null }],
])('a %s record with %j is kept as %j', (kind, given, kept) =>
  expect(recordOf(kind, answers(given), '2026-05-01')).toMatchObject({ happenedOn: '2026-05-01', ...kept }),
);

test('a soil test keeps its figures as they are on the report', () =>
  expect(JSON.parse(recordOf('soil_test', answers({ ph: '6,2', k: '2 -', p: ' ' }), '2026-05-01').details!)).toEqual({
    ph: 6.2,
    p: null,
    k: '2-',
    mg: null,
  }));

test('a spray closes its field to stock in one save, and never for less long than it is closed already', async () => {
  const { id } = await saveField({ name: 'Top', crop: 'Grass' });
  const spray = (day: string, stockDays: string) => saveRecord(id, 'spray', answers({ stockDays }), day);
  const closed = async () => (await getField(id))?.stockOutUntil;
  expect(await wholeOrNot(() => spray('2025-03-20', '14'))).toEqual({ stockOutUntil: '2025-04-03' });
  for (const days of ['', '0', '7']) expect(await spray('2025-03-21', days)).toEqual({});
  expect(await closed()).toBe('2025-04-03');
  await spray('2025-03-21', '21');
  expect(await getField(id)).toMatchObject({ stockOutUntil: '2025-04-11', crop: 'Grass' });
});

test('a sowing says what grows, unless something was sown later', async () => {
  const { id } = await saveField({ name: 'Top' });
  const sow = (day: string, crop: string) => saveRecord(id, 'sown', answers({ crop }), day);
  await sow('2025-10-01', ' Winter wheat ');
  await sow('2024-10-01', 'Beans');
  await sow('2026-10-01', '');
  expect(await getField(id)).toMatchObject({ crop: 'Winter wheat' });
  await sow('2025-10-01', 'Winter barley');
  await saveRecord(id, 'reseeded', NEW_RECORD, '2026-04-01');
  await sow('2025-10-02', 'Beans');
  expect(await getField(id)).toMatchObject({ crop: 'Winter barley' });
  await deleteField(id);
  await expect(sow('2026-10-01', 'Oats')).rejects.toThrow('gone');
  expect(await listFieldEvents(id)).toHaveLength(6);
});

test('today’s spray carries the weather, and another day’s none', async () => {
  const { id } = await saveField({ name: 'Top' });
  const now = new Date().toISOString();
  const hour = { t: now, temp: 11.6, wind: 3, gust: 5, humidity: 80 };
  await setMeta('weather', { fetchedAt: now, hours: [hour], days: [] } as never);
  const given = answers({ product: 'MCPA', rate: '1.5 L/ha', operator: 'Tom', reason: 'Docks', note: 'Calm' });
  await saveRecord(id, 'spray', given, todayIso());
  await saveRecord(id, 'spray', given, addDays(todayIso(), -400));
  const [today, before] = (await listFieldEvents(id)).map(recordLine);
  expect(today).toMatch(/ · MCPA · 1.5 L\/ha · Tom · Docks · wind 7 mph, 12°C · Calm$/);
  expect(before).toMatch(/ · MCPA · 1.5 L\/ha · Tom · Docks · Calm$/);
});

test.each([
  [{ kind: 'grazed', amount: 40, amountUnit: 'head', details: '{"group":"ewes","rate":"x"}' }, 'Grazed · 40 head', ''],
  [{ kind: 'spray', details: '{"rate":{},"weather":{"wind":"x"}}', product: 'MCPA' }, 'Sprayed', ' · MCPA'],
  [{ kind: 'cut', amount: 3, details: '{' }, 'Cut · 3', ''],
  [
    { kind: 'job', details: '{"jobId":"1","by":"Tom"}', note: 'Ploughed by Tom' },
    'Contractor job',
    ' · Ploughed by Tom',
  ],
  [{ kind: 'soil_test', details: '{"ph":6.2,"k":"2-"}', note: 'Lab' }, 'Soil test', ' · pH 6.2 · K 2- · Lab'],
  [{ kind: 'soil_test', details: '{"ph":null}' }, 'Soil test', ''],
] as const)('%j reads “%s”', async (given, title, more) => {
  const event = await addFieldEvent({ fieldId: 'f', happenedOn: '2025-03-05', ...given });
  expect([recordTitle(event), recordLine(event)]).toEqual([title, `5 Mar 2025${more}`]);
});
