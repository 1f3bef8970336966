import { readAmount } from '@/lib/base/readNumber';
import { Told } from '@/lib/device/dialogs';
import { save } from '@/lib/store/db';
import { buildingTypeOf, type BuildingType } from '@/lib/store/land/buildings';
import { getField, nameTaken, saveField, type FieldRecord, type LandUse } from '@/lib/store/land/fields';
import { findHazard, hazardItems, type HazardItem } from '@/lib/store/land/hazards';
import { outlineNow, shapeOf, type Drawing, type Job } from './drawing';
import { isFetched } from './drawingWords';

/** What the farmer says of a new field or building once it is drawn. */
export type Naming = { name: string; landUse: LandUse; buildingType: BuildingType; capacity: string };

export const newNaming: Naming = { name: '', landUse: 'grazing', buildingType: 'cattle_shed', capacity: '' };

/** Puts a new field or building on the map. */
export const saveNew = (job: Job, drawing: Drawing, { name, landUse, buildingType, capacity }: Naming) =>
  save(async (db) => {
    if (await nameTaken(name, undefined, db)) {
      throw new Told(
        'You’ve already got a field called that',
        'Two with the same name is how the wrong one gets done.',
      );
    }
    const outline = { name: name.trim(), geometry: JSON.stringify(outlineNow(job, drawing)) };
    if (!job.building) {
      return saveField({ ...outline, source: isFetched(job, drawing) ? 'ftw' : 'drawn', landUse }, db);
    }
    const { unit } = buildingTypeOf(buildingType);
    const holds = unit ? readAmount(capacity) : 0; // without a unit there is no box for it
    return saveField(
      {
        ...outline,
        source: 'drawn',
        kind: 'building',
        buildingType,
        capacity: holds > 0 ? holds : null,
        capacityUnit: unit,
      },
      db,
    );
  });

/** Stores what was drawn on a field or building, and nothing else: another phone may have changed the rest meanwhile. */
export const saveDrawn = (job: Job, drawing: Drawing) =>
  save(async (db) => {
    const stored = await getField(job.record!.id, db);
    if (!stored) throw new Told(`${job.record!.name} is gone`, 'Another phone took it off the map.');
    await saveField({ id: stored.id, ...drawnOn(stored, job, drawing) }, db);
  });

function drawnOn(stored: FieldRecord, job: Job, drawing: Drawing): Partial<FieldRecord> {
  const [place] = drawing.points;
  if (job.mode === 'gate') return { gateLng: place![0], gateLat: place![1] };
  if (job.mode === 'hazard') return { hazards: JSON.stringify(placed(hazardItems(stored), job, drawing)) };
  return {
    geometry: JSON.stringify(outlineNow(job, drawing)),
    source: stored.source === 'rpa' ? 'rpa' : 'drawn',
  };
}

/** The hazards as they stand by now, with the drawn one in its place. */
function placed(stored: HazardItem[], job: Job, { points }: Drawing): HazardItem[] {
  const { hazard, hazards } = job;
  const item = findHazard(hazard!, hazards, stored);
  if (!item) throw new Told(`${hazard!.label} is gone`, 'Another phone took it off this field’s list.');
  const { line: _line, at: _at, ...rest } = item;
  const place = shapeOf(job) === 'line' ? { line: [...points] } : { at: points[0] };
  return stored.map((one) => (one === item ? { ...rest, ...place } : one));
}
