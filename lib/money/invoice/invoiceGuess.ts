import type { IncomeCategory } from '@/lib/money/categories';
import { invoiceLines, type InvoiceRecord } from '@/lib/store/money/invoices';

export type InvoiceBooksGuess = {
  category: IncomeCategory;
  /** Empty for the whole farm. */
  enterprise: string;
  /** What tells it: the words of the invoice's lines, or the customer's last invoice. */
  from: 'lines' | 'customer';
};

const words = (list: string) => new RegExp(`\\b(${list.replaceAll(' ', '|')})\\b`, 'i');

const SPECIES = {
  cattle: words('steers? heifers? bulls? calf calves cattle cows? stirks? stores? bullocks? beef sucklers?'),
  sheep: words('lambs? ewes? rams? tups? sheep hoggs? hoggets? shearlings? gimmers? wethers?'),
  pigs: words('pigs? sows? gilts? boars? porkers? weaners?'),
  goats: words('goats?'),
};
const LIVESTOCK = [...Object.values(SPECIES), words('livestock')];
const CROP = words(
  'hay straw silage haylage barley wheat oats grain cereals? corn maize beans peas potatoes oilseed rape linseed ' +
    'fodder crops? bales?',
);
const WORK = words(
  'baling bailing mowing cutting hedg\\w* flail\\w* spreading ploughing plowing drilling wrapping raking tedding ' +
    'rowing harvest\\w* combin\\w* topping rolling spraying slurry muck haulage hauling carting hire hours? hrs ' +
    'labour digger fencing contract\\w* concret\\w* groundwork\\w*',
);

/** What a line is for; one that has livestock and something else in it may be about either. */
type LineKind = 'livestockSales' | 'cropSales' | 'contracting' | 'unsure';

function kindOf(line: string): LineKind | null {
  const [isWork, isCrop] = [WORK.test(line), CROP.test(line)];
  if (LIVESTOCK.some((word) => word.test(line))) return isWork || isCrop ? 'unsure' : 'livestockSales';
  return isWork ? 'contracting' : isCrop ? 'cropSales' : null;
}

/** The species that any of the lines names, as one text. */
const speciesIn = (lines: readonly string[]) =>
  Object.entries(SPECIES)
    .filter(([, word]) => lines.some((line) => word.test(line)))
    .map(([species]) => species)
    .join();

const nameKey = (name?: string | null) => (name ?? '').trim().toLowerCase();

/** The customer's invoices that somebody has sorted, the latest first. */
const sortedBefore = (customer: string, invoices: readonly InvoiceRecord[]) =>
  invoices
    .filter(({ customerName, category }) => {
      const isTheirs = customer !== '' && nameKey(customerName) === customer;
      return isTheirs && category && category !== 'invoiced';
    })
    .sort((a, b) => b.sentAt.localeCompare(a.sentAt));

/** Where an invoice belongs in the books, by its lines' descriptions and the customer's earlier ones; null if unsafe. */
export function guessInvoiceBooks(
  customerName: string | null | undefined,
  lines: readonly string[],
  invoices: readonly InvoiceRecord[],
): InvoiceBooksGuess | null {
  const earlier = sortedBefore(nameKey(customerName), invoices);
  const [kind, ...others] = new Set(lines.map(kindOf).filter((found) => found !== null));
  if (kind === 'unsure' || others.length) return null;
  if (kind) {
    // An enterprise that last sold cattle says nothing about where lambs belong.
    const species = kind === 'livestockSales' ? speciesIn(lines) : '';
    const like = earlier.find(
      (invoice) =>
        invoice.category === kind &&
        (!species || speciesIn(invoiceLines(invoice).map((line) => line?.description ?? '')) === species),
    );
    return { category: kind, enterprise: like?.enterprise ?? '', from: 'lines' };
  }
  const [last] = earlier;
  if (!last || lines.some((line) => line.trim())) return null;
  return { category: last.category as IncomeCategory, enterprise: last.enterprise ?? '', from: 'customer' };
}
