import { test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, phoneWithFarm, picture, press } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: todayIso(), cattle: 60 }) });

test('a mailbox is linked, looked through and left again, and its bills wait to be checked', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/bills-email');
  await page.getByText('Ask your suppliers').waitFor();
  await page.reload(); // by now Gmail asks whether mail may go to the farm's address
  await press(page, 'Confirm forwarding');
  await press(page, 'Done that');
  await page.getByText('Gmail is waiting for you to confirm forwarding').waitFor({ state: 'hidden' });
  await page.getByText('Ask your suppliers').scrollIntoViewIfNeeded();
  await picture(page, 'bills-email');

  await press(page, 'Connect BT, Yahoo, iCloud or other');
  await page.getByLabel('Your email address').fill('hill.farm@yahoo.com');
  await page.getByLabel('App password').fill('wrong');
  await picture(page, 'bills-email-yahoo');
  await press(page, 'Connect Yahoo');
  await page.getByText(/Yahoo turned that password down/).waitFor();
  await page.getByLabel('App password').fill('abcd efgh');
  await cutSignal(page);
  await press(page, 'Connect Yahoo');
  await page.getByText('Needs signal. Try again when you have bars.').waitFor();
  await cutSignal(page, false); // and what was typed is still there
  await press(page, 'Connect Yahoo');
  await page.getByText('Found 3 bills').waitFor();
  await press(page, 'OK');
  await press(page, /Looked at, not filed/);
  await page.getByText("didn't look like a bill").waitFor();
  await picture(page, 'bills-email-linked');

  const signIn = page.waitForEvent('popup');
  await press(page, 'Connect Gmail');
  await press(page, 'Carry on');
  const google = await signIn;
  await google.getByLabel('Let Tavrel read your email').check();
  await google.getByText('Continue').click();
  await page.getByText('Found 3 bills').waitFor();
  await press(page, 'OK');
  await page.getByText('✓ Gmail').waitFor();

  await cutSignal(page);
  await press(page, 'Look for bills now');
  await page.getByText('Needs signal', { exact: true }).waitFor();
  await press(page, 'OK');
  await cutSignal(page, false);

  await press(page, 'Forward bills from another email instead ›');
  await press(page, 'Check');
  await page.getByText('Nothing new yet').waitFor();
  await picture(page, 'bills-email-forward');

  await page.getByRole('button', { name: 'Disconnect' }).first().click();
  await page.getByRole('dialog').getByText('Disconnect', { exact: true }).click();
  await page.getByText('✓ Yahoo').waitFor({ state: 'hidden' });
});
