import { cleanup, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { closeBooks, soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { recordDeath, recordMovements, setPurchasePriceMany } from '@/lib/store/herd/animals';
import { addBill } from '@/lib/store/money/bills';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { addReceipt } from '@/lib/store/money/receipts';
import Books from '@/routes/books';
import IncomeTaxYear from '@/routes/income-tax-year';
import YearEndScreen from '@/routes/year-end';
import { params, press, type } from './setup';

freshFarm();
freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-28T09:00Z') });
  return () => vi.useRealTimers();
});

/** £11,945.75 comes in and £12,958.11 goes out, which leaves −£1,012.36; and a quad bike for £5,995. All without VAT. */
async function keepBooks() {
  const market = { payer: 'Market', category: 'livestockSales' };
  await addMoneyIn({ ...market, gross: 8435.5, deductions: 253.07, receivedOn: '2025-11-14' });
  await addMoneyIn({ ...market, gross: 1000, receivedOn: '2025-04-05' }); // of the year before
  await addMoneyIn({ payer: 'Rural Payments', category: 'schemes', gross: 2310.25, receivedOn: '2026-04-05' });
  await addMoneyIn({ payer: 'Ned', category: 'contracting', gross: 1440, vat: 240, receivedOn: '2026-01-20' });
  const bill = { vat: 0, dueDate: '' };
  await addBill({ ...bill, payee: 'Market', category: 'livestock', amount: 2300, billedOn: '2025-09-12' });
  await addBill({ ...bill, payee: 'Border Feeds', category: 'feed', amount: 6789.45, billedOn: '2025-12-31' });
  const spend = (category: string, total: number, vat: number) =>
    addReceipt({ supplier: category, category, total, vat, spentAt: '2025-08-08' });
  await spend('vet', 354.6, 59.1);
  await spend('vehicle', 1111.11, 185.19);
  await spend('office', 333.33, 55.56);
  await spend('power', 2222.22, 105.82);
  await spend('capital', 7194, 1199);
}

/** At the year's end: three cows and two calves born here, and two heifers bought for £1,150 each. */
async function keepHerd() {
  const cow = { femaleType: 'cow', dob: '2019-05-01' } as const;
  const heifer = { femaleType: 'heifer', dob: '2024-02-10' } as const;
  await keepAnimals(cow, cow, cow, cow, heifer, heifer);
  await recordMovements(['4', '5'], { direction: 'on', place: 'Ludlow', date: '2025-09-12' });
  await setPurchasePriceMany(['4', '5'], 1150);
  await recordDeath({ animalId: '0', date: '2026-01-03' });
  for (const dob of ['2026-02-20', '2026-03-20', '2026-04-06']) await born('', { dob });
}

test('the books, the year-end pack and the tax return agree on a year with a loss', async () => {
  await keepBooks();
  await keepHerd();
  await soleTraderAtHmrc();

  Object.assign(params, { from: '2025-04-06', to: '2026-04-05', label: 'Tax year 25/26' });
  render(<Books />);
  for (const amount of ['−£1,012', '£11,945.75', '£12,958.11'])
    expect(await screen.findAllByText(amount)).toHaveLength(2); // of the year, and of the whole farm as its one part
  cleanup();

  // Home-bred cattle count at 60% of their value: 3 × £855.30 and 2 × £186.15. With the heifers and the shed that makes
  // £6,472.76, which is £1,417.36 less than a year before. Private were £324.07, £41.67 and £264.55.
  render(<YearEndScreen />);
  await type('Cows · 3 head', '1425.50');
  await type('Calves under a year · 2 head', '310.25');
  await type('Other cattle · 2 head', '1300');
  await type('Worth, all together', '1,234.56');
  await type("All stock a year before (from last year's accounts)", '£7,890.12');
  await type('Pickup %', '35');
  await type('Phone %', '15');
  await type('House power %', '12.5');
  await press('Save and work it out');
  await screen.findByText('Saved. Taxable profit: −£7,794.43');
  screen.getByText(
    '−£1,012.36 in the books, less £1,417.36 change in stock, less £5,995.00 on machines and kit. To 5 Apr 2026.',
  );
  screen.getByText(/^£630.29 of the costs was private/);
  cleanup();

  await closeBooks('2025-26', '2026-04-05');
  params.taxYear = '2025-26';
  render(<IncomeTaxYear />);
  await screen.findByText('This year made a loss of £7,794.43. What should happen to it?');
  for (const amount of ['−£1,417.36', '£630.29', '−£5,995.00', '£7,794.43']) screen.getByText(amount);
});
