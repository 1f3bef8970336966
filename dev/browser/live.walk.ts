import { expect, test } from 'vitest';
import { writeRecords } from '@/dev/host/records';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import type { Synced } from '@/lib/store/schema';
import { appWithHost, goBack, picture, press, shown, tab } from './app';
import { othersWrite } from './others';

// Screens that stay open while the records change.

const app = appWithHost();
const today = todayIso();
const createdAt = new Date().toISOString();
const calf = {
  species: 'cattle',
  status: 'on_farm',
  sex: 'female',
  femaleType: 'heifer',
  groupName: 'Calf',
  breed: 'Limousin',
  damTag: 'UK349217100001',
  createdAt,
};

test('Livestock, Home and an animal’s page show what another phone wrote, and keep what is being typed', async () => {
  const untagged = { ...calf, id: 'test-2', tag: '', dob: addDays(today, -3), passportAppliedAt: today };
  app.service.testHerd = () => ({ animals: [untagged] });
  const page = await app.open('/livestock');
  await shown(page, '1 cattle');
  const late = { ...calf, id: 'test-1', tag: 'UK349217200001', dob: addDays(today, -30) };
  await othersWrite(app, page, 'animals', late);
  await shown(page, '2 cattle');

  await tab(page, 'Home');
  await shown(page, /passport 3 days overdue/);
  await othersWrite(app, page, 'animals', { ...late, passportAppliedAt: today });
  await shown(page, 'Nothing needs you today.');

  await page.goto('/animal/test-2');
  await page.getByLabel('Tag number').fill('UK3492172');
  await othersWrite(app, page, 'animals', { ...untagged, groupName: 'Youngstock' });
  await shown(page, 'Group: Youngstock');
  expect(await page.getByLabel('Tag number').inputValue()).toBe('UK3492172');
});

test('a phone left open over night begins the new day', async () => {
  app.service.testHerd = () => ({
    animals: [{ ...calf, id: 'test-1', tag: 'UK349217200001', dob: addDays(today, -26) }],
  });
  const page = await app.open('/', { context: { timezoneId: 'Europe/London' } });
  await shown(page, /passport due tomorrow/);
  await page.clock.install({ time: new Date(`${today}T22:50:00Z`) }); // in summer ten to midnight on the farm
  await tab(page, 'More');
  await tab(page, 'Home');
  await shown(page, /passport due tomorrow/);
  const day = page.getByText(/^\w+day \d+ \w+$/);
  const before = await day.textContent();
  await page.clock.fastForward('01:15:00');
  await shown(page, /passport due today/);
  expect(await day.textContent()).not.toBe(before);
});

test('a big farm comes in on a phone that joined it, which never says that there is nothing', async () => {
  app.service.db.exec(`INSERT INTO farms (code, name, refCode) VALUES ('HILLTOPS', 'Hill Farm', 'HILL')`);
  for (const [table, rows] of Object.entries(makeTestHerd({ today, cattle: 1500 })))
    writeRecords(app.service.db, 'HILLTOPS', table as Synced, rows.slice(0, 10_000)); // of its many weighings only some
  const page = await app.open();
  await shown(page, 'Nothing needs you today.');
  await tab(page, 'More');
  await press(page, /^Your data/);
  await page.getByLabel('Farm code').fill('Hilltops');
  await press(page, 'Join farm');
  await goBack(page);
  await tab(page, 'Livestock');
  // By its role, it's that of the tab in front: the other keeps what it showed when it was left.
  const coming = page.getByRole('heading', { name: 'Your farm’s records are on their way.' });
  await coming.waitFor();
  await picture(page, 'coming-livestock');
  await tab(page, 'Home');
  expect(await page.getByText('Nothing needs you today.').count()).toBe(0);
  await tab(page, 'Livestock');

  const read: string[] = [];
  while (!/\d sheep/.test(read.at(-1) ?? '')) read.push(await page.locator('body').innerText());
  expect(read.slice(0, -1).join()).not.toMatch(/No animals yet|None yet|Put them in/);
  await tab(page, 'Home');
  await shown(page, 'Need you today');
  await picture(page, 'coming-home');
  await coming.waitFor({ state: 'hidden', timeout: 500_000 }); // minutes, where all walks run at once
  await shown(page, /^See all \d+$/);
});
