import { daysBetween } from '@/lib/base/days';
import { sumOf, wholePence } from '@/lib/base/money';
import { farmBooks } from '@/lib/money/totals/books';
import { hectaresOf, listFields } from '@/lib/store/land/fields';
import { getBusinessDetails } from '@/lib/store/money/business';
import { dayOf, listMilk } from '@/lib/store/money/milk';
import { getVatSchemes, vatTimes } from '@/lib/store/money/vatAndYearEnd';
import { HEADINGS, headingOf, type HeadingKey } from './headings';
import { dairyHerd, type DairyHerd } from './herd';
import { daysMilked } from './milkDays';
import { paidApart, statementMoney } from './milkMoney';
import { milkSold } from './milkSold';
import { notesOn } from './notes';
import { periodOf, readPeriods } from './periods';

/** What a heading comes to, in pounds; null where there is nothing to share it out over. */
type CostingRow = {
  key: HeadingKey;
  label: string;
  amount: number;
  ppl: number | null;
  perCow: number | null;
  variable: boolean;
};

/** What a dairy farm's costings adviser asks for, of the days `from` to `to`. Money is in pounds, `ppl` pence a litre. */
export type DairyCostings = {
  farm: string;
  from: string;
  to: string;
  days: number;
  /** Whose costs these are: "the whole farm", "the Dairy enterprise". */
  costsFrom: string;
  milk: ReturnType<typeof milkSold> & {
    fromBooksOnly: boolean;
    /** The costs have all that was taken off the statements: they lack what another enterprise bears. */
    areLeviesInCosts: boolean;
  };
  /** In the order of the headings. */
  costs: CostingRow[];
  herd: DairyHerd;
  forageHa: number | null;
  key: {
    litresPerCowPerDay: number | null;
    feedPpl: number | null;
    /** Margin over purchased feed. */
    mopfPpl: number | null;
    mopf: number | null;
    variablePpl: number | null;
    marginOverVariable: number | null;
    cowsPerHa: number | null;
  };
  /** How far the figures can be trusted. */
  notes: string[];
};

const toTenth = (value: number) => Math.round(value * 10) / 10;

/** The costings of the period with that key. */
export async function costingsOf(key: string) {
  const { from, to } = periodOf(await readPeriods(), key);
  return buildCostings(from, to);
}

/** The costings of a period, both days included, from the farm's own records. */
export async function buildCostings(from: string, to: string): Promise<DairyCostings> {
  const [books, schemes, allStatements, money, herd, forageHa, { tradingName }] = await Promise.all([
    farmBooks(from, to),
    getVatSchemes(),
    listMilk(),
    statementMoney(),
    dairyHerd(from, to),
    forageArea().catch(() => null),
    getBusinessDetails(),
  ]);
  const isIn = (day: string) => from <= day && day <= to;
  const confirmed = allStatements.filter((statement) => statement.confirmed !== 0);
  const statements = confirmed.filter((statement) => isIn(dayOf(statement))).reverse(); // the earliest first
  const apart = paidApart(confirmed, money, isIn, vatTimes(schemes));
  const booksMilk = sumOf([books.income.find(({ key }) => key === 'milk')?.amount ?? 0, apart.income]);
  const dairy = books.parts.find(({ name }) => /dairy|milk/i.test(name));
  const sold = milkSold(statements);
  const fromBooksOnly = !statements.length;
  const milk = {
    ...sold,
    value: fromBooksOnly ? booksMilk : sold.value,
    fromBooksOnly,
    areLeviesInCosts: apart.levies(dairy?.name) === sold.deductions,
  };
  const { litres, ppl, value } = milk;
  const { cows } = herd;

  const lines = dairy ? [...dairy.costs, ...dairy.overheads] : [...books.variable, ...books.overheads];
  const perLitre = (amount: number) => (litres ? wholePence((amount * 100) / litres) : null);
  const costs = HEADINGS.map(({ key, label, variable }) => {
    const amounts = lines.filter((line) => headingOf(line.key) === key).map((line) => line.amount);
    const amount = sumOf(key === 'haulage' ? [...amounts, apart.deductions(dairy?.name)] : amounts);
    return { key, label, amount, ppl: perLitre(amount), perCow: cows ? Math.round(amount / cows) : null, variable };
  });
  const feed = costs.find(({ key }) => key === 'feed')!.amount;
  const variable = sumOf(costs.filter((row) => row.variable).map(({ amount }) => amount));

  const days = daysBetween(from, to) + 1;
  const milked = daysMilked(confirmed, from, to);
  return {
    farm: tradingName || 'The farm',
    from,
    to,
    days,
    costsFrom: dairy ? `the ${dairy.name} enterprise` : 'the whole farm',
    milk,
    costs,
    herd,
    forageHa,
    key: {
      litresPerCowPerDay: litres && cows ? toTenth(litres / cows / milked) : null,
      feedPpl: perLitre(feed),
      mopfPpl: litres && ppl !== null ? wholePence(ppl - (feed * 100) / litres) : null,
      mopf: value ? wholePence(value - feed) : null,
      variablePpl: perLitre(variable),
      marginOverVariable: value ? wholePence(value - variable) : null,
      cowsPerHa: cows && forageHa ? wholePence(cows / forageHa) : null,
    },
    notes: notesOn({
      statements,
      booksMilk,
      isPaidApart: apart.income !== 0,
      days: { milked, all: days },
      books,
      dairy: dairy?.name,
      cows,
      feed,
    }),
  };
}

/** Hectares of grass; null where the farm has no such field. */
async function forageArea() {
  const grass = (await listFields()).filter(
    ({ landUse }) => !landUse || ['grazing', 'silage', 'hay', 'mixed'].includes(landUse),
  );
  return grass.length ? toTenth(hectaresOf(grass)) : null;
}
