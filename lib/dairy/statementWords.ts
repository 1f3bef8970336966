import { monthInFull } from '@/lib/base/when';
import { monthOf, pplOf, type MilkStatement } from '@/lib/store/money/milk';
import { litresText, pence, pounds } from './words';

/** November 2026 */
export const statementMonth = (statement: MilkStatement) => monthInFull(monthOf(statement));

/** What was read of a statement that waits to be checked. */
export function readLine(statement: MilkStatement) {
  const { litres, gross } = statement;
  const ppl = pplOf(statement);
  const known = [litres && `${litresText(litres)} litres`, gross && pounds(gross), ppl && `${pence(ppl)} a litre`];
  return known.filter(Boolean).join(' · ') || 'Read off an email';
}

/** A statement's buyer, litres and quality, as far as they are known. */
export const qualityLine = ({ buyer, litres, butterfat, protein, scc }: MilkStatement) =>
  [
    buyer,
    litres && `${litresText(litres)} L`,
    butterfat && `fat ${butterfat}%`,
    protein && `protein ${protein}%`,
    scc && `SCC ${scc}`,
  ]
    .filter(Boolean)
    .join(' · ');
