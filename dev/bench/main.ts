import { benchBooks } from './books';
import { benchFrames } from './frames';
import { benchHerd } from './herd';
import { benchHome } from './home';
import { benchLink } from './link';
import { benchMap } from './map';
import { report, SLOWED } from './measure';
import { benchMoneyLists } from './moneyLists';
import { benchRecords } from './records';
import { benchStore } from './store';

// npm run bench: fails where something is so slow that a farmer would notice. It takes ten minutes.
const benches = {
  'The record store': benchStore,
  'The books': benchBooks,
  'The money lists': benchMoneyLists,
  Home: benchHome,
  'The Livestock tab': benchHerd,
  'The farm map': benchMap,
  'The assurance records': benchRecords,
  'The service link': benchLink,
  'The screen during a run': benchFrames,
};

const wanted = process.argv[3]?.toLowerCase() ?? '';
const chosen = Object.entries(benches).filter(([title]) => title.toLowerCase().includes(wanted));
if (!chosen.length) throw new Error(`There is no such part. There are: ${Object.keys(benches).join(', ')}`);

console.log(
  `What each thing took and the most it may take, in ms on a phone ${SLOWED} times slower than this computer, and why so much:`,
);
const tooSlow: string[] = [];
for (const [title, bench] of chosen) tooSlow.push(...(await report(title, bench)));
console.log(tooSlow.length ? `\nToo slow:\n${tooSlow.join('\n')}` : '\nEverything is within its limits.');
process.exit(tooSlow.length ? 1 : 0);
