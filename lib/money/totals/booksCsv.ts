import { plainText, quotedCsv } from '@/lib/base/csv';
import { dayAndYear } from '@/lib/base/when';
import type { BooksLine, BooksReport } from './booksReport';

const ABOUT_VAT = {
  registered: 'Figures are net of VAT.',
  flat: 'Agricultural Flat Rate Scheme: the 4% addition is included in income.',
  none: 'Not VAT registered: costs include VAT.',
};

/** How the figures stand to VAT, and from which day on otherwise where the scheme changed. */
export const aboutVat = ({ vat }: Pick<BooksReport, 'vat'>) =>
  vat.map(({ scheme, from }, i) => (i ? `From ${dayAndYear(from)} on: ` : '') + ABOUT_VAT[scheme]).join(' ');

const pounds = (amount: number) => amount.toFixed(2);

const section = (name: string, lines: readonly BooksLine[]) =>
  lines.map(({ label, amount, count }) => [name, label, pounds(amount), count]);

/** A period's profit and loss as a file for the accountant. */
export const booksCsv = (report: BooksReport, farmName?: string | null) =>
  quotedCsv([
    [plainText(`${farmName || 'Farm'} — profit and loss`), `${report.from} to ${report.to}`],
    [aboutVat(report)],
    [],
    ['Section', 'Category', 'Amount', 'Entries'],
    ...section('Income', report.income),
    ['Income', 'TOTAL', pounds(report.incomeTotal)],
    ...section('Variable costs', report.variable),
    ...section('Overheads', report.overheads),
    ['Costs', 'TOTAL', pounds(report.costsTotal)],
    ['Profit', '', pounds(report.profit)],
    ...section('Capital (not in profit)', report.capital),
    ...margins(report),
    [],
    ['HMRC self-employment category', 'Amount'],
    ...report.hmrc.map(({ label, amount }) => [label, pounds(amount)]),
  ]);

function margins({ enterprises }: BooksReport) {
  if (!enterprises.length) return [];
  const rows = enterprises.map(({ name, income, variable, margin }) => [
    plainText(name) || 'Whole farm (subsidies, not split)',
    ...[income, variable, margin].map(pounds),
  ]);
  return [[], ['Enterprise', 'Income', 'Variable costs', 'Gross margin'], ...rows];
}
