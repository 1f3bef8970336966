import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayHere } from '@/lib/base/days';
import { dayInFull, monthInFull } from '@/lib/base/when';
import { appWithHost, goBack, phoneWithFarm, picture, press, scrollList, shown, shownExactly, tab } from './app';
import { barriers } from './axe';
import { othersWrite } from './others';

const today = todayHere();
const month = monthInFull(today);
const app = appWithHost({ testHerd: () => ({ ...makeTestHerd({ today, cattle: 30 }), shifts: [] }) });

/** Catches what the page shares. */
const catchShared = (page: Page) =>
  page.addInitScript(() => {
    const shared: ShareData[] = [];
    Object.assign(navigator, { canShare: () => true, share: async (data: ShareData) => void shared.push(data) });
    Object.assign(window, { shared });
  });
const lastShared = (page: Page) =>
  page.evaluate(() => (window as unknown as { shared: ShareData[] }).shared.at(-1)?.text);

const enlarge = (page: Page) => page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });

test('hours go from the rota to the wages', async () => {
  const page = await phoneWithFarm(app);
  await catchShared(page);
  await page.goto('/money');
  await press(page, /^Timesheets/);
  await shown(page, /^No hours yet/);
  await picture(page, 'timesheets-empty');
  await press(page, "Rota — who's on when");
  await press(page, dayInFull(today));
  for (const who of ['Ann Price', 'Cerys Llewellyn-Hughes']) {
    await page.getByLabel("Who's on").fill(who);
    await page.getByLabel('Doing what (optional)').fill('Silage');
    await press(page, 'Put on the rota');
    await page.getByRole('button', { name: `Remove ${who}` }).waitFor();
  }
  await picture(page, 'rota-day');
  expect(await barriers(page)).toEqual([]);

  await press(page, 'Add hours of Ann Price');
  await page.getByLabel('Hours', { exact: true }).fill('7,25');
  await picture(page, 'shift-hours');
  await press(page, 'Next');
  await page.getByLabel('£ an hour').fill('14.50');
  for (const step of ['Which day?', 'Check and save']) {
    await press(page, 'Next');
    await shown(page, step);
  }
  await shownExactly(page, '£105.13');
  await picture(page, 'shift-check');
  await press(page, 'Save the hours');
  await shown(page, 'Silage · 7.25h logged');
  await press(page, "Send this month's rota");
  await expect.poll(() => lastShared(page)).toContain('Ann Price (Silage), Cerys Llewellyn-Hughes (Silage)');
  await page.setViewportSize({ width: 360, height: 640 });
  await enlarge(page);
  await picture(page, 'rota-200');
  const figures = page.locator('[aria-hidden]', { hasText: /^\d\d$/ }).filter({ visible: true });
  expect(await figures.evaluateAll((all) => all.filter((one) => one.scrollWidth > one.clientWidth + 1).length)).toBe(0);

  await goBack(page);
  await press(page, new RegExp(`^${month}`));
  await press(page, /^Ann Price/);
  await page.getByLabel('Hours', { exact: true }).fill('8');
  await picture(page, 'timesheets-edit-200');
  await press(page, 'Save');
  await shown(page, '8h · £116.00');
  await press(page, "Send this month's wages");
  await expect
    .poll(() => lastShared(page))
    .toBe(`Tavrel — wages for ${month}\n\nAnn Price  8.0h  £116.00\n\nTotal  8.0 hours · £116.00`);

  await press(page, 'See totals');
  await press(page, 'Left the farm: Ann Price');
  await press(page, 'They have left');
  await press(page, 'Back on: Ann Price');
  await page.getByRole('button', { name: 'Left the farm: Ann Price' }).waitFor();
  await picture(page, 'timesheets-totals-200');
});

test('a new worker’s first week is paid: approving it asks what they get', async () => {
  const page = await phoneWithFarm(app);
  await catchShared(page);
  const days = [1, 2, 3, 4, 5].map((n) => `${today.slice(0, 8)}0${n}`);
  const booked = days.map((workedOn, n) => ({ id: `rhys ${n}`, worker: 'Rhys', workedOn, hours: 8, createdAt: today }));
  await othersWrite(app, page, 'shifts', ...booked.map((shift) => ({ ...shift, approved: 0, source: 'worker' })));
  await page.goto('/money');
  await press(page, /^Timesheets/);
  await shownExactly(page, 'No rate yet');
  await press(page, 'Approve all 5 of Rhys');
  await page.getByLabel('What does Rhys get an hour?').last().fill('12.21');
  await picture(page, 'timesheets-rate');
  await press(page, 'OK');
  await shown(page, '40.0 hours come to £488.40.');
  await picture(page, 'timesheets-pay');
  await press(page, 'Approve');
  await shown(page, `hours in ${month}`);
  await press(page, new RegExp(`^${month}`));
  await shownExactly(page, '£488.40');
  await picture(page, 'timesheets-first-week');
  await press(page, "Send this month's wages");
  await expect.poll(() => lastShared(page)).toContain('\n\nRhys  40.0h  £488.40\n\n');
});

