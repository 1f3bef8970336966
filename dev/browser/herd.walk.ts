import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { appWithHost, goBack, phoneWithFarm, picture, shown, tab } from './app';
import { barriers } from './axe';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

/** The first button whose name has these words in it. */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true }).first().click();

/** The screen as it stands can be used by everyone, and has a picture to look at. */
async function look(page: Page, name: string) {
  await page.waitForTimeout(300);
  await picture(page, `herd-${name}`);
  expect(await barriers(page)).toEqual([]);
}

test('an empty farm: the way to fill it, and herds with nothing in them', async () => {
  app.host = undefined;
  const page = await app.open('/livestock');
  await shown(page, 'No animals yet. Make Tavrel your BCMS agent');
  await shown(page, 'None yet');
  await look(page, 'empty');
  await press(page, 'Appoint us as your agent to add your livestock');
  await expect.poll(() => page.url()).toMatch(/\/appoint-agent$/);
  for (const [path, text] of Object.entries({
    '/livestock?herd=beef': 'No animals yet.',
    '/herd': 'cattle on the farm',
    '/herd?type=sheep&view=groups': 'Nothing in any group yet.',
    '/herd?type=dairy&view=groups': 'None at the moment',
    '/herd?type=beef&view=health&list=tb': 'No cattle over six weeks old',
  })) {
    await page.goto(path);
    await shown(page, text);
    await look(page, `empty${path.replace(/\W+/g, '-')}`);
  }
});

test('from the tab through a herd to an animal, and back', async () => {
  const page = await phoneWithFarm(app);
  await look(page, 'home');
  await press(page, /^Beef, \d+/);
  await shown(page, 'cattle on the farm');
  await look(page, 'hub');
  await press(page, /^Groups/);
  await shown(page, /in \d groups\. Tap one/);
  await look(page, 'groups');
  await press(page, /^Breeding, \d+/);
  await page.getByRole('heading', { name: 'Beef · Breeding' }).waitFor();
  await look(page, 'group');
  const row = page.getByRole('button', { name: /^UK .*years/ }).first();
  const tag = (await row.textContent())!.match(/^UK \d{6}\s+(\d{6})/)![1]!;
  await page.getByPlaceholder(/^Search \d+ by tag or breed$/).fill(tag);
  await expect.poll(() => page.getByRole('button', { name: /^UK / }).filter({ visible: true }).count()).toBe(1);
  await row.click();
  await expect.poll(() => page.url()).toMatch(/\/animal\/test-/);
  for (let i = 0; i < 4; i++) await goBack(page);
  await shown(page, /^\d+ sheep$/);
});

test('each health list, by its tile', async () => {
  const page = await phoneWithFarm(app);
  await press(page, /^Beef, \d+/);
  await press(page, /^Health/);
  await shown(page, /an eye this week/);
  await look(page, 'health');
  const lists = {
    'TB test': 'Record a TB test',
    'In withdrawal': 'Record a treatment',
    '16 / 30 / 36-month checks': 'Bulls by 16 months.',
    'Animals to move age groups': 'Cattle that move up an age group',
  };
  for (const [title, text] of Object.entries(lists)) {
    await press(page, title);
    await page.getByRole('heading', { name: `Beef · ${title}` }).waitFor();
    await shown(page, text);
    await look(page, `list-${title.split(' ').at(-1)}`);
    await goBack(page);
  }

  // A TB test that was written down by mistake is deleted where the last one shows.
  await press(page, 'TB test');
  await page.getByText('Tests on record').scrollIntoViewIfNeeded();
  const tests = page.getByRole('button', { name: /all clear$/ });
  const before = await tests.count();
  await look(page, 'tb-tests');
  await tests.first().click();
  await shown(page, 'Delete this TB test?');
  await look(page, 'tb-delete');
  await press(page, 'Delete');
  await expect.poll(() => tests.count()).toBe(before - 1);
});

test('the register: filters, a whole tag typed, and a list to mark from, which Back leaves', async () => {
  const page = await phoneWithFarm(app);
  await page.goto('/livestock?herd=beef');
  await press(page, /^Filter & sort/);
  await look(page, 'filters');
  await press(page, 'Cow');
  await shown(page, /^Hide filters — \d+ of \d+$/);
  await press(page, 'Clear filters');
  await press(page, /^Hide filters/);

  const cow = farm.animals!.find(({ femaleType, status }) => femaleType === 'cow' && status === 'on_farm')!;
  await page.getByLabel('Search by tag number').pressSequentially(String(cow.tag));
  await expect.poll(() => page.url()).toContain(`/animal/${cow.id}`);
  await goBack(page);
  await expect.poll(() => page.getByLabel('Search by tag number').inputValue()).toBe('');

  await press(page, 'Back');
  await shown(page, /^\d+ sheep$/);
  await tab(page, 'Home');
  await page.goto('/livestock?focus=needsType');
  await page.getByRole('checkbox').first().click();
  await shown(page, 'Put 1 into');
  await look(page, 'focus');
  await press(page, /^(Steers|Heifers)$/);
  await shown(page, 'Select');
  await press(page, 'Back');
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor();
  await tab(page, 'Livestock');
  await shown(page, /^\d+ sheep$/);
});
