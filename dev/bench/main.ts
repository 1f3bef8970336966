import { benchBooks } from './books';
import { benchFrames } from './frames';
import { benchHerd } from './herd';
import { benchHome } from './home';
import { benchLink } from './link';
import { benchMap } from './map';
import { report } from './measure';
import { benchMoneyLists } from './moneyLists';
import { benchRecords } from './records';
import { benchStore } from './store';

// npm run bench: prints the times and fails where one is over its limit.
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

let within = true;
for (const [title, bench] of Object.entries(benches)) within = report(title, await bench()) && within;
process.exit(within ? 0 : 1);
