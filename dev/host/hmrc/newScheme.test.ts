import { beforeEach, expect, test, vi } from 'vitest';
import { answerYearEnd, closeBooks, soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { saveFarmSettings } from '@/lib/account/settings/saveSettings';
import { itsaDraft, itsaYearEnd } from '@/lib/books/incomeTax/itsa';
import { getFarmCode } from '@/lib/link/call';
import { joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { farmBooks } from '@/lib/money/totals/books';
import { booksCsv } from '@/lib/money/totals/booksCsv';
import { addBill } from '@/lib/store/money/bills';
import { countVatToFill } from '@/lib/store/money/bookChecks';
import { addMoneyIn } from '@/lib/store/money/moneyIn';

freshFarm();
freshHost();

const goTo = (day: string) => vi.setSystemTime(new Date(`${day}T10:00Z`));
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T10:00Z') });
  return () => vi.useRealTimers();
});

const sale = (receivedOn: string) =>
  addMoneyIn({ payer: 'Mart', category: 'cropSales', gross: 60_000, vat: 10_000, receivedOn });
const cost = (billedOn: string, vat: number | null = 2000) =>
  addBill({ payee: 'Teme Tractors', category: 'repairs', amount: 12_000, vat, billedOn, dueDate: billedOn });

const years = async () => [
  (await farmBooks('2025-04-06', '2026-04-05')).profit,
  (await farmBooks('2026-04-06', '2027-04-05')).profit,
];

test('a farm that leaves VAT keeps the profit of the days before, on its phones and at HMRC', async () => {
  await sale('2025-09-01');
  await cost('2025-10-02');
  await sale('2026-05-01');
  await soleTraderAtHmrc();
  await closeBooks('2025-26', '2026-04-05');
  await answerYearEnd('2025-26');

  goTo('2026-09-01');
  await saveFarmSettings({ vatScheme: 'none' }, 'from today');
  await cost('2026-09-01');
  const profits = [40_000, 38_000];
  expect(await years()).toEqual(profits);
  expect(booksCsv(await farmBooks('2026-04-06', '2027-04-05'))).toContain(
    '"At first: Figures are net of VAT. Then: Not VAT registered: costs include VAT."',
  );
  await syncNow();
  expect(await itsaYearEnd('2025-26')).toMatchObject({ adjustments: { stale: false }, missing: [] });
  expect((await itsaDraft('2026-27', '2026-10-05')).profit).toBe(38_000);
  const farm = (await getFarmCode())!;
  await onPhone('partner', async () => {
    await joinFarm(farm);
    expect(await years()).toEqual(profits);
  });

  await saveFarmSettings({ vatScheme: 'flat' }, 'always');
  expect(await years()).toEqual([48_000, 48_000]);
});

test('a farm that registers isn’t asked for the VAT of the days before', async () => {
  await saveFarmSettings({ vatScheme: 'none' }, 'always');
  await cost('2026-04-30', null);
  await saveFarmSettings({ vatScheme: 'registered' }, 'from today');
  expect(await countVatToFill()).toBe(0);
  await cost('2026-05-01', null);
  expect(await countVatToFill()).toBe(1);
});
