import { readObject } from '@/lib/base/json';
import { save, select, selectOne, type Db } from '@/lib/store/db';
import { id, nowIso } from '@/lib/store/ids';
import { forgetRow, replace } from '@/lib/store/rows';
import { TABLES, type Row } from '@/lib/store/schema';
import type { BuildingType } from './buildings';
import type { FieldEvent, FieldEventDetails } from './fieldEvents';
import { measure, parseGeometry, type Point } from './outlines';

export const LAND_USES = [
  { key: 'grazing', label: 'Grazing' },
  { key: 'silage', label: 'Silage' },
  { key: 'hay', label: 'Hay' },
  { key: 'crop', label: 'Crop' },
  { key: 'mixed', label: 'Grazing and cutting' },
  { key: 'other', label: 'Other' },
] as const;
export type LandUse = (typeof LAND_USES)[number]['key'];

export const SOILS = ['Heavy (clay)', 'Medium (loam)', 'Light (sandy)', 'Shallow (over rock)', 'Peaty'] as const;
export type SoilType = (typeof SOILS)[number];

/** Where an outline came from: drawn, found by tapping the map, the land register, or a file. */
export type FieldSource = 'drawn' | 'ftw' | 'rpa' | 'import';

/** A field or a building. */
export type FieldRecord = Row<
  'fields',
  {
    source: FieldSource | null;
    landUse: LandUse | null;
    soil: SoilType | null;
    kind: 'field' | 'building' | null;
    buildingType: BuildingType | null;
  }
>;

const COLUMNS = Object.keys(TABLES.fields) as (keyof FieldRecord)[];

export const isBuilding = ({ kind }: Pick<FieldRecord, 'kind'>) => kind === 'building';

const WHICH = { field: "kind IS NOT 'building'", building: "kind = 'building'", all: 'TRUE' };

/** By name. Archived ones are left out unless asked for. */
export const listFields = (archived = false, which: keyof typeof WHICH = 'field', open?: Db) =>
  select<FieldRecord>(
    open,
    `SELECT * FROM fields WHERE ${WHICH[which]} ${archived ? '' : 'AND IFNULL(archived, 0) = 0'}
     ORDER BY name COLLATE NOCASE`,
  );

export const listBuildings = (open?: Db) => listFields(false, 'building', open);

/** What the fields cover together; one that wasn't measured adds nothing. */
export const hectaresOf = (fields: readonly Pick<FieldRecord, 'areaHa'>[]) =>
  fields.reduce((sum, { areaHa }) => sum + (areaHa ?? 0), 0);

/** Where a field is entered; null where nobody marked it. */
export const gateOf = ({ gateLng, gateLat }: Pick<FieldRecord, 'gateLng' | 'gateLat'>): Point | null =>
  gateLng === null || gateLat === null ? null : [gateLng, gateLat];

export const getField = async (fieldId: string, open?: Db) =>
  (await selectOne<FieldRecord>(open, 'SELECT * FROM fields WHERE id = ?', fieldId)) ?? null;

/** Stores what is given of a field or building over what is known of it. A new outline is measured. */
export const saveField = (given: Partial<FieldRecord>, open?: Db) =>
  save(async (db) => {
    const stored = given.id ? await getField(given.id, db) : null;
    const columns = COLUMNS.map((column) => [
      column,
      given[column] === undefined ? (stored?.[column] ?? null) : given[column],
    ]);
    const field: FieldRecord = {
      ...Object.fromEntries(columns),
      id: given.id ?? id(),
      createdAt: stored?.createdAt ?? given.createdAt ?? nowIso(),
    };
    const outline = given.geometry !== undefined || field.areaHa === null ? parseGeometry(field) : null;
    if (outline) Object.assign(field, measure(outline));
    await replace(db, 'fields', field);
    return field;
  }, open);

/** What was recorded on it stays, with its name. */
export const deleteField = (fieldId: string, open?: Db) =>
  save(async (db) => {
    await leaveNames([fieldId], db);
    await forgetRow('fields', fieldId, db);
  }, open);

/** Writes the names of fields into their records before they go, whoever deletes them: an assessor asks where was sprayed. */
export const leaveNames = (fieldIds: readonly string[], db: Db) =>
  db.run(
    `UPDATE field_events SET details = json_insert(IIF(json_valid(details), details, '{}'), '$.field', fields.name)
     FROM fields WHERE fields.id = fieldId AND fieldId IN (SELECT value FROM json_each(?))`,
    JSON.stringify(fieldIds),
  );

/** What the field of a record was called, where that was deleted. */
export function nameLeftIn({ details }: Pick<FieldEvent, 'details'>) {
  const { field } = readObject<FieldEventDetails>(details);
  return typeof field === 'string' ? field : '';
}

/** Whether another field or building has a name already. */
export async function nameTaken(name: string, exceptId?: string, open?: Db) {
  const tidy = (text: string) => text.trim().toLowerCase();
  const others = await select<Pick<FieldRecord, 'id' | 'name'>>(
    open,
    'SELECT id, name FROM fields WHERE IFNULL(archived, 0) = 0',
  );
  return others.some((other) => other.id !== exceptId && tidy(other.name) === tidy(name));
}
