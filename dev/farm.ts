import { write, type Db } from '@/lib/store/db';
import { insertAll } from '@/lib/store/rows';
import { TABLE_NAMES } from '@/lib/store/schema';
import { makeBreeding } from './farm/breeding';
import { makeHerd } from './farm/herd';
import { makeLand } from './farm/land';
import { maker, type Rows } from './farm/maker';
import { makeMedicineBook } from './farm/medicines';
import { makeBooks } from './farm/money';
import { makeYard } from './farm/yard';

export type FarmOptions = {
  /** The day that everything is told from, so that the same deadlines are always due. */
  today: string;
  seed?: number;
  /** Cattle on the ground. All else is in proportion, with the history of some eight years. */
  cattle?: number;
  /** What the rows' ids begin with. */
  prefix?: string;
};

/**
 * As big as farms come: 12,000 animals ever, 80,000 events, 25,000 treatments, 8,000 bills and receipts. A browser takes
 * them in within seconds; its private windows, which the walks open, are twenty times slower at it.
 */
export const BIG = 1500;

/** A made-up mixed farm of any size, the same from the same seed: every table's rows. */
export function makeFarm({ today, seed = 1, cattle = 60, prefix }: FarmOptions): Rows {
  const farm = maker(seed, today, cattle, prefix);
  makeHerd(farm);
  makeBreeding(farm);
  makeMedicineBook(farm);
  makeBooks(farm);
  makeLand(farm);
  makeYard(farm);
  return farm.rows;
}

/** How many rows one statement writes. */
const SLICE = 2000;

/** Writes a made-up farm into the open database. */
export const fillFarm = (options: FarmOptions, open?: Db) =>
  write(async (db) => {
    const rows = makeFarm(options);
    for (const table of TABLE_NAMES)
      for (let from = 0; from < rows[table].length; from += SLICE)
        await insertAll(db, table, rows[table].slice(from, from + SLICE));
    return rows;
  }, open);
