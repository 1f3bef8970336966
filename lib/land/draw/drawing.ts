import { gateOf, isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { hazardItems, isLineHazard, type HazardItem } from '@/lib/store/land/hazards';
import { cornersOf, measure, parseGeometry, type Outline, type Point } from '@/lib/store/land/outlines';
import { fewerCorners, redrawn } from './corners';

/** What the drawing screen's address says: `h` is a hazard's place in its field's list. */
export type DrawingParams = { id?: string; mode?: string; kind?: string; h?: string };

/** What is to be drawn, as it stood when the screen opened: what arrives from other phones mustn't move it. */
export type Job = {
  mode: 'area' | 'gate' | 'hazard' | 'line';
  /** The field or building that it's for; none while a new one is drawn, or a distance measured. */
  record: FieldRecord | null;
  building: boolean;
  /** The record's outline before. */
  outline: Outline | null;
  hazards: readonly HazardItem[];
  /** The one of them that is being placed. */
  hazard: HazardItem | null;
};

type Step = 'pick' | 'corners' | 'adjust' | 'name';

export type Drawing = {
  /** Places and lines know only `corners`: their points are tapped. */
  step: Step;
  /** The corners of an outline, each once; the points of a line; or one place. */
  points: readonly Point[];
  /** The outlines before each drag. */
  earlier: readonly (readonly Point[])[];
  /** The outline was found on the map, not tapped. */
  found: boolean;
  /** Fingers move the map, and not the corners. */
  moving: boolean;
  /** The tapped point whose outline is being fetched. */
  asking: Point | null;
};

const MODES: readonly string[] = ['gate', 'hazard', 'line'] satisfies Job['mode'][];
const MOST_UNDO = 40;

/** Null where the field or building isn't among those on the map. */
export function jobOf({ id, mode, kind, h }: DrawingParams, land: readonly FieldRecord[]): Job | null {
  const record = land.find((row) => row.id === id) ?? null;
  if (id && !record) return null;
  const hazards = record ? hazardItems(record) : [];
  return {
    mode: MODES.includes(mode ?? '') ? (mode as Job['mode']) : 'area',
    record,
    building: record ? isBuilding(record) : kind === 'building',
    outline: record && parseGeometry(record),
    hazards,
    hazard: (mode === 'hazard' && h && hazards[Number(h)]) || null,
  };
}

export const shapeOf = ({ mode, hazard }: Job) =>
  mode === 'hazard' ? (isLineHazard(hazard?.kind ?? 'other') ? 'line' : 'point') : mode === 'gate' ? 'point' : mode;

export function begin(job: Job): Drawing {
  const points = pointsBefore(job);
  const step = job.mode !== 'area' ? 'corners' : !job.record ? 'pick' : points.length ? 'adjust' : 'corners';
  return { step, points, earlier: [], found: false, moving: false, asking: null };
}

function pointsBefore(job: Job): readonly Point[] {
  const { mode, record, outline, hazard } = job;
  if (mode === 'gate') {
    const gate = record && gateOf(record);
    return gate ? [gate] : [];
  }
  if (mode === 'hazard') {
    const points = hazard?.line?.length ? hazard.line : hazard?.at ? [hazard.at] : [];
    return shapeOf(job) === 'point' ? points.slice(0, 1) : points;
  }
  const corners = outline ? cornersOf(outline) : [];
  return corners.length < 3 ? [] : corners;
}

/** The next step. An outline that is still being fetched is no longer wanted. */
export const goTo = (was: Drawing, step: Step): Drawing => ({ ...was, step, moving: false, asking: null });

/** A tap on the map. */
export function tapped(job: Job, was: Drawing, point: Point): Drawing {
  if (was.step === 'pick') return was.asking ? was : { ...was, asking: point };
  if (was.step !== 'corners') return was;
  return { ...was, points: shapeOf(job) === 'point' ? [point] : [...was.points, point] };
}

/** The outline that came for the tapped point; where there is none, its corners are tapped. */
export function outlineFound({ building }: Job, was: Drawing, outline: Outline | null): Drawing {
  if (!outline) return goTo(was, 'corners');
  const corners = cornersOf(outline);
  const points = building ? corners : fewerCorners(corners);
  return { ...goTo(was, 'adjust'), points, earlier: [], found: true };
}

/** A corner is about to be dragged. */
export const dragBegins = (was: Drawing): Drawing => ({
  ...was,
  earlier: [...was.earlier, was.points].slice(-MOST_UNDO),
});

/** The outlines that can be had back: a corner that was only touched changed nothing. */
export const earlierOf = ({ points, earlier }: Drawing) => earlier.filter((before) => before !== points);

/** Takes back the last drag; while points are tapped, the last one. */
export function undone(was: Drawing): Drawing {
  if (was.step === 'corners') return { ...was, points: was.points.slice(0, -1) };
  const earlier = earlierOf(was);
  return { ...was, points: earlier.at(-1) ?? was.points, earlier: earlier.slice(0, -1) };
}

/** Lets the farmer pick anew. */
export const startAgain = (was: Drawing): Drawing => ({
  ...goTo(was, 'pick'),
  points: [],
  earlier: [],
  found: false,
});

/** Where Back leads; null where it leaves the screen. Corners that were tapped one by one stay. */
export function stepBack(job: Job, was: Drawing): Drawing | null {
  if (was.step === begin(job).step) return null;
  if (was.step === 'name') return goTo(was, 'adjust');
  if (was.step === 'corners') return goTo(was, 'pick');
  return was.found ? startAgain(was) : { ...goTo(was, 'corners'), earlier: [] };
}

/** Whether something was drawn that leaving would lose. A distance is only measured, and what names no hazard kept nowhere. */
export function isUnsaved(job: Job, { points }: Drawing) {
  const isKept = job.mode !== 'line' && (job.mode !== 'hazard' || job.hazard !== null);
  return isKept && points.length > 0 && String(points) !== String(pointsBefore(job));
}

/** The whole outline with what is drawn; null before there are three corners. */
export const outlineNow = ({ mode, outline }: Job, { points }: Drawing) =>
  mode === 'area' && points.length >= 3 ? redrawn(outline, points) : null;

export function measured(job: Job, drawing: Drawing) {
  const outline = outlineNow(job, drawing);
  return outline ? measure(outline) : { areaHa: 0, perimeterM: 0 };
}

/** What the button of what is drawn leads to. */
export function finished(job: Job, { step, points }: Drawing): 'stay' | 'leave' | 'save' | Step | { say: string } {
  const { mode, record, hazard } = job;
  const count = points.length;
  if (mode === 'line') return 'leave';
  if (mode === 'gate') return record && count ? 'save' : 'stay';
  if (mode === 'hazard') {
    if (!hazard) return 'leave';
    if (shapeOf(job) === 'line') return count < 2 ? { say: 'Tap at least two points along it' } : 'save';
    return count ? 'save' : { say: 'Tap where it is' };
  }
  if (count < 3) return { say: 'Tap at least three corners' };
  return step === 'corners' ? 'adjust' : record ? 'save' : 'name';
}
