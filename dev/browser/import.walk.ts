import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { takeForm } from '@/dev/host/agent';
import { recordsOf } from '@/dev/host/play';
import { writeRecords } from '@/dev/host/records';
import { cattleOf, herdFile, herdOf } from '@/dev/host/register';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import { fmtShortDate } from '@/lib/base/format';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  farmCode,
  goBack,
  partnerPhone,
  phoneWithFarm,
  picture,
  press,
  scrollList,
  shown,
  tab,
} from './app';
import { barriers } from './axe';

const today = todayIso();
const farm = makeTestHerd({ today, cattle: 40 });
const app = appWithHost({ testHerd: () => farm });

async function look(page: Page, name: string) {
  await page.waitForTimeout(300);
  await picture(page, `import-${name}`);
  expect(await barriers(page)).toEqual([]);
}

test('a herd file that lacks two of the cattle, read without signal; the next day they are written down as sold', async () => {
  const page = await phoneWithFarm(app);
  const listed = herdOf(app.service, farmCode(app)).filter(({ createdAt }) => createdAt < today);
  const old = listed.filter(({ dob, arrivedOn }) => dob && dob < '2024' && !arrivedOn);
  const gone = old.slice(0, 2);
  const bought = { ...old[2]!, id: 'bought', tag: 'UK349217700777', arrivedOn: today };
  const mistyped = { ...old.findLast(({ damTag }) => damTag)!, tag: 'UK349217700888' };
  const here = listed.filter((animal) => !gone.includes(animal) && animal.id !== mistyped.id);
  const file = join(tmpdir(), `herd-${process.pid}.csv`);
  writeFileSync(file, herdFile([...here, bought, mistyped], today));

  app.service.answers.bcmsHerd = { csv: herdFile(listed, today) };
  await page.goto('/import-herd');
  await shown(page, "BCMS's list of your holding");
  await look(page, 'start');
  await allScreensHere(page);
  await cutSignal(page);
  const picker = page.waitForEvent('filechooser');
  await press(page, 'Choose herd file');
  await (await picker).setFiles(file);
  await shown(page, /the count matches their own total/);
  await look(page, 'compared');
  await shown(page, '2 on your register are not on this export');
  await shown(page, '1 has another tag on this export');
  await press(page, /On the export: UK 349217 700888/);
  await press(page, 'Something wrong here?');
  await page.getByLabel('Its tag').fill(mistyped.tag);
  await look(page, 'other-tag');
  await press(page, 'Put it right');
  await page.getByLabel('Its tag').waitFor({ state: 'hidden' });
  await goBack(page);
  await shown(page, 'Now the same as on the export');
  await press(page, 'They went off');
  await look(page, 'sure');
  await press(page, 'Mark 2');
  await shown(page, '2 marked as moved off.');
  await press(page, 'OK');
  await press(page, 'Add 1 to the register');
  await shown(page, '1 animal added.');
  await press(page, 'Done');
  await cutSignal(page, false);

  const statuses = () =>
    recordsOf(app.service, farmCode(app), 'animals')
      .filter(({ id, tag }) => tag === bought.tag || gone.some((one) => one.id === id))
      .map(({ status }) => status)
      .sort();
  await expect.poll(statuses).toEqual(['moved_off', 'moved_off', 'on_farm']);
  const other = await partnerPhone(app);
  await other.goto(`/animal/${gone[0]!.id}`);
  await shown(other, 'Moved off — no longer on the BCMS herd export');

  // The next day the farmer finds the time to write down where they went.
  await page.clock.install({ time: Date.now() + 86_400_000 });
  await page.goto('/new/movement');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Hexham');
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  for (const { tag } of gone) {
    await page.getByLabel('Type the tag number').fill(tag!.slice(-6));
    await look(page, 'sale-found');
    await page.getByRole('checkbox', { name: /taken off by BCMS's list/, checked: false }).click();
  }
  await press(page, 'Next');
  await look(page, 'sale-check');
  await press(page, 'Save — done');
  await press(page, 'Done');
  await page.goto(`/animal/${gone[0]!.id}`);
  await shown(page, 'Moved off to Hexham');
  await look(page, 'sale-animal');
  await page.goto('/register');
  await shown(page, /marked NOT YET$/);
  const sale = page.getByRole('row').filter({ hasText: `${fmtShortDate(addDays(today, 1))}Hexham` });
  while (!(await sale.count())) await scrollList(page, 1000);
  await sale.first().scrollIntoViewIfNeeded();
  await look(page, 'sale-register');
});

test('another holding’s morning list takes nothing off, though we are the agent, but asks', async () => {
  const page = await phoneWithFarm(app);
  const theirs = herdOf(app.service, farmCode(app))
    .slice(0, 12)
    .map((animal, i) => ({ ...animal, tag: `UK1111111000${i + 10}`, damTag: null }));
  app.service.answers.bcmsHerd = { takenAt: `${today}T04:00:00.000Z`, csv: herdFile(theirs, today) };
  takeForm(app.service, farmCode(app));
  app.service.clock.daysAhead++;
  await page.evaluate(() => globalThis.__tavrelOnChange!());
  const cattle = () => cattleOf(app.service, farmCode(app)).filter(({ status }) => status === 'on_farm').length;
  const before = cattle();
  await page.goto('/appoint-agent');
  await shown(page, 'Tavrel is your agent');
  await page.goto('/');
  await shown(page, "BCMS and your herd don't match");
  await look(page, 'not-ours-home');
  await page.getByText("BCMS and your herd don't match").click();
  await shown(page, /^BCMS's own list of your holding/);
  await look(page, 'not-ours');
  await press(page, 'They went off');
  await shown(page, /This list names 0 of your \d+ cattle\./);
  await look(page, 'not-ours-sure');
  await press(page, 'Go back');
  expect(cattle()).toBe(before);
});

test('a list in any form is read by the service host; a market’s says nothing of who has gone', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/import-herd');
  await press(page, 'Read the list');
  await shown(page, 'Nothing to read');
  await press(page, 'OK');
  await page.getByLabel('Your herd list').fill('lot 4, a nice one');
  await press(page, 'Read the list');
  await shown(page, "Couldn't find animals");
  await press(page, 'OK');
  await page.getByLabel('Your herd list').fill('lot 4  UK 111111 100001 Limousin X heifer, born 14/03/2024');
  await press(page, 'Read the list');
  await shown(page, 'Tovo read your list — 1 animal found.');
  await shown(page, 'cattle · female · Limousin X · born 2024-03-14');
  await look(page, 'market');
  expect(await page.getByText('not on this export').count()).toBe(0);
  await press(page, 'Start again');
  expect(await page.getByLabel('Your herd list').inputValue()).toMatch(/^lot 4/);
});

test('an empty flock leads to Record, and lambs recorded there are counted', async () => {
  app.service.testHerd = undefined;
  const page = await app.open('/');
  await page.goto('/flock');
  await shown(page, '0 sheep on the farm.');
  await look(page, 'flock-empty');
  await press(page, 'Put them in from Record ›');
  await press(page, /^Birth \/ Death/);
  await press(page, /^Birth Passport/);
  await press(page, 'Lamb');
  await press(page, 'Next');
  await page.getByLabel('How many lambs').fill('3');
  await press(page, 'Save — done');
  await tab(page, 'Home');
  await page.goto('/flock');
  await shown(page, '3 sheep on the farm.');
});

test('the flock by its groups, one of which gets another name on another phone', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/flock');
  await shown(page, /^[1-9]\d+ sheep on the farm\.$/);
  await look(page, 'flock');
  const group = recordsOf(app.service, farmCode(app), 'flock').find(({ headCount }) => headCount > 0);
  writeRecords(app.service.db, farmCode(app), 'flock', [{ ...group!, name: 'Tack sheep' }]);
  await page.evaluate(() => globalThis.__tavrelOnChange!());
  await shown(page, 'Tack sheep');
});
