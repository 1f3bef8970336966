import { beforeEach, expect, test, vi } from 'vitest';
import { answerYearEnd, closeBooks, farmAtHmrc, soleTraderAtHmrc } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { saveFarmSettings } from '@/lib/account/settings/saveSettings';
import { itsaDraft, itsaYearEnd } from '@/lib/books/incomeTax/itsa';
import { draftReturn, obligations } from '@/lib/books/vat/returns';
import { getFarmCode } from '@/lib/link/call';
import { joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { farmBooks } from '@/lib/money/totals/books';
import { booksCsv } from '@/lib/money/totals/booksCsv';
import { addBill } from '@/lib/store/money/bills';
import { countVatToFill, setLineVat } from '@/lib/store/money/bookChecks';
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
  await saveFarmSettings({ vatScheme: 'none' }, { fromToday: true });
  await cost('2026-09-01');
  const profits = [40_000, 38_000];
  expect(await years()).toEqual(profits);
  expect(booksCsv(await farmBooks('2026-04-06', '2027-04-05'))).toContain(
    '"Figures are net of VAT. From 1 Sep 2026 on: Not VAT registered: costs include VAT."',
  );
  await syncNow();
  expect(await itsaYearEnd('2025-26')).toMatchObject({ adjustments: { stale: false }, missing: [] });
  expect((await itsaDraft('2026-27', '2026-10-05')).profit).toBe(38_000);
  const farm = (await getFarmCode())!;
  await onPhone('partner', async () => {
    await joinFarm(farm);
    expect(await years()).toEqual(profits);
  });

  await saveFarmSettings({ vatScheme: 'flat' });
  expect(await years()).toEqual([48_000, 48_000]);
});

test('a farm that leaves VAT tells HMRC the VAT of the days before, also of what isn’t paid yet', async () => {
  await farmAtHmrc('cash');
  await cost('2026-08-20');
  goTo('2026-09-14');
  await saveFarmSettings({ vatScheme: 'none' }, { fromToday: true });
  await cost('2026-09-14');
  await sale('2026-09-14');
  await syncNow();
  const returns = await Promise.all((await obligations()).filter(({ status }) => status === 'O').map(draftReturn));
  expect(returns.map(({ vat }) => vat.owed)).toEqual([0, 0, -2000]);
  expect((await obligations())[2]).toMatchObject({ start: '2026-07-01', end: '2026-09-13' });
});

test('a farm that registers is asked for no VAT of the days before, and claims none', async () => {
  await saveFarmSettings({ vatScheme: 'none' });
  await cost('2026-04-29');
  await cost('2026-04-30', null);
  await saveFarmSettings({ vatScheme: 'registered' }, { fromToday: true });
  expect(await countVatToFill()).toBe(0);
  const id = await cost('2026-05-01', null);
  expect(await countVatToFill()).toBe(1);
  await setLineVat('bill', id, 1000);
  const due = await farmAtHmrc();
  expect(due).toMatchObject({ start: '2026-04-01', end: '2026-06-30' });
  expect((await draftReturn(due)).vat).toMatchObject({ owed: -1000, holes: { vatUnknown: [] } });
});

test('a scheme picked by mistake and put back the same day leaves the books as they were', async () => {
  await cost('2026-04-20');
  await cost('2026-05-01');
  const forAccountant = async () => booksCsv(await farmBooks('2026-04-06', '2027-04-05'));
  const before = await forAccountant();
  await saveFarmSettings({ vatScheme: 'none' }, { fromToday: true });
  await saveFarmSettings({ vatScheme: 'registered' }, { fromToday: true });
  expect(await forAccountant()).toBe(before);
});
