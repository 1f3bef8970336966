import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { writeRecords } from '@/dev/host/records';
import { addDays, todayIso } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { appWithHost, farmCode, goBack, picture, press, shown, tab } from './app';
import { barriers } from './axe';

const today = todayIso();
const cow = { id: 'cow', tag: 'UK349217100001', species: 'cattle', status: 'on_farm', createdAt: today };
const settings = { vatScheme: 'registered', vatNumber: 'GB 980 7806 84' };
const meta = Object.entries(settings).map(([key, value]) => ({ key, value }));
const app = appWithHost({ testHerd: () => ({ animals: [cow], meta }) });
const due = (days: number) => addDays(today, days);

/** Opens the form that a photographed paper leads to, and saves it. */
async function save(page: Page, form: 'bill' | 'receipt', reading: object) {
  await page.goto(`/new/${form}?prefill=${encodeURIComponent(JSON.stringify(reading))}`);
  await press(page, /^Save — /);
}

async function saveBill(page: Page, payee: string, dueDate: string) {
  await save(page, 'bill', { payee, amount: 120, vat: 20, dueDate, invoiceDate: today });
  await page.getByLabel("Who's owed").waitFor({ state: 'detached' });
}

test('a bill that comes by e-mail too stands once, and the next delivery’s waits to be approved', async () => {
  const page = await app.open();
  await saveBill(page, 'Ridge Feeds', due(28));
  await saveBill(page, 'Hill Vets', due(28));
  const emailed = {
    amount: 120,
    vat: 20,
    dueDate: due(28),
    paid: 0,
    confirmed: 0,
    createdAt: new Date().toISOString(),
  };
  const feed = { ...emailed, payee: 'Ridge Feeds Ltd', source: 'email', sender: 'accounts@ridge-feeds.example' };
  const vets = { ...emailed, payee: 'Hill Vets', source: 'email', sender: 'office@hill-vets.example' };
  writeRecords(app.service.db, farmCode(app), 'bills', [
    { ...feed, id: 'copy', reference: 'RF-7001', billedOn: today },
    { ...feed, id: 'next', reference: 'RF-7044', billedOn: addDays(today, -1) },
    { ...vets, id: 'alike', reference: 'HV-12', billedOn: addDays(today, -6) },
  ]);
  await tab(page, 'Money');
  await press(page, /^Bills/);
  await shown(page, /^Looks like one you have: Hill Vets, £120.00/);
  await shown(page, 'To approve · 2');
  await shown(page, 'RF-7044');
  await picture(page, 'papers emailed');
  expect(await barriers(page)).toEqual([]);
});

test('a receipt is for the bill that the farmer names, or counts by itself: in books, list and VAT return', async () => {
  const page = await app.open();
  await saveBill(page, 'Ridge Feeds', due(21));
  await saveBill(page, 'Ridge Feeds', due(28));
  const answers = [["It's another purchase"], ['It paid another bill', 'It did']];
  for (const given of answers) {
    await save(page, 'receipt', { supplier: 'Ridge Feeds', total: 120, vat: 20, date: today });
    await shown(page, 'Did that pay the bill?');
    await picture(page, 'papers receipt');
    expect(await barriers(page)).toEqual([]);
    for (const answer of given) await press(page, answer);
    await page.getByLabel('Supplier').waitFor({ state: 'detached' });
  }
  await tab(page, 'Money');
  await shown(page, '−£300.00');
  await press(page, /^Bills/);
  await press(page, 'To pay · 1');
  await shown(page, new RegExp(fmtDate(due(21))));
  await press(page, 'Paid by month');
  await press(page, /^\w+ 20\d\d.*£240.00/);
  await shown(page, 'for the bill');
  await picture(page, 'papers month');

  await goBack(page);
  await press(page, /^Profit & loss/);
  await press(page, /^VAT returns/);
  const opened = page.waitForEvent('popup');
  await press(page, 'Sign in to HMRC');
  await (await opened).getByText('Let Tavrel send returns').click();
  await press(page, /Can be sent from/);
  await shown(page, 'HMRC owes you');
  await shown(page, '£60.00');
  await picture(page, 'papers vat');
});
