import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BIG } from '@/dev/farm';
import { farmWithSaves } from '@/dev/saves';
import { todayIso } from '@/lib/base/days';
import type { Handle, Value } from '@/lib/device/sqlite';
import { between } from '@/lib/device/sqlite.node';
import { leaveDb } from '@/lib/store/db';
import { tbStatus } from '@/lib/store/health/tb';
import { activeWithdrawals, milkWithdrawals, redosesDue } from '@/lib/store/health/withdrawals';
import { herdCounts, listAnimals } from '@/lib/store/herd/animals';
import { bullDeadlines, currentStandstill, passportDeadlines, thirtyMonthDeadlines } from '@/lib/store/herd/deadlines';
import {
  cattleNeedingType,
  heifersAwaitingDecision,
  recentGroupMoves,
  upcomingGroupMoves,
} from '@/lib/store/herd/groups';
import { passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { dueBills } from '@/lib/store/money/bills';
import { compare, isWithin, type Measured } from './measure';

const today = todayIso();
const CATTLE = `animals WHERE status = 'on_farm' AND species = 'cattle'`;
const CLIMBING = `${CATTLE} AND COALESCE(groupName, '') NOT IN ('Breeding', 'Finishers')`;

/** What Home and the Livestock tab read, each with the rows that it needs, or with the read itself where it only looks. */
const LISTS: Record<string, { list: () => Promise<unknown> } & ({ needs: string } | { sql: string })> = {
  passportDeadlines: { list: passportDeadlines, needs: `${CATTLE} AND passportAppliedAt IS NULL` },
  bullDeadlines: { list: () => bullDeadlines(), needs: `${CATTLE} AND maleType = 'bull'` },
  thirtyMonthDeadlines: {
    list: () => thirtyMonthDeadlines(),
    needs: `${CATTLE} AND groupName <> 'Breeding' AND dob < date('${today}', '-29 months')`,
  },
  currentStandstill: {
    list: currentStandstill,
    needs: `events WHERE type = 'movement_on' ORDER BY happenedAt DESC LIMIT 1`,
  },
  reportsDue: { list: reportsDue, needs: 'reports WHERE reportedAt IS NULL' },
  passportsToReturn: { list: passportsToReturn, needs: `reports WHERE kind = 'death' AND passportReturnedAt IS NULL` },
  activeWithdrawals: { list: () => activeWithdrawals(), needs: `treatments WHERE withdrawalEnd >= '${today}'` },
  milkWithdrawals: { list: () => milkWithdrawals(), needs: `treatments WHERE withdrawalMilkEnd > '${today}'` },
  redosesDue: {
    list: () => redosesDue(),
    needs: `treatments WHERE redoseOn BETWEEN '${today}' AND date('${today}', '7 days')`,
  },
  dueBills: { list: () => dueBills(), needs: 'bills WHERE paid = 0' },
  herdCounts: { list: herdCounts, sql: `SELECT COUNT(*) FROM ${CATTLE}` },
  listGroups: {
    list: () => listGroups(),
    sql: `SELECT groupName, COUNT(*) FROM ${CATTLE} GROUP BY groupName`,
  },
  cattleNeedingType: { list: cattleNeedingType, needs: `${CATTLE} AND maleType IS NULL AND femaleType IS NULL` },
  heifersAwaitingDecision: {
    list: heifersAwaitingDecision,
    needs: `${CATTLE} AND sex = 'female' AND groupName = 'Store cattle' AND dob <= date('${today}', '-16 months')`,
  },
  upcomingGroupMoves: { list: () => upcomingGroupMoves(), needs: CLIMBING },
  recentGroupMoves: {
    list: () => recentGroupMoves(),
    needs: `events WHERE type = 'group_move' AND happenedAt >= date('${today}', '-7 days')`,
  },
  tbStatus: { list: () => tbStatus(), needs: CATTLE },
  'listAnimals (search)': { list: () => listAnimals('0118'), sql: `SELECT * FROM animals WHERE tag LIKE '%0118%'` },
};

type Statement = { how: 'all' | 'run'; sql: string; values: Value[] };
let file!: Handle;
let heard: Statement[] | undefined;
let keep = true;

between.put = (opened) => {
  file = opened;
  return {
    all: (sql, ...values) => (heard?.push({ how: 'all', sql, values }), opened.all(sql, ...values)),
    run: (sql, ...values) => {
      // A measured save is taken back in place of being kept, so that every run finds the same farm.
      const statement = sql === 'COMMIT' && !keep ? 'ROLLBACK' : sql;
      heard?.push({ how: 'run', sql: statement, values });
      return opened.run(statement, ...values);
    },
  };
};

/** The statements that a piece of work runs, to be run again without it. */
async function bareSql(work: () => Promise<unknown>) {
  const statements: Statement[] = (heard = []);
  await work();
  heard = undefined;
  return async () => {
    for (const { how, sql, values } of statements) await file[how](sql, ...values);
  };
}

/** One bare read of the rows, which are known already. */
export async function bareRead(needs: string) {
  const found = await file.all<{ id: number }>(`SELECT rowid AS id FROM ${needs}`);
  const ids = JSON.stringify(found.map(({ id }) => id));
  const sql = `SELECT * FROM ${needs.split(' ')[0]} WHERE rowid IN (SELECT value FROM json_each(?))`;
  return () => file.all(sql, ids);
}

/** Makes a farm in a file of its own, and works on it with nothing kept of what that saves. */
export async function onFarm<Made, T>(make: () => Promise<Made>, work: (made: Made) => Promise<T>) {
  const home = (process.env.TAVREL_HOME = mkdtempSync(join(tmpdir(), 'tavrel-')));
  leaveDb();
  keep = true;
  const made = await make();
  keep = false;
  const result = await work(made);
  rmSync(home, { recursive: true });
  return result;
}

async function measureSaves(saves: Awaited<ReturnType<typeof farmWithSaves>>) {
  const measured: Measured[] = [];
  for (const [name, save] of Object.entries(saves))
    measured.push({ name, against: 'its bare SQL', ...(await compare(save, await bareSql(save), 1.5)) });
  for (const [name, { list, ...rows }] of Object.entries(LISTS)) {
    const read = 'sql' in rows ? () => file.all(rows.sql) : await bareRead(rows.needs);
    measured.push({ name, against: 'one read of its rows', ...(await compare(list, read, 2)) });
  }
  return measured;
}

/** Saves and lists on the biggest farm against bare SQL, and against a farm of a quarter of its size. */
export async function benchStore(): Promise<Measured[]> {
  const GROWN = 4;
  const measureFarm = (cattle: number) => onFarm(() => farmWithSaves({ today, cattle }), measureSaves);
  const small = new Map((await measureFarm(BIG / GROWN)).map(({ name, took }) => [name, took]));
  const big = await measureFarm(BIG);
  const growth = big.map(({ name, took }): Measured => {
    const other = small.get(name)!;
    const most = GROWN * 1.5; // the caches hold less of a big farm
    return { name, took, against: 'a farm of a quarter', other, most, within: isWithin(took, other, most) };
  });
  return [...big, ...growth.filter(({ took, within }) => took > 1 || !within)];
}
