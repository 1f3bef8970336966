import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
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
import { compare, HANG, inRounds, print, stopwatch, tell, timed, type Measured } from './measure';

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
function firstPull() {
  const rows = makeFarm({ today, cattle: 630 });
  const reply = JSON.stringify(Object.fromEntries(SYNCED.map((table) => [table, rows[table]])));
  const count = SYNCED.reduce((sum, table) => sum + rows[table].length, 0);

  const take = () => {
    const data = JSON.parse(reply) as PullPayload;
    const known = new Map(SYNCED.map((table) => [table, new Map()]));
    return onNewPhone(timed(() => takeIn(data, known, 1, new AbortController().signal)));
  };
  const bare = () => {
    let file!: Handle;
    const insert = timed(async () => {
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
    });
    return onNewPhone(insert, (opened) => (file = opened));
  };

  return compare(`first pull, ${count} rows`, take, 3, bare, 'a bare bulk insert');
}

/** Runs on the biggest farm: how long each holds up a save, what it writes, and what it carries. */
async function runs(): Promise<Measured[]> {
  let longest = 0;
  let written = 0;
  let held: (() => number) | undefined; // how long a transaction has held the file
  const watch = (file: Handle): Handle => ({
    all: async (sql, ...values) => {
      const time = held ?? stopwatch();
      const found = await file.all(sql, ...values);
      longest = Math.max(longest, time());
      return found as never;
    },
    run: async (sql, ...values) => {
      if (sql === 'BEGIN') held = stopwatch();
      const changes = await file.run(sql, ...values);
      if (SYNCED.some((table) => sql.match(/^(?:INSERT[\w ]* INTO|UPDATE|DELETE FROM) (\w+)/)?.[1] === table))
        written += changes;
      if (held) longest = Math.max(longest, held());
      if (sql === 'COMMIT' || sql === 'ROLLBACK') held = undefined;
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
    tell('making the biggest farm, and sending it');
    const { animals } = await fillFarm({ today, cattle: BIG });
    await createFarmBackup('The biggest farm');
    await syncNow();
    [written, bytes.sent, bytes.received] = [0, 0, 0];
    await syncNow();
    const mb = (count: number) => `${(count / 1e6).toFixed(1)} MB`;
    print(`A run on the biggest farm sends ${mb(bytes.sent)} and receives ${mb(bytes.received)}.`);
    const idle = { name: 'rows that an idle run writes', took: written, most: 0, why: 'none' };

    armAutoSync(async () => {});
    let pushes = 0;
    const wait = await inRounds('a save waits for a run', async () => {
      longest = 0;
      const before = requests.push!;
      const run = syncNow();
      await new Promise((later) => setTimeout(later, 100));
      for (const { id } of animals.slice(0, 30)) await recordWeight({ animalId: id, kg: 400, date: today });
      await run;
      await syncNow();
      pushes = requests.push! - before;
      return { took: longest, ...HANG };
    });
    globalThis.__tavrelOnChange = undefined;
    const more = { name: 'runs for thirty saves during one', took: pushes - 1, most: 1, why: 'one more' };
    return [idle, more, wait];
  }, watch);
  globalThis.fetch = bareFetch;
  delete process.env.EXPO_PUBLIC_SERVICE_HOST; // the next bench's bundle would take it over
  await host.stop();
  return measured;
}

export const benchLink = async (): Promise<Measured[]> => [await firstPull(), ...(await runs())];
