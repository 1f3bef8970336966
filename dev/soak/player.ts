import { parentPort, workerData } from 'node:worker_threads';
import type { World } from './phones';
import { play, type Game } from './play';

/** What a player of the soak is given, and what it tells of each game. */
export type Given = { app: string; games: Game[] };
export type Played = { seed: number; wrong: string[] };

/** What the app finds around it on a phone of the soak, in place of Node's own. */
const NAMES = ['device', 'globalThis', 'Date', 'Math', 'setTimeout', 'clearTimeout', 'fetch'];

const { app, games } = workerData as Given;
const code = new Function('exports', ...NAMES, app);
const runApp: World['runApp'] = (names) => {
  const exports = {} as ReturnType<World['runApp']>;
  code(exports, ...NAMES.map((name) => names[name]));
  return exports;
};

async function playAll() {
  for (const game of games) {
    const played: Played = { seed: game.seed, wrong: await play(game, runApp) };
    parentPort!.postMessage(played);
  }
}
void playAll();
