import { addDays } from '@/lib/base/days';
import type { BillReading, MoneyInReading, ReceiptReading } from '@/lib/link/papers/readings';
import type { Mode, Replies } from '@/lib/link/papers/readPaper';
import { MEDICINES } from './actions/medicines';
import { pick } from './play';

const [pourOn, injection] = MEDICINES.map(({ title }) => title);

/** The money papers that a photographed one is taken for, made out a few days before `today`. */
export const papers = (today: string) => {
  const day = (days: number) => addDays(today, days);
  return {
    feed: {
      payee: 'Made-up Feeds Ltd',
      amount: 1240,
      vat: 206.67,
      category: 'feed',
      invoiceDate: day(-6),
      dueDate: day(24),
    },
    terms: {
      payee: 'Made-up Contracting',
      amount: 864.5,
      category: 'contract',
      invoiceDate: day(-3),
      dueDate: day(11),
      dueDateSource: 'calculated',
      terms: '14 days from invoice',
    },
    vet: {
      payee: 'Made-up Vets',
      amount: 186.36,
      vat: 31.06,
      category: 'vet',
      invoiceDate: day(-2),
      dueDate: day(5),
      medicines: [
        { product: injection, quantity: '2 x 100ml', batch: 'mp1042', expiry: day(400) },
        { product: pourOn, quantity: '1 litre' },
      ],
    },
    merchant: {
      payee: 'Made-up Farm Supplies',
      amount: 3912,
      vat: 318.4,
      category: 'seed',
      invoiceDate: day(-8),
      dueDate: day(20),
      inputs: [
        { kind: 'seed', product: 'Made-up winter wheat', variety: 'Pretence', batch: 'w1088', quantity: '2 t' },
        { kind: 'fertiliser', product: 'Made-up Nitram', analysis: '34.5-0-0', quantity: '6 x 600kg' },
        { kind: 'spray', product: 'Made-up Weedaway', mapp: 'MAPP 99999', actives: 'nothing real', quantity: '10 l' },
      ],
    },
    statement: { kind: 'statement', payee: 'Made-up Feeds Ltd', amount: 2480, invoiceDate: day(-1), dueDate: day(29) },
  } satisfies Record<string, BillReading>;
};

const fuel = (today: string): ReceiptReading => ({
  supplier: 'Made-up Fuels',
  total: 92.4,
  vat: 15.4,
  category: 'fuel',
  date: addDays(today, -1),
});

export const moneyIn = (today: string): MoneyInReading[] => [
  {
    category: 'livestockSales',
    payer: 'Made-up Mart',
    gross: 13_800,
    deductions: 414,
    date: addDays(today, -4),
    note: '12 store bullocks',
  },
  {
    category: 'milk',
    payer: 'Made-up Dairy',
    gross: 19_250,
    deductions: 310,
    date: addDays(today, -2),
    milk: {
      litres: 50_000,
      pricePpl: 38.5,
      basePpl: 36,
      butterfat: 4.2,
      protein: 3.4,
      scc: 180,
      bactoscan: 20,
      periodFrom: addDays(today, -40),
      periodTo: addDays(today, -11),
    },
  },
];

/** A bill that was paid at the counter. */
const paid = ({ payee, amount, invoiceDate, ...rest }: BillReading): ReceiptReading => {
  const { dueDate: _, ...bought } = rest;
  return { ...bought, supplier: payee, total: amount, date: invoiceDate };
};

/** What is read off a photographed money paper: always the same off one photo. */
export function readMoneyPaper(mode: Mode | undefined, image: string, today: string): Replies['auto'] {
  const { statement, ...bills } = papers(today);
  if (mode === 'bill') return { bill: pick(image, [...Object.values(bills), statement]) };
  if (mode !== 'auto') return { receipt: pick(image, [fuel(today), paid(bills.vet), paid(bills.merchant)]) };
  return pick(image, [
    ...Object.values(bills).map((bill) => ({ kind: 'bill', bill })),
    { kind: 'statement', bill: statement },
    { kind: 'receipt', receipt: fuel(today) },
    ...moneyIn(today).map((read) => ({ kind: 'money_in', moneyIn: read })),
  ])!;
}
