import { medicineDisposals, medicinePurchases } from '@/lib/store/health/medicines';
import { medicineBook } from '@/lib/store/health/treatments';
import { listVisitors } from '@/lib/store/health/visitors';
import { fallenStock } from '@/lib/store/herd/reports';
import { cropInputs } from '@/lib/store/land/cropInputs';
import { isTicket, listReceipts } from '@/lib/store/money/receipts';
import { cellsOf, COLUMNS, countGaps, type Cell, type RecordRows } from './columns';
import type { RecordKind } from './kinds';
import { buildRegister } from './register';
import { areTogether, groupSheepDoses } from './sheepDoses';

type Named = {
  /** That of the row it was made of. */
  id: string;
  title: string;
  /** The one animal that it is about. */
  animalId?: string | null;
};

/** A record's line on the screen. */
export type RecordEntry = Named & { gaps: number; fields: () => Cell[] };

/** Where a record's lines come from, in their order. */
export const ROWS: { [Kind in RecordKind]: () => Promise<RecordRows[Kind][]> } = {
  purchase: () => medicinePurchases(),
  disposal: () => medicineDisposals(),
  visitors: () => listVisitors(),
  tickets: async () => (await listReceipts()).filter(isTicket),
  administration: async () => groupSheepDoses(await medicineBook()),
  fallen: () => fallenStock(),
  seed: () => cropInputs('seed'),
  fertiliser: () => cropInputs('fertiliser'),
  spray: () => cropInputs('spray'),
  register: async () => (await buildRegister()).rows,
};

const byProduct = ({ id, product }: { id: string; product: string }): Named => ({ id, title: product });

const NAMED: { [Kind in RecordKind]: (row: RecordRows[Kind]) => Named } = {
  purchase: byProduct,
  disposal: byProduct,
  visitors: ({ id, name }) => ({ id, title: name }),
  tickets: ({ id, supplier }) => ({ id, title: supplier }),
  administration: (treatment) => {
    const { id, animalTag, headCount, product } = treatment;
    return { id, title: `${areTogether(treatment) ? `${headCount} sheep` : animalTag} — ${product}` };
  },
  fallen: ({ reportId, animalId, animalTag }) => ({ id: reportId, title: animalTag, animalId }),
  seed: byProduct,
  fertiliser: byProduct,
  spray: byProduct,
  register: ({ no, tag }) => ({ id: `${no}`, title: tag }),
};

/** A record's lines as the screen shows them. A long one has few in view: a line's fields are made when it is drawn. */
export async function recordEntries<Kind extends RecordKind>(kind: Kind): Promise<RecordEntry[]> {
  const columns = COLUMNS[kind];
  return (await ROWS[kind]()).map((row) => ({
    ...NAMED[kind](row),
    gaps: countGaps(columns, row),
    fields: () => cellsOf(columns, row),
  }));
}
