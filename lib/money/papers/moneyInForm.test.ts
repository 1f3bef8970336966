import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { todayHere } from '@/lib/base/days';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';
import { applyMilkFromPull, getMilk, listMilk } from '@/lib/store/money/milk';
import { listMoneyIn, type MoneyInRecord } from '@/lib/store/money/moneyIn';
import { setInvoicePaid } from '@/lib/store/money/payments';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { forgetRow } from '@/lib/store/rows';
import {
  newMoneyIn,
  fromReading,
  fromStatement,
  statementsLike,
  whatLooksWrong,
  whatMoneyInLacks,
  saveMoneyIn,
} from './moneyInForm';

freshFarm();
freshHost();

const typed = { ...newMoneyIn(), gross: '£5,000', deductions: '180', vat: '12', day: '2026-09-24' };

test.each([
  ['livestockSales', 'registered', { gross: 5000, deductions: 180, vat: 12 }],
  ['livestockSales', 'none', { gross: 5000, deductions: 180, vat: null }],
  ['contracting', 'registered', { gross: 5000, deductions: null, vat: 12 }],
])('%s on a farm whose VAT scheme is %s', async (category, scheme, saved) => {
  await setVatScheme(scheme);
  await saveMoneyIn({ ...typed, category }, {});
  expect(await listMoneyIn()).toMatchObject([{ ...saved, category, receivedOn: '2026-09-24' }]);
});

test('a milk statement goes in with its money, and is confirmed where it waits', async () => {
  const milk = { litres: 182_000, pricePpl: 38.5, butterfat: 4.2, periodFrom: '2026-08-01', periodTo: '31/08/2026' };
  const read = fromReading({ category: 'milk', payer: 'Severn Dairies', gross: 70_070, date: '24/09/2026', milk });
  const answers = { ...read, protein: '3,4%', scc: '0' };
  await wholeOrNot(() => saveMoneyIn(answers, { source: 'photo' }));
  const [statement] = await listMilk();
  expect(statement).toMatchObject({
    ...{ buyer: 'Severn Dairies', litres: 182_000, butterfat: 4.2, protein: 3.4, scc: null, source: 'photo' },
    ...{ periodFrom: '2026-08-01', periodTo: '2026-08-31', paidOn: '2026-09-24' },
  });
  await saveMoneyIn({ ...fromStatement(statement!), litres: '181,500' }, { milkId: statement!.id });
  expect(await listMilk()).toMatchObject([{ litres: 181_500, pricePpl: 38.5, periodFrom: '2026-08-01' }]);
  expect(await listMoneyIn()).toHaveLength(1);
});

const august = { buyer: 'Severn Dairies', gross: 70_070, periodTo: '2026-08-31', paidOn: '2026-09-24' };
const emailed = { ...august, confirmed: 0, source: 'email', createdAt: '2026-09-25T08:00:00.000Z', litres: 182_000 };
const arrive = (...statements: object[]) =>
  applyMilkFromPull({ milk: statements.map((statement) => ({ ...emailed, ...statement })) });
/** Checks a statement that came by e-mail, as the one in the books with that place among those like it, or as another. */
async function check(milkId: string, place = -1) {
  const answers = fromStatement((await getMilk(milkId))!);
  const like = await statementsLike(milkId, answers);
  await saveMoneyIn(answers, { milkId, bookedId: like[place]?.id, source: 'email' });
  return like.map(({ question }) => question[1]);
}

test('a milk statement that came by e-mail is the one in the books, or another one, as the farmer says', async () => {
  const photo = { ...newMoneyIn('milk'), payer: 'Severn', gross: '70070', periodTo: '2026-08-31', day: '2026-09-21' };
  await saveMoneyIn({ ...photo, note: 'Two tanks short', enterprise: 'Cows' }, { source: 'photo' });
  await arrive({ id: 'same', docPath: 'august.pdf' }, { id: 'second' }, { id: 'july', periodTo: '2026-07-31' });
  const there = "paid 21/09/2026, is in your books. If it's that one, it takes these figures and counts once.";
  expect(await check('same', 0)).toEqual([`Severn, £70,070.00, ${there}`]);
  const money = { receivedOn: '2026-09-21', payer: 'Severn Dairies', note: 'Two tanks short', enterprise: 'Cows' };
  expect(await listMoneyIn()).toMatchObject([money]);
  const joined = { litres: 182_000, source: 'photo', docPath: 'august.pdf', confirmed: 1 };
  expect(await listMilk()).toMatchObject([joined, { id: 'second' }, { id: 'july' }]);

  expect(await check('second')).toEqual([`Severn Dairies, £70,070.00, ${there}`]); // two payments on account
  expect(await check('july')).toHaveLength(1); // paid on the day of the second
  expect(await listMoneyIn()).toHaveLength(3);
});

