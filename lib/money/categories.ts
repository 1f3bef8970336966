/** The boxes of HMRC's self-employment return, in the order in which the books list them. */
export const HMRC_LABEL = {
  turnover: 'Turnover (box 15)',
  other: 'Other business income (box 16)',
  costOfGoods: 'Cost of goods (box 17)',
  wagesAndStaffCosts: 'Wages and staff costs (box 19)',
  carVanTravelExpenses: 'Car, van and travel (box 20)',
  premisesRunningCosts: 'Rent, rates, power and insurance (box 21)',
  maintenanceCosts: 'Repairs and maintenance (box 22)',
  adminCosts: 'Phone, stationery and office (box 23)',
  interestOnBankOtherLoans: 'Loan interest (box 25)',
  financeCharges: 'Bank and finance charges (box 26)',
  professionalFees: 'Accountancy and professional fees (box 28)',
  otherExpenses: 'Other business expenses (box 30)',
} as const;

/**
 * Taken from the labels, so a box can't be named in a category below without having a label, and a
 * misspelt one doesn't compile.
 */
export type HmrcBox = keyof typeof HMRC_LABEL;

/** What money is booked under. Pickers offer the common ones first. */
type Category<Key> = { key: Key; label: string; common?: true };

/** Margins take off variable costs, the profit overheads too; what is capital counts in neither, nor in any box. */
type Cost<Key> = Category<Key> & { group: 'variable' | 'overhead' | 'capital'; hmrc: HmrcBox | null };

/**
 * Unlike a cost, an income can't be without a box, and only the two income boxes are allowed. The
 * note is a text for the few categories that need explaining.
 */
type Income<Key> = Category<Key> & { hmrc: 'turnover' | 'other'; note?: string };

/**
 * Returns the list as it is; the call is there for the types. It has the compiler check each entry
 * as a Cost and still infer Key as the union of the literal keys, from which CostCategory is made.
 * Annotating the list as Cost<string>[] would check it too, but turn every key into a plain
 * string.
 */
const costs = <Key extends string>(list: readonly Cost<Key>[]) => list;
/**
 * The same for incomes, so that an entry with a cost's box is turned down here.
 */
const incomes = <Key extends string>(list: readonly Income<Key>[]) => list;

/**
 * outCategory looks stored keys up here, so a label can be reworded freely, but records under a
 * key that is renamed or removed would count as "Other". Group and box are set apart from each
 * other: seed is a variable cost in costOfGoods, fuel an overhead in otherExpenses, and repairs
 * and buildings share one box.
 */
