import { areaText, lengthText } from '@/lib/store/land/areaUnit';
import { lengthM } from '@/lib/store/land/outlines';
import { measured, shapeOf, type Drawing, type Job } from './drawing';

/** Above this an outline that was fetched may well be of two fields. */
const BIG_HA = 15;

/** The screen's title. */
export function drawingTitle({ mode, record, building, hazard }: Job) {
  if (mode === 'hazard') return hazard?.label ?? 'Hazard';
  if (mode === 'line') return 'Measure';
  if (mode === 'gate') return 'Where’s the gate?';
  return record?.name ?? (building ? 'Add a shed or store' : 'Add a field');
}

/** How large the drawing is. A shed's acres would begin with 0.0. */
export function sizeOf(job: Job, drawing: Drawing) {
  const { areaHa } = measured(job, drawing);
  return job.building ? `${Math.round(areaHa * 10_000)} m²` : areaText(areaHa);
}

const join = (...parts: string[]) => parts.filter(Boolean).join(' · ');

/** What the banner over the map says: what to do now, and how large or long the drawing is so far. */
export function bannerMain(job: Job, drawing: Drawing) {
  const { mode, building, hazard } = job;
  const { step, points, moving, asking } = drawing;
  const length = points.length >= 2 ? lengthText(lengthM(points)) : '';
  if (mode === 'gate') return 'Tap where the gate is';
  if (mode === 'line') return length || 'Tap along the hedge or fence';
  if (mode === 'hazard') {
    const label = hazard?.label.toLowerCase();
    if (label === undefined) return '';
    return shapeOf(job) === 'line' ? join(`Tap along the ${label}`, length) : `Tap where the ${label} is`;
  }
  if (step === 'pick' && asking) return building ? 'Finding the building…' : 'Finding the field…';
  if (step === 'pick') return building ? 'Tap the shed or store' : 'Tap inside the field';
  const size = points.length < 3 ? '' : sizeOf(job, drawing);
  if (step === 'corners')
    return size || join(`Tap each corner of the ${building ? 'building' : 'field'}`, `${points.length} so far`);
  return moving ? 'Move or zoom the map' : join('Drag a corner to fit', size);
}

/** The line below, in smaller print. */
export function bannerSub(job: Job, drawing: Drawing) {
  const { mode, building } = job;
  const { step, moving } = drawing;
  if (mode !== 'area') return '';
  if (step === 'pick')
    return building ? 'Its outline comes in where the map knows it' : 'Its outline comes in ready to adjust';
  if (step !== 'adjust' || moving) return '';
  return isFetched(job, drawing) && measured(job, drawing).areaHa > BIG_HA
    ? 'Big — if it’s taken in two fields, drag the corners in or tap the corners yourself'
    : 'Pull a small ring to add a corner';
}

/** Whether the outline came from the service host; a building's comes from the street map. */
export const isFetched = ({ building }: Job, { found }: Drawing) => found && !building;

/** Whom an outline comes from that isn't our own. */
export const bannerCredit = (job: Job, drawing: Drawing) =>
  drawing.step === 'adjust' && isFetched(job, drawing) ? 'Outline from Fields of The World · CC BY 4.0' : '';

export const noOutline = (building: boolean) =>
  building
    ? (['No outline for that building', 'Tap its corners instead.'] as const)
    : (['No outline for that field', 'Tap its corners instead — it takes a minute.'] as const);

export const NOT_FETCHED = ['Couldn’t fetch the outline', 'No signal? Tap its corners instead.'] as const;
