import { parseArgs } from 'node:util';
import { soak } from './soak';

// npm run soak -- 500: that many seeds; -- --seed 123: one of them again, with all that went wrong.
const { values, positionals } = parseArgs({
  args: process.argv.slice(3),
  options: { seed: { type: 'string' }, edits: { type: 'string', default: '200' } },
  allowPositionals: true,
});
const count = values.seed ? 1 : Number(positionals[0] ?? 10_000);
const first = Number(values.seed ?? 1);
// Now and then a game goes over HTTP.
const games = Array.from({ length: count }, (_, i) => first + i).map((seed) => ({
  seed,
  edits: Number(values.edits),
  http: seed % 250 === 0,
}));

const start = Date.now();
const minutes = () => ((Date.now() - start) / 60_000).toFixed(1);
let played = 0;
const failed = await soak(games, ({ seed, wrong }) => {
  if (wrong.length) console.log(`Seed ${seed}:\n  ${wrong.slice(0, values.seed ? undefined : 3).join('\n  ')}`);
  if (++played % 1000 === 0) console.log(`${played} played, ${minutes()} minutes`);
});
console.log(`${games.length} games of ${values.edits} edits in ${minutes()} minutes, ${failed.size} failed`);
process.exit(failed.size ? 1 : 0);
