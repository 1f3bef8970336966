import { readList } from '@/lib/base/json';
import { isSame } from '@/lib/base/same';
import { isPoint, type Point } from './outlines';

/** What to watch out for on a field: a line has `line`, a single place `at`. */
export type HazardItem = { label: string; kind: HazardKind; line?: Point[]; at?: Point };
export type HazardKind = 'power' | 'source' | 'water' | 'trough' | 'wet' | 'bank' | 'electric' | 'other';

/** The first kind with a word that stands anywhere in the label is the hazard's. */
const KIND_WORDS: readonly [HazardKind, RegExp][] = [
  ['power', /power|overhead|cable|pylon/],
  ['source', /spring|well|borehole/],
  ['water', /stream|ditch|river|brook|watercourse|pond|drain/],
  ['trough', /trough/],
  ['wet', /wet|bog|soft|marsh/],
  ['bank', /bank|steep|slope|drop/],
  ['electric', /electric/],
];

export const hazardKind = (label: string): HazardKind =>
  KIND_WORDS.find(([, words]) => words.test(label.toLowerCase()))?.[0] ?? 'other';

/** Whether a hazard is drawn as a line; the others are placed as points. */
export const isLineHazard = (kind: HazardKind) => kind === 'power' || kind === 'water' || kind === 'electric';

/** The metres around a hazard within which nothing may be spread. */
export const NO_SPREAD_M: { readonly [Kind in HazardKind]?: number } = { water: 10, source: 50 };

type Hazardous = { hazards: string | null };

/** A row's hazards, which may be stored as bare labels. One whose place doesn't read has none. */
export const hazardItems = ({ hazards }: Hazardous): HazardItem[] =>
  readList<string | Partial<HazardItem> | null>(hazards).flatMap((stored) => {
    const item = typeof stored === 'string' ? { label: stored } : stored;
    if (!item || typeof item !== 'object') return [];
    const { at, line, ...rest } = item;
    const label = String(rest.label ?? '');
    const place = { ...(isPoint(at) && { at }), ...(Array.isArray(line) && line.every(isPoint) && { line }) };
    return [{ ...rest, label, kind: rest.kind || hazardKind(label), ...place }];
  });

export const hazardsOf = (row: Hazardous) => hazardItems(row).map(({ label }) => label);

/**
 * Finds one of the hazards that a screen showed in a field's list as it is by now. They have no ids: where another phone
 * has marked its place since, it's the one of its name that wasn't shown.
 */
export const findHazard = (hazard: HazardItem, shown: readonly HazardItem[], now: readonly HazardItem[]) =>
  now.find((one) => isSame(one, hazard)) ??
  now.find((one) => one.label === hazard.label && !shown.some((other) => isSame(one, other)));