export const OUT = costs([
  { key: 'feed', label: 'Feed', group: 'variable', hmrc: 'costOfGoods', common: true },
  { key: 'vet', label: 'Vet & medicines', group: 'variable', hmrc: 'costOfGoods', common: true },
  { key: 'bedding', label: 'Straw & bedding', group: 'variable', hmrc: 'costOfGoods', common: true },
  { key: 'livestock', label: 'Livestock bought', group: 'variable', hmrc: 'costOfGoods', common: true },
  { key: 'contract', label: 'Contractors', group: 'variable', hmrc: 'costOfGoods', common: true },
  { key: 'haulage', label: 'Haulage & market fees', group: 'variable', hmrc: 'costOfGoods' },
  { key: 'seed', label: 'Seed', group: 'variable', hmrc: 'costOfGoods' },
  { key: 'fertiliser', label: 'Fertiliser & lime', group: 'variable', hmrc: 'costOfGoods' },
  { key: 'sprays', label: 'Sprays', group: 'variable', hmrc: 'costOfGoods' },
  { key: 'fuel', label: 'Fuel & oil', group: 'overhead', hmrc: 'otherExpenses', common: true },
  { key: 'repairs', label: 'Machinery repairs', group: 'overhead', hmrc: 'maintenanceCosts', common: true },
  { key: 'tools', label: 'Tools & small kit', group: 'overhead', hmrc: 'otherExpenses' },
  { key: 'buildings', label: 'Building & fencing repairs', group: 'overhead', hmrc: 'maintenanceCosts' },
  { key: 'wages', label: 'Wages', group: 'overhead', hmrc: 'wagesAndStaffCosts' },
  { key: 'rent', label: 'Rent', group: 'overhead', hmrc: 'premisesRunningCosts' },
  { key: 'power', label: 'Electric & water', group: 'overhead', hmrc: 'premisesRunningCosts' },
  { key: 'insurance', label: 'Insurance', group: 'overhead', hmrc: 'premisesRunningCosts' },
  { key: 'vehicle', label: 'Pickup, car & travel', group: 'overhead', hmrc: 'carVanTravelExpenses' },
  { key: 'office', label: 'Phone & office', group: 'overhead', hmrc: 'adminCosts' },
  { key: 'professional', label: 'Accountant & fees', group: 'overhead', hmrc: 'professionalFees' },
  { key: 'bank', label: 'Bank charges', group: 'overhead', hmrc: 'financeCharges' },
  { key: 'interest', label: 'Loan interest', group: 'overhead', hmrc: 'interestOnBankOtherLoans' },
  { key: 'other', label: 'Other', group: 'overhead', hmrc: 'otherExpenses', common: true },
  { key: 'capital', label: 'Machine, kit or building bought', group: 'capital', hmrc: null },
]);

/**
 * Stored keys are looked up here as well, with the same care needed when one is renamed. The key
 * of INVOICED is left out on purpose: what is listed here can be picked, and that one is not for
 * picking.
 */
export const IN = incomes([
  { key: 'livestockSales', label: 'Livestock sales', hmrc: 'turnover', common: true },
  { key: 'milk', label: 'Milk', hmrc: 'turnover' },
  { key: 'cropSales', label: 'Crops, hay & straw', hmrc: 'turnover', common: true },
  { key: 'contracting', label: 'Contracting work', hmrc: 'turnover', common: true },
  { key: 'delinked', label: 'Delinked payment', hmrc: 'other', common: true },
  { key: 'schemes', label: 'SFI & Stewardship', hmrc: 'other', common: true },
  {
    key: 'compensation',
    label: 'TB & compensation',
    hmrc: 'other',
    note: 'Compensation for animals slaughtered by order counts as a sale. The profit on it can be spread over the next three years — tell your accountant.',
  },
  { key: 'otherIncome', label: 'Other income', hmrc: 'other' },
]);

/**
 * A union of the literal keys in OUT, so a new entry there widens it by itself.
 */
export type CostCategory = (typeof OUT)[number]['key'];
/**
 * Doesn't include 'invoiced', which inCategory can nevertheless return, so code that takes its
 * result has to allow for that key too.
 */
export type IncomeCategory = (typeof IN)[number]['key'];

/** What an invoice without a category counts under. Nobody picks it. */
export const INVOICED: Income<'invoiced'> = { key: 'invoiced', label: 'Invoices sent', hmrc: 'turnover' };

/**
 * The ! holds as long as OUT has an entry with the key 'other'. Without it outCategory would have
 * nothing to fall back on.
 */
const OTHER_COST = OUT.find(({ key }) => key === 'other')!;
/**
 * The same goes for 'otherIncome' in IN, which inCategory falls back on.
 */
const OTHER_INCOME = IN.find(({ key }) => key === 'otherIncome')!;

/** The cost category of a stored key; "Other" for none, or one that isn't known. */
export const outCategory = (stored?: string | null) => OUT.find(({ key }) => key === stored) ?? OTHER_COST;

/** The income category of a stored key; "Other income" for none, or one that isn't known. */
export const inCategory = (stored?: string | null) =>
  stored === INVOICED.key ? INVOICED : (IN.find(({ key }) => key === stored) ?? OTHER_INCOME);
