import { Told } from '@/lib/device/dialogs';
import { write, type Db } from '@/lib/store/db';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import { getField, isBuilding, nameTaken, saveField, type FieldRecord } from '@/lib/store/land/fields';
import { findHazard, hazardItems, hazardKind, type HazardItem } from '@/lib/store/land/hazards';
import { renameInNotes } from '@/lib/store/talk/notebook';

/** A field's own page lets these be changed, and a building's. */
type Changeable = Pick<
  FieldRecord,
  'name' | 'landUse' | 'crop' | 'soil' | 'notes' | 'stockOutUntil' | 'buildingType' | 'capacity' | 'fillPct'
>;

/** What the farmer has changed of a field or building and not saved yet. It lies over what is stored by now. */
export type FieldEdits = {
  changed: Partial<Changeable>;
  added: readonly HazardItem[];
  removed: readonly { hazard: HazardItem; among: readonly HazardItem[] }[];
  /** A hazard that is being typed in. */
  typed: string;
};

export const NO_EDITS: FieldEdits = { changed: {}, added: [], removed: [], typed: '' };

export const isEdited = ({ changed, added, removed, typed }: FieldEdits) =>
  Object.keys(changed).length + added.length + removed.length > 0 || typed.trim() !== '';

/** The hazards that are offered without typing. */
export const HAZARD_PRESETS = [
  'Power line',
  'Wet spot',
  'Steep bank',
  'Water trough',
  'Stream or ditch',
  'Spring, well or borehole',
  'Electric fence',
  'Stock in the next field',
] as const;

export const addHazard = (edits: FieldEdits, label: string): FieldEdits => ({
  ...edits,
  added: [...edits.added, { label, kind: hazardKind(label) }],
});

/** Adds the hazard that was typed, if there is one. */
export const addTyped = (edits: FieldEdits): FieldEdits => ({
  ...(edits.typed.trim() ? addHazard(edits, edits.typed.trim()) : edits),
  typed: '',
});

/** `among` are the hazards that the farmer sees. */
export const removeHazard = (edits: FieldEdits, hazard: HazardItem, among: readonly HazardItem[]): FieldEdits =>
  edits.added.includes(hazard)
    ? { ...edits, added: edits.added.filter((other) => other !== hazard) }
    : { ...edits, removed: [...edits.removed, { hazard, among }] };

function hazardsWith({ added, removed }: FieldEdits, stored: readonly HazardItem[]) {
  const kept = removed.reduce((left, { hazard, among }) => {
    const gone = findHazard(hazard, among, left);
    return left.filter((other) => other !== gone);
  }, stored);
  return [...kept, ...added];
}

/** The field as it would be saved now, and its hazards. */
export const withEdits = (field: FieldRecord, edits: FieldEdits) => ({
  field: { ...field, ...edits.changed },
  hazards: hazardsWith(edits, hazardItems(field)),
});

const GONE = ['It’s gone from your map', 'It was deleted on another phone, so nothing was saved.'] as const;

export async function fieldToChange(id: string, db: Db) {
  const field = await getField(id, db);
  if (!field) throw new Told(...GONE);
  return field;
}

/** Saves what was changed, and nothing else: other phones may have changed the rest. Gives the field as it is then. */
export const saveEdits = (id: string, unsaved: FieldEdits, open?: Db) =>
  write(async (db) => {
    const stored = await fieldToChange(id, db);
    if (!isEdited(unsaved)) return stored;
    const edits = addTyped(unsaved);
    const { changed, added, removed } = edits;
    const building = isBuilding(stored);
    const [it, one] = building ? ['It', 'something'] : ['The field', 'a field'];
    const name = changed.name?.trim();
    if (name === '') throw new Told(`${it} needs a name`, '');
    if (name && (await nameTaken(name, id, db))) throw new Told(`You’ve already got ${one} called that`, '');
    if (name && name !== stored.name) await renameInNotes(stored.name, name, db);
    const hazards = hazardsWith(edits, hazardItems(stored));
    const given = {
      ...changed,
      id,
      name,
      hazards: added.length + removed.length ? JSON.stringify(building ? hazards.map(bare) : hazards) : undefined,
      capacityUnit: building ? buildingTypeOf({ ...stored, ...changed }.buildingType).unit : undefined,
    };
    return saveField(given, db);
  }, open);

/** A building's hazards are bare labels, but for those that have a place. */
const bare = (hazard: HazardItem) => (hazard.at || hazard.line ? hazard : hazard.label);

/** What was changed since these edits were saved. */
export const since = (saved: FieldEdits, { changed, added, removed, typed }: FieldEdits): FieldEdits => ({
  changed: Object.fromEntries(
    Object.entries(changed).filter(([column, value]) => value !== saved.changed[column as keyof Changeable]),
  ),
  added: added.filter((hazard) => !saved.added.includes(hazard)),
  removed: removed.filter((one) => !saved.removed.includes(one)),
  typed: typed === saved.typed ? '' : typed,
});

/**
 * A record has set these on the field, and what was changed of the same here gives way: all but a later day until which
 * stock is to be kept out.
 */
export function giveWay(edits: FieldEdits, { crop, stockOutUntil }: Partial<FieldRecord>): FieldEdits {
  const changed = { ...edits.changed };
  if (crop) delete changed.crop;
  if (stockOutUntil && (changed.stockOutUntil ?? '') < stockOutUntil) delete changed.stockOutUntil;
  return { ...edits, changed };
}