test.each([
  [{}, 1],
  [{ gross: 70_070.01 }, 0],
  [{ periodTo: '2026-07-31' }, 1],
  [{ periodTo: '2026-07-31', paidOn: '2026-09-25' }, 0],
  [{ periodTo: '2026-08-30', paidOn: '2026-10-01' }, 1],
  [{ periodTo: null, paidOn: '2026-09-01' }, 1],
  [{ periodTo: null, paidOn: '2026-10-24' }, 0],
])('beside the milk of August, paid on 24 September, %j is asked about: %i', async (statement, questions) => {
  await arrive({ id: 'booked' }, { id: 'other', ...statement });
  await check('booked');
  expect(await check('other')).toHaveLength(questions);
  expect(await listMoneyIn()).toHaveLength(2);
});

test('of a milk statement that came twice one stays, though each phone has booked another one first', async () => {
  await arrive({ id: 'first' }, { id: 'second' });
  const farm = await createFarmBackup('Hill Farm');
  await syncNow();
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await syncNow();
    await check('second');
    await check('first', 0);
  });
  await check('first');
  await check('second', 0);
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await onPhone('partner', syncNow);
  }
  const once = async () => {
    expect(await listMilk()).toMatchObject([{ id: 'first', confirmed: 1 }]);
    expect(await listMoneyIn()).toMatchObject([{ gross: 70_070 }]);
  };
  await once();
  await onPhone('partner', once);
});

test('a statement whose money was taken off the books isn’t in them', async () => {
  await arrive({ id: 'booked' }, { id: 'other' });
  await check('booked');
  const [{ id }] = (await listMoneyIn()) as [MoneyInRecord];
  await forgetRow('money_in', id); // as phones did once, that left the statement behind
  expect(await check('other')).toEqual([]);
});

test.each(['milk', 'livestockSales', 'delinked'])('%s of one payer, sum and day is asked about', async (category) => {
  const sale = { ...newMoneyIn(category), category, payer: 'Hereford Market', gross: '8,000', day: '2026-09-24' };
  await saveMoneyIn(sale, {});
  const asked = async (changes: object) => (await whatLooksWrong({ ...sale, ...changes }))?.[1];
  const words = 'Hereford Market, £8,000.00, paid 24/09/2026, is in your books. Saved again, it counts twice.';
  expect([await asked({}), await asked({ payer: '' })]).toEqual([words, words]);
  // Of a statement that came by e-mail, which may turn out to be no milk's
  expect((await whatLooksWrong(sale, 'emailed'))?.[1]).toBe(category === 'milk' ? undefined : words);
  for (const other of [{ payer: 'Ludlow Market' }, { gross: '8000.01' }, { day: '2026-09-25' }])
    expect(await asked(other)).toBeUndefined();
});

test('whatever an address brings in place of a reading, the form opens', () => {
  const odd = { category: 'bitcoin', payer: { a: 1 }, gross: [], date: 5, note: null, milk: 'x' };
  expect(fromReading(odd as object)).toEqual({ ...newMoneyIn('otherIncome'), day: '' });
});

test('an invoice that is being paid isn’t taken for more money', async () => {
  await addInvoiceRec({
    number: 'INV-0015',
    recipient: 'office@grange.example',
    customerName: 'The Grange',
    total: 120.00000000000001, // as the service host added it up
  });
  const asked = async (changes: object) => (await whatLooksWrong({ ...typed, deductions: '', ...changes }))?.[0];
  expect(await asked({ gross: '£120.00', category: 'contracting' })).toBe('Is that INV-0015 being paid?');
  expect(await asked({ gross: '120.01', category: 'contracting' })).toBeUndefined();
  expect(await asked({ gross: '120', category: 'contracting', payer: 'R. Beavan' })).toBeUndefined();
  for (const category of ['milk', 'schemes']) expect(await asked({ gross: '120', category })).toBeUndefined();
  await setInvoicePaid((await listInvoices())[0]!.id, true);
  const paid = { gross: '120', category: 'contracting', payer: 'Grange Ltd', day: todayHere() };
  expect(await asked(paid)).toBe('Is that INV-0015 being paid?');
  expect(await asked({ ...paid, payer: '' })).toBeUndefined();
  expect(await asked({ ...paid, day: '2026-09-24' })).toBeUndefined();
});

test.each([
  [{ gross: '' }, 'How much?'],
  [{ gross: '-5' }, 'How much?'],
  [{ day: fromReading({ date: '31/02/2026' }).day }, "That date didn't read"],
  [{ gross: '€5000' }, "That amount didn't read"],
  [{ deductions: 'EUR 180' }, "That amount didn't read"],
  [{ vat: '20 %' }, "That VAT didn't read"],
  [{ vat: '6000' }, 'Check the VAT'],
  [{ vat: '6000', deductions: 'none', category: 'contracting' }, undefined], // it has no box for either
  [{}, undefined],
])('%o is asked for', (answers, title) =>
  expect(whatMoneyInLacks({ ...typed, ...answers }, 'registered')?.[0]).toBe(title),
);
