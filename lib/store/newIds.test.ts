import { expect, test } from 'vitest';
import { born } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { select, write } from './db';
import { addTbTest } from './health/tb';
import { recordTreatment } from './health/treatments';
import { recordDeath, recordMovement } from './herd/animals';
import { recordBreeding } from './herd/breeding';
import { hereAfterAll, takeBack } from './herd/takeBack';
import { addFieldEvent } from './land/fieldEvents';
import { saveJob } from './land/fieldJobs';
import { getField, saveField } from './land/fields';
import { moveGroup } from './land/grazing';
import { metaTexts, setMeta } from './meta';
import { giveNewIds } from './newIds';
import { TABLE_NAMES } from './schema';
import { addNote } from './talk/notebook';

freshFarm();

const day = '2027-01-02';
/** What was deleted keeps the id that others may know it by. */
const contents = async () => {
  const tables = TABLE_NAMES.filter((table) => table !== 'pending_deletes');
  return JSON.stringify(await Promise.all(tables.map((table) => select(undefined, `SELECT * FROM ${table}`))));
};

/** What is left of an animal or field once it has another's id, and that one its own. */
async function swap(table: 'animals' | 'fields', one: string, other: string) {
  const before = await contents();
  const ids = new Map([
    [one, other],
    [other, one],
  ]);
  await write((db) => giveNewIds(db, table, ids, () => false));
  const after = await contents();
  const swapped = new RegExp(`${one}|${other}`, 'g');
  expect(after).toBe(before.replace(swapped, (id) => ids.get(id)!));
}

test('all that was recorded of an animal follows its id, also where two change theirs', async () => {
  const [cow, calf] = [await born('UK1'), await born('')];
  for (const { id, tag } of [cow, calf]) {
    const given = { product: 'Betamox', batch: 'B1', treatedAt: day, withdrawalDays: 20 };
    await recordTreatment({ animals: [{ id, tag }], ...given });
    await recordMovement({ animalId: id, direction: 'off', place: 'Hexham', date: day });
  }
  await takeBack({ id: cow.id, status: 'moved_off' });
  await recordDeath({ animalId: calf.id, date: day });
  await recordBreeding([{ species: 'cattle', kind: 'heat', animalId: cow.id, happenedOn: day }]);
  await addTbTest({ testedOn: day, kind: 'some', result: 'clear', animalIds: [cow.id, calf.id] });
  await addNote({ kind: 'fact', text: 'Kicks', about: 'animal', aboutId: cow.id });
  const weighed = [{ animalId: cow.id, tag: 'UK1', kg: 600 }];
  await setMeta('weighing', { day, weighed });
  await setMeta('uploadFile', [`${calf.id}-death`]);
  await setMeta('snoozed_reminders', [{ title: '', body: '', at: day, data: { screen: `/animal/${calf.id}` } }]);
  await swap('animals', cow.id, calf.id);
  expect(await hereAfterAll()).toEqual(new Set([calf.id]));
});

test('all that was recorded of a field follows its id', async () => {
  const [top, low] = [await saveField({ name: 'Top' }), await saveField({ name: 'Low' })];
  await addFieldEvent({ id: `job-j-${top.id}`, fieldId: top.id, kind: 'lime', happenedOn: day });
  await moveGroup({ group: { key: 'Ewes', kind: 'sheep', label: 'ewes', count: 9 }, toFieldId: low.id });
  const none = { ref: null, details: null, dueFrom: null, dueTo: null, shareToken: null, sentVia: null, sentAt: null };
  const nobody = { contractorName: null, contractorPhone: null, contractorEmail: null };
  await saveJob({ ...none, ...nobody, id: 'j', fieldIds: JSON.stringify([low.id, top.id]), task: 'hedge' });
  await swap('fields', top.id, low.id);
  expect((await getField(top.id))?.name).toBe('Low');
  expect(await metaTexts(['weighing'])).toEqual({});
});
