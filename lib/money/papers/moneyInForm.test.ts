import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { todayHere } from '@/lib/base/days';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';
import { applyMilkFromPull, getMilk, listMilk } from '@/lib/store/money/milk';
import { listMoneyIn, type MoneyInRecord } from '@/lib/store/money/moneyIn';
import { setInvoicePaid } from '@/lib/store/money/payments';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { forgetRow } from '@/lib/store/rows';
import { newMoneyIn, fromReading, fromStatement, whatLooksWrong, whatMoneyInLacks, saveMoneyIn } from './moneyInForm';

freshFarm();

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

test('a milk statement that came by photo and by e-mail books its money once, whichever is put in first', async () => {
  const august = { buyer: 'Severn Dairies', gross: 70_070, periodTo: '2026-08-31' };
  const photo = fromReading({ category: 'milk', payer: 'Severn', gross: 70_070, date: '2026-09-24', milk: august });
  const emailed = { ...august, confirmed: 0, source: 'email', createdAt: '2026-09-25T08:00:00.000Z', litres: 182_000 };
  expect(await whatLooksWrong(photo)).toBeNull();
  await saveMoneyIn({ ...photo, note: 'Two tanks short', enterprise: 'Cows' }, { source: 'photo' });
  await applyMilkFromPull({
    milk: [
      { ...emailed, id: 'august', docPath: 'august.pdf' },
      { ...emailed, id: 'july', periodTo: '2026-07-31' },
    ],
  });
  const confirm = async (milkId: string) => {
    const answers = fromStatement((await getMilk(milkId))!);
    expect(await whatLooksWrong(answers, milkId)).toBeNull();
    await saveMoneyIn(answers, { milkId, source: 'email' });
  };
  const open = fromStatement((await getMilk('august'))!); // another phone has the form open meanwhile
  await confirm('august');
  await saveMoneyIn(open, { milkId: 'august', source: 'email' });
  const once = { payer: 'Severn Dairies', note: 'Two tanks short', enterprise: 'Cows' };
  expect(await listMoneyIn()).toMatchObject([once]);
  expect(await listMilk()).toMatchObject([
    { litres: 182_000, confirmed: 1, source: 'photo', docPath: 'august.pdf' },
    { id: 'july' },
  ]);
  await confirm('july');
  expect(await listMoneyIn()).toHaveLength(2);
  expect((await whatLooksWrong(photo))?.[0]).toBe('Is that in already?');
  expect(await whatLooksWrong({ ...photo, day: '2026-10-24' })).toBeNull();
});

test('two payments on account of one milk month both count, and one that was e-mailed twice does once', async () => {
  const half = { buyer: 'Severn', gross: 9000, periodTo: '2026-08-31', confirmed: 0, source: 'email', createdAt: 'x' };
  const days = { first: '2026-08-15', second: '2026-08-31', again: '2026-08-31' };
  await applyMilkFromPull({ milk: Object.entries(days).map(([id, paidOn]) => ({ ...half, id, paidOn })) });
  for (const milkId of Object.keys(days)) await saveMoneyIn(fromStatement((await getMilk(milkId))!), { milkId });
  expect((await listMoneyIn()).map(({ receivedOn }) => receivedOn)).toEqual(['2026-08-31', '2026-08-15']);
});

test('a statement whose money was taken off the books isn’t in them', async () => {
  const photo = fromReading({ category: 'milk', gross: 900, date: '2026-09-24', milk: { periodTo: '2026-08-31' } });
  await saveMoneyIn(photo, { source: 'photo' });
  const [{ id }] = (await listMoneyIn()) as [MoneyInRecord];
  await forgetRow('money_in', id); // as phones did once, that left the statement behind
  expect(await whatLooksWrong(photo)).toBeNull();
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
  expect(await asked({ gross: '120', category: 'milk' })).toBeUndefined();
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
