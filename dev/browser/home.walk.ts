import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, goBack, picture, press } from './app';
import { barriers } from './axe';

const app = appWithHost();
const today = todayIso();
const createdAt = new Date().toISOString();
const cattle = { species: 'cattle', status: 'on_farm', breed: 'Limousin', createdAt };
const calf = { ...cattle, sex: 'female', femaleType: 'heifer', groupName: 'Calf', damTag: 'UK349217100001' };

const at = (page: Page, path: string) => expect.poll(() => new URL(page.url()).pathname).toBe(path);

test('a farm with nothing due is told so, and where to bring its fields in', async () => {
  const page = await app.open();
  await page.getByText('Nothing needs you today.').waitFor();
  await picture(page, 'home-clear');
  expect(await barriers(page)).toEqual([]);
  await press(page, 'Farm map');
  await press(page, 'Bring in my fields');
  await at(page, '/field-import');
  await page.goto('/attention');
  await page.getByText('Nothing needs you today. Deadlines and withdrawals are being watched.').waitFor();
});

test('a passport applied for is gone from Home and from the list, which stays folded as it was', async () => {
  app.service.testHerd = () => ({
    animals: [
      { ...calf, id: 'test-1', tag: 'UK349217200001', dob: addDays(today, -30) },
      {
        ...cattle,
        id: 'test-2',
        tag: 'UK349217200002',
        sex: 'male',
        dob: addDays(today, -60),
        passportAppliedAt: today,
      },
    ],
    bills: [{ id: 'b', payee: 'Hill Vets', amount: 120, dueDate: addDays(today, 3), paid: 0, confirmed: 1, createdAt }],
  });
  const page = await app.open();
  await page.getByText('Test herd: made-up animals, never sent to BCMS').waitFor();
  await page.getByText(/passport 3 days overdue/).waitFor();
  await picture(page, 'home');
  expect(await barriers(page)).toEqual([]);

  await press(page, '3 things need you today. See them all.');
  await press(page, 'This week, 2. Fold away');
  await picture(page, 'needs-you');
  expect(await barriers(page)).toEqual([]);
  await press(page, /passport 3 days overdue/);
  await at(page, '/animal/test-1');
  await press(page, /applied/i);
  await page.getByRole('button', { name: /applied/i }).waitFor({ state: 'hidden' });
  await page.goBack();
  await page.getByRole('button', { name: 'This week, 2. Open' }).waitFor();
  await expect
    .poll(() =>
      page
        .getByText(/passport/)
        .filter({ visible: true })
        .count(),
    )
    .toBe(0);
  await page.goBack();
  await page.getByRole('button', { name: '2 things need you today. See them all.' }).waitFor();
});

test('a list opened from “Needs you” or by a notice leads back to what was open', async () => {
  app.service.testHerd = () => ({
    animals: [1, 2].map((i) => ({ ...calf, id: `test-${i}`, tag: `UK34921720000${i}`, dob: addDays(today, -30) })),
  });
  const page = await app.open();
  await press(page, /^1 thing needs you today/);
  await press(page, /^2 calf births not told to BCMS/);
  const list = page.getByText('Births to tell BCMS, for passports · 2').filter({ visible: true });
  await list.waitFor();
  await picture(page, 'focus-list');
  expect(await page.getByRole('tab', { name: 'More', includeHidden: true }).count()).toBe(1);
  await press(page, 'Back');
  await page.getByRole('heading', { name: 'Needs you' }).waitFor();
  await at(page, '/attention');

  await page.goto('/new/note');
  const note = page.getByLabel(/^The note/);
  await note.fill('Lame on the front left');
  await page.evaluate(`tavrelNotices.press({ data: { screen: '/livestock?focus=passports' } })`);
  await list.waitFor();
  await press(page, 'Back');
  await list.waitFor({ state: 'hidden' });
  expect(await note.inputValue()).toBe('Lame on the front left');
  await at(page, '/new/note');
});

test('cattle and sheep in withdrawal have a row and a list each, from which Back leads home', async () => {
  const dose = { batch: 'B1', treatedAt: addDays(today, -3), createdAt };
  const until = (days: number) => ({ withdrawalDays: days + 3, withdrawalEnd: addDays(today, days) });
  const given = (id: number, product: string, days: number) => {
    const { tag } = herd[id]!;
    return { ...dose, ...until(days), id: `${id}-${product}`, animalId: `test-${id}`, animalTag: tag, product };
  };
  const herd = ['steer', 'steer', 'cow', 'steer', 'steer'].map((kind, i) => ({
    ...cattle,
    ...(kind === 'cow' ? { sex: 'female', femaleType: kind, breed: 'Holstein' } : { sex: 'male', maleType: kind }),
    id: `test-${i}`,
    tag: `UK34921720000${i}`,
    dob: addDays(today, -700),
    groupName: 'Finishers',
    passportAppliedAt: today,
  }));
  app.service.testHerd = () => ({
    animals: herd,
    flock: [{ id: 'test-ewes', name: 'Ewes', headCount: 60, createdAt }],
    treatments: [
      given(0, 'Closamectin', 25),
      given(1, 'Closamectin', 25),
      given(1, 'Metacam', 0),
      { ...given(2, 'Orbenin', 0), withdrawalMilkDays: 12, withdrawalMilkEnd: addDays(today, 9) },
      given(3, 'Draxxin', -1),
      given(4, 'Draxxin', -1),
      {
        ...dose,
        ...until(4),
        id: 'dip',
        animalId: 'flock:Ewes',
        animalTag: '40 ewes',
        headCount: 40,
        species: 'sheep',
      },
    ].map((line) => ({ product: 'Dip', ...line })),
  });
  const page = await app.open();
  await page.getByText(/^40 ewes — in withdrawal, clear on/).waitFor();
  await picture(page, 'home-withdrawals');
  await press(page, /^3 cattle in withdrawal — not for slaughter/);
  await page.getByText('In withdrawal — not for slaughter · 3').waitFor();
  await picture(page, 'withdrawals-cattle');
  await press(page, 'Back');
  await press(page, /^40 ewes — in withdrawal/);
  await page.getByText(/^Dip · clear/).waitFor();
  await picture(page, 'withdrawals-sheep');
  await goBack(page);
  await page.getByText(/^40 ewes — in withdrawal/).waitFor();
  await at(page, '/');

  await page.evaluate(`tavrelNotices.press({ data: { screen: '/livestock?focus=cleared' } })`);
  await page.getByText('Out of meat withdrawal this week · 2').waitFor();
  await picture(page, 'withdrawals-cleared');
  await press(page, 'Back');
  await at(page, '/');
});
