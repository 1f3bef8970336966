import { sumOf, wholePence } from '@/lib/base/money';
import { monthOf, pplOf, type MilkStatement } from '@/lib/store/money/milk';

type Quality = 'butterfat' | 'protein' | 'scc' | 'bactoscan';

/** The milk of a period's statements, in pounds and pence a litre. The quality is weighted by the litres. */
export function milkSold(statements: readonly MilkStatement[]) {
  const withLitres = statements.filter(({ litres }) => litres);
  const litres = sumLitres(withLitres) || null;
  const grossOf = (some: readonly MilkStatement[]) => sumOf(some.map(({ gross }) => gross ?? 0));
  const weighted = (figure: Quality) => {
    const known = withLitres.filter((statement) => statement[figure] !== null);
    const sum = known.reduce((sum, statement) => sum + statement[figure]! * statement.litres!, 0);
    return known.length ? wholePence(sum / sumLitres(known)) : null;
  };
  return {
    statements: statements.length,
    litres,
    value: grossOf(statements),
    deductions: sumOf(statements.map(({ deductions }) => deductions ?? 0)),
    ppl: litres && wholePence((grossOf(withLitres) * 100) / litres),
    butterfat: weighted('butterfat'),
    protein: weighted('protein'),
    scc: weighted('scc'),
    bactoscan: weighted('bactoscan'),
    byMonth: statements.map((statement) => ({
      month: monthOf(statement),
      buyer: statement.buyer,
      litres: statement.litres,
      value: statement.gross,
      ppl: pplOf(statement),
      butterfat: statement.butterfat,
      protein: statement.protein,
      scc: statement.scc,
    })),
  };
}

/** To the millilitre, or the decimals of adding up would show in a spreadsheet. */
const sumLitres = (statements: readonly MilkStatement[]) =>
  Math.round(statements.reduce((sum, { litres }) => sum + (litres ?? 0), 0) * 1000) / 1000;
