import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { appWithHost, picture, press, shown, shownExactly } from './app';
import { barriers } from './axe';

const app = appWithHost();

/** A backed-up farm's own code. */
async function otherFarm() {
  const other = await app.open('/referrals');
  await press(other, 'Back up and get my link');
  await shown(other, 'Show them this');
  await other.context().close();
  return (app.service.db.prepare('SELECT refCode FROM farms').get() as { refCode: string }).refCode;
}

test('a farm that comes by a link gets its own, and cards to hand round on one sheet', async () => {
  const code = await otherFarm();
  const page = await app.open(`/referrals?code=${code.toLowerCase()}`);
  await shown(page, `We've kept the code ${code}`);
  await picture(page, 'referrals-none');
  await press(page, 'Back up and get my link');
  await shown(page, 'You came to Tavrel through Tavrel farm.');
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'referrals');
  for (const [at, name] of ['Show them this', "What you've earned", 'Farms you'].entries()) {
    await page
      .getByText(name)
      .first()
      .evaluate((head) => head.scrollIntoView());
    await picture(page, `referrals-${at + 1}`);
  }

  const [sheet] = await Promise.all([
    page.context().waitForEvent('page'),
    press(page, 'Print referral cards for the mart'),
  ]);
  const pdf = Buffer.from(await (await fetch(sheet.url())).arrayBuffer());
  writeFileSync('dist/walks/referral-cards.pdf', pdf); // to look at
  expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(1);
  await sheet.close();

  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  for (const [at, name] of [
    "You're a",
    'Show them this',
    'Share my link',
    "What you've earned",
    'Farms you',
  ].entries()) {
    await page
      .getByText(name)
      .first()
      .evaluate((head) => head.scrollIntoView());
    await picture(page, `referrals-200-${at + 1}`);
  }
});

test('a backed-up farm that opens a link claims its code, and without signal sees the last figures', async () => {
  const code = await otherFarm();
  const page = await app.open('/referrals');
  await press(page, 'Back up and get my link');
  await page.getByLabel('Their code').scrollIntoViewIfNeeded();
  expect(await barriers(page)).toEqual([]);
  await picture(page, 'referrals-claim');
  await page.goto(`/referrals?code=${code}`);
  await shown(page, /is now down as the farm that told you/);
  await picture(page, 'referrals-done');
  await press(page, 'OK');
  await shown(page, 'You came to Tavrel through Tavrel farm.');
  await page.route('**/api/**', (route) => route.abort());
  await page.reload();
  await shownExactly(page, 'No signal — these are the figures from last time.');
});
