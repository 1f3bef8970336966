import { addDays, addMonths } from '@/lib/base/days';
import { fmtInvoiceNumber } from '@/lib/base/format';
import { wholePence } from '@/lib/base/money';
import type { InvoiceLine } from '@/lib/store/money/invoices';
import { writtenOn, type Maker } from './maker';

type Supplier = { name: string; category: string; from: number; to: number; vat?: true; enterprise?: string };

const SUPPLIERS: readonly Supplier[] = [
  { name: 'Border Feeds', category: 'feed', from: 280, to: 2600, enterprise: 'Beef' },
  { name: 'Marches Vets', category: 'vet', from: 45, to: 620, vat: true },
  { name: 'Lugg Valley Straw', category: 'bedding', from: 200, to: 1500, enterprise: 'Beef' },
  { name: 'J. Probert Contracting', category: 'contract', from: 300, to: 3200, vat: true, enterprise: 'Arable' },
  { name: 'Hereford Market', category: 'haulage', from: 30, to: 260, vat: true },
  { name: 'Arrow Fuels', category: 'fuel', from: 400, to: 1900, vat: true },
  { name: 'Teme Tractors', category: 'repairs', from: 40, to: 1400, vat: true },
  { name: 'County Fencing', category: 'buildings', from: 60, to: 900, vat: true },
  { name: 'Severn Agronomy', category: 'sprays', from: 150, to: 2200, vat: true, enterprise: 'Arable' },
  { name: 'Western Power Supply', category: 'power', from: 90, to: 700, vat: true },
  { name: 'Farm & Country Store', category: 'tools', from: 8, to: 180, vat: true },
];

const CUSTOMERS = [
  'Hill Top Farm',
  'R. Beavan',
  'The Grange Estate',
  'Upper House Farm',
  'M. Preece & Daughters',
] as const;
const WORK = [
  { description: 'Round baling', unit: 'bale', rate: 3.2 },
  { description: 'Hedge cutting', unit: 'hour', rate: 42 },
  { description: 'Ploughing', unit: 'acre', rate: 31 },
  { description: 'Muck spreading', unit: 'load', rate: 38 },
] as const;

const ENTERPRISES = ['Beef', 'Dairy', 'Sheep', 'Arable', 'Contracting'] as const;

/** Bills and receipts, five or so for each animal on the ground, and what the farm earned. */
export function makeBooks(maker: Maker) {
  const { add, ago, cattle, chance, money, pick, whole } = maker;
  const newId = maker.id;
  for (const name of ENTERPRISES) add('enterprises', { id: newId(), name, createdAt: writtenOn(ago(2500)) });

  const spends = Math.round((cattle * 16) / 3);
  for (let i = 0; i < spends; i++) {
    const back = Math.floor(((i + chance()) / spends) * 2600);
    const supplier = pick(SUPPLIERS);
    const sum = money(supplier.from, supplier.to);
    const common = {
      id: newId(),
      vat: supplier.vat ? wholePence(sum / 6) : 0,
      category: supplier.category,
      enterprise: supplier.enterprise ?? null,
      createdAt: writtenOn(ago(back)),
    };
    if (chance() < 0.55) {
      add('receipts', { ...common, supplier: supplier.name, total: sum, spentAt: ago(back) });
      continue;
    }
    // Most are paid in the week before they are due; one in ten of the latest is late.
    const paidAt = back - whole(22, 30);
    const paid = paidAt > 0 && !(back < 60 && chance() < 0.1);
    const emailed = chance() < 0.3;
    add('bills', {
      ...common,
      id: emailed ? `em-${common.id}` : common.id,
      payee: supplier.name,
      amount: sum,
      billedOn: ago(back),
      dueDate: ago(back - 30),
      paid: paid ? 1 : 0,
      paidOn: paid ? ago(paidAt) : null,
      reference: `${supplier.name.slice(0, 2).toUpperCase()}${whole(10000, 99999)}`,
      source: emailed ? 'email' : null,
      sender: emailed ? 'accounts@example.com' : null,
      subject: emailed ? `Invoice from ${supplier.name}` : null,
      confirmed: emailed && back < 5 ? 0 : 1,
    });
  }

  // What a farm of any size has to pay or to check now.
  const due = { vat: 0, category: 'feed', paid: 0 };
  for (const [payee, amount, back] of [
    ['Border Feeds', 684.5, 27],
    ['Lugg Valley Straw', 420, 33],
  ] as const)
    add('bills', {
      ...due,
      id: newId(),
      payee,
      amount,
      dueDate: ago(back - 30),
      createdAt: writtenOn(ago(back)),
      confirmed: 1,
    });
  add('bills', {
    ...due,
    id: `em-${newId()}`,
    payee: 'Marches Vets',
    amount: 138,
    vat: 23,
    category: 'vet',
    dueDate: ago(-28),
    createdAt: writtenOn(ago(1)),
    source: 'email',
    sender: 'accounts@example.com',
    subject: 'Invoice MV20417',
    reference: 'MV20417',
    confirmed: 0,
  });

  for (let i = 0; i < cattle; i++) {
    const back = whole(1, 2600);
    const kind = pick(['livestockSales', 'livestockSales', 'livestockSales', 'cropSales', 'schemes'] as const);
    const gross = money(300, 9000);
    add('money_in', {
      id: newId(),
      receivedOn: ago(back),
      payer: kind === 'schemes' ? 'Rural Payments' : kind === 'cropSales' ? 'Three Rivers Grain' : 'Hereford Market',
      category: kind,
      gross,
      deductions: kind === 'livestockSales' ? wholePence(gross * 0.03) : null,
      enterprise: kind === 'cropSales' ? 'Arable' : kind === 'schemes' ? null : pick(['Beef', 'Sheep']),
      createdAt: writtenOn(ago(back)),
    });
  }
  makeMilk(maker);
  makeInvoices(maker);
}

