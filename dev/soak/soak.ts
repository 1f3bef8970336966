import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { bundle, bundleApp } from './build';
import type { Game } from './play';
import type { Given, Played } from './player';

/** Plays the games, spread over the cores, and gives what went wrong in each that failed, by its seed. */
export async function soak(games: Game[], onPlayed = (_: Played) => {}) {
  const [app, player] = await Promise.all([bundleApp(), bundle('dev/soak/player.ts')]);
  const cores = Math.min(availableParallelism(), games.length);
  const failed = new Map<number, string[]>();
  const run = (core: number) =>
    new Promise<void>((resolve, reject) => {
      const given: Given = { app, games: games.filter((_, i) => i % cores === core) };
      const worker = new Worker(player, { eval: true, workerData: given });
      worker.on('message', (played: Played) => {
        if (played.wrong.length) failed.set(played.seed, played.wrong);
        onPlayed(played);
      });
      worker.on('error', reject);
      worker.on('exit', () => resolve());
    });
  await Promise.all(Array.from({ length: cores }, (_, core) => run(core)));
  return failed;
}