test('what staff booked is approved over ten years of hours, and a month far back opens in view', async () => {
  const page = await phoneWithFarm(app);
  const staff = [
    { worker: 'Ann Price', hours: 8, rate: 14.5 },
    { worker: 'Bob', hours: 7.5, rate: null },
    { worker: 'Cerys Llewellyn-Hughes', hours: 10.25, rate: 12.21 },
  ];
  const day = (n: number) => addDays(today, -n);
  const old = Array.from({ length: 3650 }, (_, n) =>
    staff.map((shift) => ({ ...shift, id: `${shift.worker}${n}`, workedOn: day(n), approved: 1, createdAt: day(n) })),
  ).flat();
  const booked = [1, 2, 3, 4].map((n) => ({
    ...staff[n % 2 ? 0 : 2]!,
    ...{ id: `booked ${n}`, workedOn: day(n), createdAt: day(0), approved: 0, source: 'worker', note: 'Silage' },
    ...(n === 1 && { hours: 7.5, rate: 18.75 }), // a Sunday
  }));
  await othersWrite(app, page, 'shifts', ...old, ...booked);
  await tab(page, 'Money');
  await press(page, /^Timesheets/);
  await shown(page, 'shifts to approve');
  await shownExactly(page, '£18.75 an hour: £140.63');
  await shownExactly(page, '£14.50 an hour: £116.00');
  await picture(page, 'timesheets-approve');
  expect(await barriers(page)).toEqual([]);

  const hasGone = (name: string) => page.getByRole('button', { name, exact: true }).waitFor({ state: 'hidden' });
  await press(page, `Approve Ann Price, ${day(1)}`);
  await hasGone(`Approve Ann Price, ${day(1)}`); // the lines below it move up then, and take no press meanwhile
  await press(page, `Bin Ann Price, ${day(3)}`);
  await press(page, 'Bin it');
  await hasGone(`Bin Ann Price, ${day(3)}`);
  await press(page, 'Approve all 2 of Cerys Llewellyn-Hughes');
  await shown(page, `hours in ${month}`);
  const approved = "SELECT id FROM records WHERE id LIKE 'booked%' AND row ->> 'approved' = 1 ORDER BY id";
  await expect
    .poll(() => app.service.db.prepare(approved).all())
    .toEqual(['booked 1', 'booked 2', 'booked 4'].map((id) => ({ id })));

  // Not the last one drawn: far out of sight the list lets go of its months again as soon as it stands still.
  const inSight = () =>
    page.evaluate(
      () => document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('button')?.textContent ?? '',
    );
  let label = month;
  const yearInSight = async () => {
    await scrollList(page, 900);
    label = (await inSight()).match(/^\w+ \d{4}/)?.[0] ?? label; // between two months stands none
    return Number(label.slice(-4));
  };
  await expect.poll(yearInSight).toBeLessThan(Number(today.slice(0, 4)) - 4);
  await press(page, new RegExp(`^${label}`));
  const top = async (text: string) => (await page.getByText(text).filter({ visible: true }).first().boundingBox())!.y;
  await shown(page, 'Showing');
  const foot = page.viewportSize()!.height;
  await expect.poll(() => top(label)).toBeLessThan(foot / 2); // what stands above it may not be measured yet
  await picture(page, 'timesheets-month');
  const save = page.getByRole('button', { name: 'Save', exact: true });
  const pressLowest = async () => {
    if (!(await save.count())) await page.mouse.click(100, foot - 15); // the day that stands there
    return (await save.count()) ? (await save.boundingBox())!.y : foot;
  };
  await expect.poll(pressLowest).toBeLessThan(foot - 60);
  await press(page, 'Cancel');
  await scrollList(page, -9000);
  await press(page, new RegExp(`^${label}`));
  await shown(page, label);
  await picture(page, 'timesheets-back');
  expect(await top(label)).toBeGreaterThan(0);
  expect(await top(label)).toBeLessThan(844);
});