/** A statement for each full month of the last three years, paid on the 13th of the next one, and the cows' feed. */
function makeMilk({ add, cattle, id, today, whole }: Maker) {
  const thisMonth = `${today.slice(0, 7)}-01`;
  for (let month = 0; month < 36; month++) {
    const next = addMonths(thisMonth, -month);
    const paidOn = month || today >= addDays(next, 12) ? addDays(next, 12) : today;
    const litres = Math.round(cattle * 0.1) * whole(700, 820);
    const pricePpl = whole(3300, 4300) / 100;
    const sum = { gross: wholePence((litres * pricePpl) / 100), deductions: wholePence(litres * 0.004) };
    const moneyInId = id();
    const createdAt = writtenOn(paidOn);
    add('receipts', {
      id: id(),
      supplier: 'Border Feeds',
      total: wholePence(litres * 0.085),
      vat: 0,
      category: 'feed',
      enterprise: 'Dairy',
      spentAt: addDays(next, -10),
      createdAt: writtenOn(addDays(next, -10)),
    });
    add('money_in', {
      id: moneyInId,
      receivedOn: paidOn,
      payer: 'Teme Dairies',
      category: 'milk',
      ...sum,
      enterprise: 'Dairy',
      createdAt,
    });
    add('milk', {
      id: id(),
      moneyInId,
      buyer: 'Teme Dairies',
      periodFrom: addMonths(next, -1),
      periodTo: addDays(next, -1),
      paidOn,
      litres,
      pricePpl,
      butterfat: whole(390, 440) / 100,
      protein: whole(320, 350) / 100,
      scc: whole(110, 220),
      bactoscan: whole(10, 40),
      ...sum,
      source: 'hand',
      confirmed: 1,
      createdAt,
    });
  }
}

function makeInvoices({ add, ago, cattle, id, pick, whole }: Maker) {
  const emailOf = (name: string) => `${name.toLowerCase().replace(/[^a-z]/g, '')}@example.com`;
  for (const name of CUSTOMERS)
    add('customers', {
      id: id(),
      name,
      email: emailOf(name),
      address: `${name}, Kington, Herefordshire`,
      lastUsedAt: writtenOn(ago(whole(10, 300))),
      vatRegistered: 1,
      createdAt: writtenOn(ago(1500)),
    });
  for (const work of WORK)
    add('job_rates', { id: id(), ...work, vatRate: 20, lastUsedAt: null, createdAt: writtenOn(ago(1500)) });

  const count = Math.max(12, Math.round(cattle / 4));
  for (let number = 1; number <= count; number++) {
    const back = Math.round(((count - number + 0.5) / count) * 1500);
    const name = pick(CUSTOMERS);
    const { description, unit, rate } = pick(WORK);
    const qty = whole(4, 90);
    const net = wholePence(qty * rate);
    const vat = wholePence(net / 5);
    const paid = back > 35 && number < count;
    const line: InvoiceLine = { description, amount: net, vat, vatPct: 20, qty, unit, rate, field: null };
    add('invoices', {
      id: id(),
      number: fmtInvoiceNumber(number),
      recipient: emailOf(name),
      customerName: name,
      total: wholePence(net + vat),
      vat,
      net,
      sentAt: ago(back),
      paid: paid ? 1 : 0,
      paidOn: paid ? ago(back - 20) : null,
      items: JSON.stringify([line]),
      category: 'contracting',
      enterprise: 'Contracting',
      createdAt: writtenOn(ago(back)),
    });
  }
  add('meta', { key: 'invoiceSeq', value: String(count) });
}
