import { decode, hexOf, isAboutAnimals, tagIn, textOf, weightWithTag, type Frame } from './frames';

/** What the weigh scale says, and who is told. */

export type ScaleState = {
  status: 'idle' | 'scanning' | 'connecting' | 'connected' | 'error';
  /** The scale's, also after it dropped or failed. */
  name?: string;
  error?: string;
};
/** A weight to the nearest half kilo; `how` says how it was read. */
export type ScaleReading = { kg: number; steady: boolean; how: string };
/** One frame as it came, for fault finding. */
export type RawFrame = { at: number; service: string; characteristic: string; hex: string; text: string };
export type ScaleListener = {
  onState?: (state: ScaleState) => void;
  onReading?: (reading: ScaleReading) => void;
  onTag?: (tag: string) => void;
  onRaw?: (frame: RawFrame) => void;
};

/** How many frames are kept, and how many of them a screen is given. */
const KEPT = 200;
const RECENT = 40;
/** A weight is steady above so many kilos, once it has kept within half a kilo for so many milliseconds. */
const LIGHTEST = 5;
const WANDER = 0.501; // what computers make of 100.6 - 100.1 is a little more than a half
const STEADY_AFTER = 1500;
/** After so many milliseconds without a weight nobody knows what stands on the scales. */
const SILENCE = 5000;
/** A tag that comes again within so many milliseconds is the same read. */
const SAME_READ = 3000;

const listeners = new Set<ScaleListener>();
const frames: RawFrame[] = [];
let state: ScaleState = { status: 'idle' };
let reading: ScaleReading | null = null;
let readAt = 0;
/** The first weight of a run that keeps near it. */
let anchor: { kg: number; since: number } | null = null;
let lastTag = { tag: '', at: 0 };

export const scaleState = () => state;
export const currentReading = () => reading;
/** Whether the current reading is an old one: a scale out of reach stays connected, and just says nothing more. */
export const isSilent = () => Date.now() - readAt > SILENCE;
/** The last 40 frames, oldest first. */
export const recentRaw = () => frames.slice(-RECENT);

/** Every frame that is kept, a line each. */
export const rawLog = () =>
  frames
    .map(({ at, characteristic, hex, text }) => {
      const time = new Date(at).toISOString().slice(11, 23);
      return `${time} ${characteristic.slice(0, 8)} [${hex}] "${text}"`;
    })
    .join('\n');

/** Gives a function that ends it. */
export function listen(listener: ScaleListener) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

const tell = (news: (listener: ScaleListener) => void) => [...listeners].forEach(news);

export function setState(next: ScaleState) {
  state = next;
  tell(({ onState }) => onState?.(next));
}

function setReading(kg: number, steady: boolean, how: string) {
  const next = { kg: Math.round(kg * 2) / 2 + 0, steady, how }; // + 0 makes a plain 0 of -0
  reading = next;
  readAt = Date.now();
  tell(({ onReading }) => onReading?.(next));
}

export function forgetReading() {
  anchor = null;
  reading = null;
}

/** For whoever begins to listen: the next tag is news, also where a reader has repeated it all the time. */
export const forgetTag = () => void (lastTag = { tag: '', at: 0 });

/** Takes one frame from the scale. */
export function feedBytes(service: string, characteristic: string, frame: Frame) {
  const now = Date.now();
  const raw = { at: now, service, characteristic, hex: hexOf(frame), text: textOf(frame) };
  frames.push(raw);
  if (frames.length > KEPT) frames.shift();
  tell(({ onRaw }) => onRaw?.(raw));
  if (!isAboutAnimals(service, characteristic)) return;

  const tag = tagIn(characteristic, frame);
  if (tag) return feedTag(tag, weightWithTag(frame), now);

  const weight = decode(characteristic, frame);
  if (!weight) return;
  const { kg, how } = weight;
  if (!anchor || isSilent() || Math.abs(kg - anchor.kg) > WANDER) anchor = { kg, since: now };
  setReading(kg, kg > LIGHTEST && (weight.steady ?? now - anchor.since >= STEADY_AFTER), how);
}

function feedTag(tag: string, kg: number | null, now: number) {
  const isNew = tag !== lastTag.tag || now - lastTag.at > SAME_READ;
  lastTag = { tag, at: now };
  if (isNew) tell(({ onTag }) => onTag?.(tag));
  if (kg !== null) setReading(kg, true, 'recorded with the tag');
}
