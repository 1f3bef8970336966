/*
 * Sorts the books' cost categories under the headings of the costings. HEADINGS is the one list to
 * change: HeadingKey and the lookup behind headingOf are both derived from it, and buildCostings
 * makes a row for each heading in this order.
 */
import type { CostCategory } from '@/lib/money/categories';

type CostingHeading = {
  /**
   * buildCostings looks for 'feed' and 'haulage' by key, so those two must stay.
   */
  key: string;
  label: string;
  /** What the books call it. */
  categories: readonly CostCategory[];
  /**
   * True puts the heading's amount into the variable costs, and so into the margin over them;
   * false gets it the overhead tag on the printed page.
   */
  variable: boolean;
};

/** What a dairy costings adviser sorts costs under. Capital is under none of them. */
export const HEADINGS = [
  { key: 'feed', label: 'Purchased feed', categories: ['feed'], variable: true },
  { key: 'vet', label: 'Vet & medicines', categories: ['vet'], variable: true },
  { key: 'bedding', label: 'Straw & bedding', categories: ['bedding'], variable: true },
  {
    key: 'forage',
    label: 'Forage: fertiliser, seed & sprays',
    categories: ['fertiliser', 'seed', 'sprays'],
    variable: true,
  },
  { key: 'contract', label: 'Contractors', categories: ['contract'], variable: true },
  { key: 'haulage', label: 'Milk levies, haulage & market fees', categories: ['haulage'], variable: true },
  { key: 'livestock', label: 'Livestock bought', categories: ['livestock'], variable: false },
  { key: 'labour', label: 'Paid labour', categories: ['wages'], variable: false },
  { key: 'power', label: 'Fuel, electric & water', categories: ['fuel', 'power'], variable: false },
  { key: 'repairs', label: 'Repairs & small kit', categories: ['repairs', 'buildings', 'tools'], variable: false },
  { key: 'rent', label: 'Rent', categories: ['rent'], variable: false },
  // And whatever no other heading gathers.
  {
    key: 'other',
    label: 'Other overheads',
    categories: ['insurance', 'vehicle', 'office', 'professional', 'bank', 'interest', 'other'],
    variable: false,
  },
] as const satisfies readonly CostingHeading[];

export type HeadingKey = (typeof HEADINGS)[number]['key'];

/**
 * The list turned round, from category to heading: 'seed' and 'sprays' both lead to 'forage'. A
 * category put under two headings would count under the later one alone.
 */
const HEADING_OF = new Map<string, HeadingKey>(
  HEADINGS.flatMap(({ key, categories }) => categories.map((category) => [category, key] as const)),
);

/** The heading that gathers a category of the books. */
export const headingOf = (category: string) => HEADING_OF.get(category) ?? 'other';
