import { selectOne } from '@/lib/store/db';
import { fallenStock } from '@/lib/store/herd/reports';
import { inputsWaiting } from '@/lib/store/land/cropInputs';
import { withoutCollector } from './fallenStock';
import type { RecordKind } from './kinds';
import { buildRegister } from './register';

export type RecordsOverview = {
  counts: Record<RecordKind, number>;
  /** Treatments without who gave them, or without why. */
  missingWho: number;
  /** Deaths without a collector. */
  noCollector: number;
  /** Those among them that had to be tested for BSE. */
  bse: number;
  /** Seeds, fertilisers and sprays on e-mailed bills that the farmer hasn't approved. */
  waiting: number;
};

const count = (from: string) => `(SELECT COUNT(*) FROM ${from})`;
const input = (kind: string) => count(`crop_inputs WHERE confirmed IS NOT 0 AND kind = '${kind}'`);
const COUNTED = {
  administration: count('treatments'),
  purchase: count('medicine_purchases'),
  disposal: count('medicine_disposals'),
  visitors: count('visitors'),
  tickets: count(`receipts WHERE category IN ('feed', 'fuel')`),
  seed: input('seed'),
  fertiliser: input('fertiliser'),
  spray: input('spray'),
  missingWho: count(`treatments WHERE TRIM(COALESCE(administeredBy, '')) = '' OR TRIM(COALESCE(reason, '')) = ''`),
};
const COUNTS = `SELECT ${Object.entries(COUNTED).map(([name, sql]) => `${sql} AS ${name}`)}`;

/** How many entries each assurance record has, and what an assessor would miss in them. */
export async function recordsOverview(): Promise<RecordsOverview> {
  const [counted, inputs, deaths, register] = await Promise.all([
    selectOne<Record<keyof typeof COUNTED, number>>(undefined, COUNTS),
    inputsWaiting(),
    fallenStock(),
    buildRegister(),
  ]);
  const { missingWho, ...counts } = counted!;
  const uncollected = withoutCollector(deaths);
  return {
    counts: { ...counts, fallen: deaths.length, register: register.rows.length },
    missingWho,
    noCollector: uncollected.length,
    bse: uncollected.filter(({ needsBseSampling }) => needsBseSampling).length,
    waiting: inputs.seed + inputs.fertiliser + inputs.spray,
  };
}
