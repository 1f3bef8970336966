import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { deleteField, getField, saveField } from '@/lib/store/land/fields';
import { hazardItems, type HazardItem } from '@/lib/store/land/hazards';
import { addNote, notebookForTovo } from '@/lib/store/talk/notebook';
import { addHazard, addTyped, giveWay, NO_EDITS, removeHazard, saveEdits, since, withEdits } from './fieldForm';

freshFarm();

const trough = (lng?: number): HazardItem => ({ label: 'Trough', kind: 'trough', ...(lng && { at: [lng, 52] }) });
const wet: HazardItem = { label: 'Wet spot', kind: 'wet' };
const stored = (...hazards: HazardItem[]) => saveField({ name: 'Top', hazards: JSON.stringify(hazards) });

test('only what was changed here is saved: another phone’s edits stay', async () => {
  const { id } = await saveField({ name: 'Top', crop: 'Barley', notes: 'Gate sticks' });
  await saveField({ id, crop: 'Wheat', name: 'Upper' });
  const saved = await wholeOrNot(() => saveEdits(id, { ...NO_EDITS, changed: { notes: null } }));
  expect(saved).toMatchObject({ name: 'Upper', crop: 'Wheat', notes: null });
});

test('what the assistant noted of a field is still about it once that has another name', async () => {
  const { id } = await saveField({ name: 'Bottom Field' });
  await addNote({ kind: 'fact', text: 'Floods', about: 'field', aboutName: 'bottom field' });
  await addNote({ kind: 'fact', text: 'Kick', about: 'group', aboutName: 'Bottom Field' });
  await wholeOrNot(() => saveEdits(id, { ...NO_EDITS, changed: { name: ' Long Acre ' } }));
  const about = (await notebookForTovo())?.notes.map((note) => `${note.about} ${note.note}`).sort();
  expect(about).toEqual(['field: Long Acre Floods', 'group: Bottom Field Kick']);
});

test('a hazard added and one removed here go into the list as it is by then', async () => {
  const field = await stored(wet, trough(1), trough());
  const shown = withEdits(field, NO_EDITS).hazards;
  const edits = removeHazard({ ...addHazard(NO_EDITS, 'Steep bank'), typed: ' Pylon ' }, shown[2]!, shown);
  // Meanwhile another phone marks the removed trough's place, and adds one more hazard.
  const theirs = [wet, trough(1), trough(2), { label: 'Spring', kind: 'source' }];
  await saveField({ id: field.id, hazards: JSON.stringify(theirs) });
  expect(hazardItems(await saveEdits(field.id, edits))).toEqual([
    wet,
    trough(1),
    { label: 'Spring', kind: 'source' },
    { label: 'Steep bank', kind: 'bank' },
    { label: 'Pylon', kind: 'power' },
  ]);
});

test('of two hazards that are alike each is removed by itself', async () => {
  const field = await stored(trough(), trough());
  const both = withEdits(field, NO_EDITS).hazards;
  const one = removeHazard(NO_EDITS, both[0]!, both);
  const left = withEdits(field, one).hazards;
  expect(left).toHaveLength(1);
  expect(withEdits(field, removeHazard(one, left[0]!, left)).hazards).toEqual([]);
  const added = addHazard(NO_EDITS, 'Bog');
  expect(removeHazard(added, added.added[0]!, added.added)).toEqual(NO_EDITS);
  expect(addTyped({ ...NO_EDITS, typed: '  ' })).toEqual(NO_EDITS);
});

test('a building keeps its hazards as bare labels, and those that have a place whole', async () => {
  const hazards = JSON.stringify(['Low door', trough(1)]);
  const { id } = await saveField({ name: 'Barn', kind: 'building', buildingType: 'clamp', hazards });
  const saved = await saveEdits(id, { ...addHazard(NO_EDITS, 'Tight turn'), changed: { buildingType: 'lagoon' } });
  expect(saved).toMatchObject({ buildingType: 'lagoon', capacityUnit: 'm³' });
  expect(JSON.parse(saved.hazards!)).toEqual(['Low door', trough(1), 'Tight turn']);
  await expect(saveEdits(id, { ...NO_EDITS, changed: { name: '' } })).rejects.toThrow('It needs a name');
});

test.each([
  [' ', 'The field needs a name'],
  [' big BARN', 'You’ve already got a field called that'],
])('the name “%s” is refused, and nothing is saved', async (name, title) => {
  await saveField({ name: 'Big barn', kind: 'building' });
  const { id } = await saveField({ name: 'Top' });
  const edits = { ...NO_EDITS, changed: { name, crop: 'Oats' } };
  await expect(saveEdits(id, edits)).rejects.toMatchObject({ words: [title, ''] });
  expect(await getField(id)).toMatchObject({ name: 'Top', crop: null });
  expect(await saveEdits(id, { ...edits, changed: { name: ' TOP ' } })).toMatchObject({ name: 'TOP' });
});

test('a field that is gone isn’t brought back, and without changes nothing is written', async () => {
  const field = await saveField({ name: 'Top' });
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect(await saveEdits(field.id, NO_EDITS)).toEqual(field);
  expect(notice).not.toHaveBeenCalled();
  await deleteField(field.id);
  await expect(saveEdits(field.id, { ...NO_EDITS, changed: { crop: 'Oats' } })).rejects.toThrow('gone');
  expect(await getField(field.id)).toBeNull();
});

test('what was typed while a save ran is still to be saved', () => {
  const saved = { ...addHazard(NO_EDITS, 'Bog'), changed: { name: 'Top', crop: 'Oats' } };
  const now = { ...addHazard(saved, 'Bank'), changed: { name: 'Top fie', crop: 'Oats' } };
  expect(since(saved, saved)).toEqual(NO_EDITS);
  expect(since(saved, now)).toEqual({ ...addHazard(NO_EDITS, 'Bank'), changed: { name: 'Top fie' } });
});

test.each([
  [{ crop: 'Oats', notes: 'Wet' }, { crop: 'Beans' }, { notes: 'Wet' }],
  [{ stockOutUntil: '2026-05-01' }, { stockOutUntil: '2026-05-10' }, {}],
  [{ stockOutUntil: '2026-05-20' }, { stockOutUntil: '2026-05-10' }, { stockOutUntil: '2026-05-20' }],
  [{ stockOutUntil: '2026-05-01' }, {}, { stockOutUntil: '2026-05-01' }],
])('of %j a record that set %j leaves %j to save', (changed, follows, left) =>
  expect(giveWay({ ...NO_EDITS, changed }, follows).changed).toEqual(left),
);
