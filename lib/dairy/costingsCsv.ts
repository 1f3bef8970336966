/*
 * Turns finished costings into the text of a spreadsheet: the key figures first, then the milk
 * with a row for each statement, the costs, the herd and the notes. Nothing is worked out here; a
 * figure that couldn't be worked out goes in as null.
 */
import { plainText, quotedCsv, type Cell } from '@/lib/base/csv';
import type { DairyCostings } from './costings';

/** The costings as a spreadsheet. */
export function costingsCsv({ farm, from, to, costsFrom, milk, costs, herd, forageHa, key, notes }: DairyCostings) {
  const rows: Cell[][] = [
    ['Dairy costings', farm],
    ['From', from],
    ['To', to],
    ['Costs from', costsFrom],
    [],
    ['Key figures'],
    ['Milk price ppl', milk.ppl],
    ['Litres sold', milk.litres],
    ['Milk value £', milk.value],
    ['Litres per cow per day', key.litresPerCowPerDay],
    ['Purchased feed ppl', key.feedPpl],
    ['Margin over purchased feed ppl', key.mopfPpl],
    ['Margin over purchased feed £', key.mopf],
    ['Variable costs ppl', key.variablePpl],
    ['Margin over variable costs £', key.marginOverVariable],
    ['Butterfat %', milk.butterfat],
    ['Protein %', milk.protein],
    ["SCC '000", milk.scc],
    ["Bactoscan '000", milk.bactoscan],
    [],
    ['Month', 'Buyer', 'Litres', 'Value £', 'ppl', 'Butterfat %', 'Protein %', "SCC '000"],
    ...milk.byMonth.map((row) => [
      row.month,
      row.buyer,
      row.litres,
      row.value,
      row.ppl,
      row.butterfat,
      row.protein,
      row.scc,
    ]),
    [],
    ['Cost heading', '£', 'ppl', '£ per cow', 'Variable'],
    ...costs.map((row) => [row.label, row.amount, row.ppl, row.perCow, row.variable ? 'yes' : 'no']),
    [],
    ['Dairy cows now', herd.cows],
    ['Dairy youngstock now', herd.youngstock],
    ['Calvings', herd.calvings],
    ['Deaths', herd.deaths],
    ['Sold or moved off', herd.sold],
    ['Forage ha', forageHa],
    [],
    ...notes.map((note) => ['Note', note]),
  ];
  // Numbers and nulls skip plainText, so a negative margin such as -120.5 reaches quotedCsv still
  // a number.
  const safe = (cell: Cell) => (typeof cell === 'string' ? plainText(cell) : cell);
  // quotedCsv takes a list of rows, so each row goes in as a list of one, and the rows are joined
  // here by CRLF.
  return rows.map((row) => quotedCsv([row.map(safe)])).join('\r\n');
}
