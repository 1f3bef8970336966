import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { restOf } from './corners';
import { shapeOf, type Drawing, type Job } from './drawing';

/** The fields and buildings that show while something is drawn over them; of what is being redrawn, the parts that stay. */
export function landUnder({ mode, record, outline }: Job, land: readonly FieldRecord[]) {
  const redrawing = mode === 'area' ? record : null;
  const others = land.filter(({ id }) => id !== redrawing?.id);
  const rest = redrawing && outline && restOf(outline);
  const fields = others.filter((row) => !isBuilding(row));
  return {
    buildings: others.filter(isBuilding),
    fields: rest ? [...fields, { ...redrawing, name: '', geometry: JSON.stringify(rest) }] : fields,
  };
}

/** The drawing as the map takes it: a single place is a pin. */
export function onMap(job: Job, { step, points }: Drawing) {
  const label = job.mode === 'gate' ? 'Gate' : (job.hazard?.label ?? '');
  const isPlace = shapeOf(job) === 'point';
  return {
    draft: isPlace || step === 'pick' ? [] : points,
    pins: isPlace ? points.map((at) => ({ at, label })) : [],
    hazards: job.hazards.filter((hazard) => hazard !== job.hazard),
  };
}
