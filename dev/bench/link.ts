import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { BIG, fillFarm, makeFarm } from '@/dev/farm';
import { openHost } from '@/dev/host/host';
import { serveHost } from '@/dev/host/server';
import { todayIso } from '@/lib/base/days';
import type { Handle } from '@/lib/device/sqlite';
import { between } from '@/lib/device/sqlite.node';
import { forgetDeviceKey } from '@/lib/link/call';
import { createFarmBackup } from '@/lib/link/farm/farm';
import type { PullPayload } from '@/lib/link/sync/farmRecords';
import { armAutoSync, syncNow } from '@/lib/link/sync/sync';
import { takeIn } from '@/lib/link/sync/takeIn';
import { getDb, leaveDb } from '@/lib/store/db';
import { recordWeight } from '@/lib/store/herd/events';
import { SYNCED, TABLES } from '@/lib/store/schema';
import { isWithin, median, type Measured } from './measure';

const today = todayIso();

/** Works on a phone of its own, whose calls to its file go through `put`. */
async function onNewPhone<T>(work: () => Promise<T>, put = (file: Handle) => file) {
  const home = (process.env.TAVREL_HOME = mkdtempSync(join(tmpdir(), 'tavrel-')));
  between.put = put;
  leaveDb();
  forgetDeviceKey();
  await getDb();
  const result = await work();
  rmSync(home, { recursive: true });
  return result;
}

/** A farm of some 65,000 rows comes to a new phone, from the parsed reply on. */
async function firstPull(): Promise<Measured> {
  const rows = makeFarm({ today, cattle: 630 });
  const reply = JSON.stringify(Object.fromEntries(SYNCED.map((table) => [table, rows[table]])));
  const count = SYNCED.reduce((sum, table) => sum + rows[table].length, 0);

  const take = () =>
    onNewPhone(async () => {
      const data = JSON.parse(reply) as PullPayload;
      const start = performance.now();
      await takeIn(data, new Map(SYNCED.map((table) => [table, new Map()])), 1, new AbortController().signal);
      return performance.now() - start;
    });
  const bare = () => {
    let file!: Handle;
    const work = async () => {
      const start = performance.now();
      await file.run('BEGIN');
      for (const table of SYNCED) {
        const columns = Object.keys(TABLES[table]);
        const values = (rows[table] as Record<string, unknown>[]).map((row) => columns.map((column) => row[column]));
        await file.run(
          `INSERT INTO ${table} (${columns.join(', ')})
           SELECT ${columns.map((_, i) => `value ->> ${i}`).join(', ')} FROM json_each(?)`,
          JSON.stringify(values),
        );
      }
      await file.run('COMMIT');
      return performance.now() - start;
    };
    return onNewPhone(work, (opened) => (file = opened));
  };

  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < 7; round++) {
    times[0].push(await take());
    times[1].push(await bare());
  }
  const [took, other] = [median(times[0]), median(times[1])];
  const name = `first pull, ${count} rows`;
  return { name, took, against: 'a bare bulk insert', other, most: 2, within: isWithin(took, other, 2) };
}

/** Runs on the biggest farm: how long each holds up a save, what it writes, and what it carries. */
async function runs(): Promise<Measured[]> {
  let longest = 0;
  let written = 0;
  let held = 0; // since when a transaction holds the file
  const watch = (file: Handle): Handle => ({
    all: async (sql, ...values) => {
      const start = performance.now();
      const found = await file.all(sql, ...values);
      longest = Math.max(longest, performance.now() - (held || start));
      return found as never;
    },
    run: async (sql, ...values) => {
      if (sql === 'BEGIN') held = performance.now();
      const changes = await file.run(sql, ...values);
      if (SYNCED.some((table) => sql.match(/^(?:INSERT[\w ]* INTO|UPDATE|DELETE FROM) (\w+)/)?.[1] === table))
        written += changes;
      if (held) longest = Math.max(longest, performance.now() - held);
      if (sql === 'COMMIT' || sql === 'ROLLBACK') held = 0;
      return changes;
    },
  });
  const host = await serveHost(openHost());
  const requests: Record<string, number> = {};
  host.fault = (_, action) => void (requests[action] = (requests[action] ?? 0) + 1);
  process.env.EXPO_PUBLIC_SERVICE_HOST = host.url;
  const bytes = { sent: 0, received: 0 };
  const bareFetch = globalThis.fetch;
  globalThis.fetch = async (...asked) => {
    bytes.sent += String(asked[1]?.body ?? '').length;
    const reply = await bareFetch(...asked);
    const text = await reply.text();
    bytes.received += text.length;
    return new Response(text, reply);
  };

  const measured = await onNewPhone(async () => {
    const { animals } = await fillFarm({ today, cattle: BIG });
    await createFarmBackup('The biggest farm');
    await syncNow();
    [longest, written, bytes.sent, bytes.received] = [0, 0, 0, 0];
    await syncNow();
    const mb = (count: number) => `${(count / 1e6).toFixed(1)} MB`;
    console.log(`\nA run on the biggest farm sends ${mb(bytes.sent)} and receives ${mb(bytes.received)}.`);
    const idle = { name: 'rows that an idle run writes', took: written, against: 'none', other: 0, most: 0 };

    armAutoSync(async () => {});
    const before = requests.push!;
    const run = syncNow();
    await new Promise((later) => setTimeout(later, 100));
    for (const { id } of animals.slice(0, 30)) await recordWeight({ animalId: id, kg: 400, date: today });
    await run;
    await syncNow();
    globalThis.__tavrelOnChange = undefined;
    const pushes = requests.push! - before;
    const more = { name: 'runs for saves during one', took: pushes - 1, against: 'one more', other: 1, most: 1 };
    const wait = { name: 'a save waits for a run', took: longest, against: 'the most it may', other: 50, most: 1 };
    return [idle, more, wait].map((item) => ({ ...item, within: item.took <= item.other }));
  }, watch);
  globalThis.fetch = bareFetch;
  delete process.env.EXPO_PUBLIC_SERVICE_HOST; // the next bench's bundle would take it over
  await host.stop();
  return measured;
}

export const benchLink = async (): Promise<Measured[]> => [await firstPull(), ...(await runs())];
