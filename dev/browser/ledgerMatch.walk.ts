import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { linkOf } from '@/dev/host/ledger/links';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, farmCode, goBack, phoneWithFarm, picture, press, shown } from './app';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

/** A farm that is signed in to Xero, at its accounts. One of them was closed since it was matched. */
async function openMatching() {
  const page = await phoneWithFarm(app);
  const sql = `INSERT INTO ledger_links (farm, provider, signedInOn, tenants, org, accounts) VALUES (?, 'xero', ?, ?, 'farm', ?)`;
  const closed = JSON.stringify({ rent: 'x-closed' });
  app.service.db.prepare(sql).run(farmCode(app), today, JSON.stringify([{ id: 'farm', name: 'Made-up Farm' }]), closed);
  await page.setViewportSize({ width: 360, height: 640 });
  await page.goto('/ledgers');
  await press(page, /^Match your accounts/);
  await shown(page, /^Which of your Xero accounts/);
  return page;
}

const matches = () => linkOf(app.service, { farm: farmCode(app), provider: 'xero' }).accounts;
const pick = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true }).click();

test('the accounts are matched by hand and by Tovo, and saved once there is signal', async () => {
  const page = await openMatching();
  await picture(page, 'match');
  await press(page, /^Feed/);
  await picture(page, 'match-picker');
  await press(page, 'Every account ›');
  await pick(page, '200 · Livestock sales');
  await press(page, 'Ask Tovo about the rest');
  await shown(page, /^Amber ones are/);
  await picture(page, 'match-tovo');
  await page.getByRole('button', { name: 'Save' }).scrollIntoViewIfNeeded();
  await picture(page, 'match-foot');

  await cutSignal(page);
  await press(page, 'Save');
  await shown(page, 'Not saved');
  await picture(page, 'match-offline');
  await press(page, 'OK');
  await cutSignal(page, false);
  await press(page, 'Save');
  await shown(page, /matched\. Change any of them$/);
  expect(matches()).toMatchObject({ feed: 'x-200', rent: 'x-430', fuel: 'x-400' });
});

test('Back asks before it loses what was picked', async () => {
  const page = await openMatching();
  await press(page, /^Rent.*Pick one/);
  await pick(page, '430 · Rent and rates');
  await goBack(page);
  await shown(page, 'What you picked here would be lost.');
  await press(page, 'Stay');
  await shown(page, '430 · Rent and rates');
  await goBack(page);
  await press(page, 'Leave');
  await shown(page, 'Match your accounts');
  expect(matches()).toEqual({ rent: 'x-closed' });
});
