import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BIG, type FarmOptions } from '@/dev/farm';
import { todayIso } from '@/lib/base/days';
import type { Handle } from '@/lib/device/sqlite';
import { between } from '@/lib/device/sqlite.node';
import { leaveDb } from '@/lib/store/db';
import { tell, timed } from './measure';

let file!: Handle;

/** Makes the biggest farm in a file of its own, and works on it with nothing kept of what that saves. */
export async function onBigFarm<Made, T>(make: (farm: FarmOptions) => Promise<Made>, work: (made: Made) => Promise<T>) {
  tell('making the biggest farm');
  let keep = true;
  between.put = (opened) => {
    file = opened;
    // Taken back, so that every run of a save finds the same farm.
    const run: Handle['run'] = (sql, ...values) => opened.run(sql === 'COMMIT' && !keep ? 'ROLLBACK' : sql, ...values);
    return { all: opened.all, run };
  };
  const home = (process.env.TAVREL_HOME = mkdtempSync(join(tmpdir(), 'tavrel-')));
  leaveDb();
  const made = await make({ today: todayIso(), cattle: BIG });
  keep = false;
  const result = await work(made);
  rmSync(home, { recursive: true });
  return result;
}

/** The least that reading these rows can take: each kind in one statement, which is told where they lie. */
export async function bareReads(...needed: string[]) {
  const reads: (() => Promise<unknown>)[] = [];
  for (const rows of needed) {
    const found = await file.all<{ id: number }>(`SELECT rowid AS id FROM ${rows}`);
    const ids = JSON.stringify(found.map(({ id }) => id));
    const sql = `SELECT * FROM ${rows.split(' ')[0]} WHERE rowid IN (SELECT value FROM json_each(?))`;
    reads.push(() => file.all(sql, ids));
  }
  return timed(async () => {
    for (const read of reads) await read();
  });
}
