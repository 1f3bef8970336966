import type { CropInputKind } from '@/lib/store/land/cropInputs';

/** The records that an assurance assessor asks to see. None is stored: each is drawn from the farm's own. */
export const RECORD_LABEL = {
  purchase: 'Medicine Purchase Record',
  disposal: 'Medicine Disposal Record',
  visitors: 'Visitor Book',
  tickets: 'Feed & Fuel Tickets',
  register: 'Holding Register',
  administration: 'Medicine Administration Record',
  fallen: 'Fallen Stock Record',
  seed: 'Seed Purchase Record',
  fertiliser: 'Fertiliser Purchase Record',
  spray: 'Spray Purchase Record',
} as const;

export type RecordKind = keyof typeof RECORD_LABEL;

const FIRST = { seed: 'Seed', fertiliser: 'Fertiliser', spray: 'Product' } as const;

export const isInputKind = (kind: RecordKind): kind is CropInputKind => kind in FIRST;

/** What the column with a crop input's product is headed. */
export const INPUT_RECORD_FIRST = (kind: CropInputKind) => FIRST[kind];
