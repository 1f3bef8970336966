import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { leaveDb, select, selectOne } from './db';

freshFarm();

test('a farm whose app is killed while it opens and writes is whole each time', async () => {
  let saved = 0;
  for (let round = 0; round < 12; round++) {
    const writer = spawn(process.execPath, ['dev/run.mjs', 'dev/soak/writer.ts'], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    await once(writer.stdout, 'data');
    await wait(Math.random() * (round % 3 ? 60 : 8)); // every third is killed as it opens
    writer.kill('SIGKILL');
    await once(writer, 'exit');

    leaveDb();
    expect(await select(undefined, 'PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
    const { calves, ...rows } = (await selectOne<{ calves: number }>(
      undefined,
      `SELECT (SELECT COUNT(*) FROM animals WHERE status = 'dead') AS calves, (SELECT COUNT(*) FROM animals) AS animals,
         (SELECT COUNT(*) FROM events) / 2.0 AS events, (SELECT COUNT(*) FROM reports) AS reports`,
    ))!;
    expect(rows).toEqual({ animals: calves, events: calves, reports: calves });
    expect(calves).toBeGreaterThanOrEqual(saved);
    saved = calves;
  }
  expect(saved).toBeGreaterThan(0);
});
