import type { Page } from 'playwright-core';
import { test } from 'vitest';
import { animal } from '@/dev/animals';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, addMonths, daysBetween, todayHere, todayIso } from '@/lib/base/days';
import type { FieldRecord } from '@/lib/store/land/fields';
import { centreOf, parseGeometry } from '@/lib/store/land/outlines';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  goBack,
  phoneWithFarm,
  picture,
  press,
  shown,
  shownExactly,
} from './app';
import { touchAt } from './mapTouch';
import { othersWrite } from './others';

const today = todayHere();
const ago = (days: number) => addDays(today, -days);
/** Counted by the records' day, which in summer begins an hour later. */
const rested = new RegExp(`^Rested ${daysBetween(ago(3), todayIso())} of about \\d+ days`);
const farm = makeTestHerd({ today, cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

const places = farm.fields as FieldRecord[];
const [from, to] = places.filter(({ landUse }) => landUse === 'grazing') as [FieldRecord, FieldRecord];
const called = (name: string) => places.find((place) => place.name === name)!;
const stay = { id: 'test-stay', groupKey: 'cattle:Breeding', fieldId: from.id, headCount: 20, inOn: ago(10) };
farm.grazing = [{ ...stay, createdAt: `${ago(10)}T08:00:00.000Z` }];

const MOVE_COWS = /^Breeding, .*Move them$/;
const touch = (page: Page, place: FieldRecord) => touchAt(page, centreOf(parseGeometry(place)!));

/** Turns the wheels from the day that they show to another. */
async function pickDay(page: Page, shownDay: string, day: string) {
  await press(page, /^When: /);
  const [from, to] = [shownDay, day].map((one) => one.split('-').map(Number));
  for (const [i, wheel] of ['Year', 'Month', 'Day'].entries()) {
    const rows = to![i]! - from![i]!;
    for (let row = 0; row < Math.abs(rows); row++)
      await page.getByRole('spinbutton', { name: wheel }).press(rows > 0 ? 'ArrowUp' : 'ArrowDown');
  }
  await press(page, 'Done');
}

/** From the list of stock on the farm map to the screen that moves the cows. */
async function startMove(page: Page, here: FieldRecord) {
  await press(page, MOVE_COWS);
  await shown(page, `Now in ${here.name}`);
}

test.each([
  ['with', false],
  ['without', true],
])('cows leave a field, which rests from then on, and go into the shed, %s signal', async (how, cut) => {
  const page = await phoneWithFarm(app);
  await page.goto(`/building?id=${called('Slurry store').id}`);
  await shown(page, /^Move your housed cattle into their sheds/); // all records are here by then
  await page.goto('/map');
  await press(page, 'Stock');
  if (cut) {
    await allScreensHere(page);
    await cutSignal(page);
  }
  await startMove(page, from);
  await picture(page, `move-${how}`);
  await touch(page, to);
  await shown(page, `Breeding → ${to.name}`);
  await pickDay(page, today, ago(11));
  await press(page, `Move them into ${to.name}`);
  await shown(page, /^They only went in on/);
  await press(page, 'OK');
  await pickDay(page, ago(11), ago(3));
  await press(page, 'Long');
  await picture(page, `move-to-${how}`);
  await press(page, `Move them into ${to.name}`);

  await press(page, 'Stock');
  await touch(page, from);
  await shown(page, rested);
  await picture(page, `move-rested-${how}`);
  await press(page, `Open ${from.name}`);
  await shown(page, 'Breeding came out after 7 days');
  await shown(page, rested);
  await goBack(page);

  await press(page, 'Stock');
  await startMove(page, to);
  await touch(page, called('Cattle shed'));
  await press(page, 'Move them into Cattle shed');
  await press(page, 'Stock');
  await touch(page, called('Cattle shed'));
  await shown(page, 'Cattle shed · Breeding 20');
  await press(page, 'Close');
  await touch(page, called('Slurry store'));
  await press(page, 'Open Slurry store');
  await shown(page, 'About 12 months of room'); // 35% of 720 m³, and a cow makes 1 m³ a month
  await picture(page, `building-${how}`);
  await press(page, 'Full');
  await shown(page, 'About <1 months of room');
  await press(page, 'Save changes');
  await page.getByText('Save changes').waitFor({ state: 'hidden' });
  await goBack(page);
});

test('40 youngstock are turned out, grow up and are sold, and their field is ready again', async () => {
  const cattle = Array.from({ length: 40 }, (_, i) =>
    animal({ id: `test-${i}`, tag: `UK3492173${String(i).padStart(5, '0')}`, sex: 'male', maleType: 'steer' }),
  );
  const born = (months: number) =>
    cattle.map((steer) => ({ ...steer, dob: addMonths(today, -months), groupName: 'Youngstock' }));
  const sprayed = { ...from, stockOutUntil: addDays(today, 14) };
  app.service.testHerd = () => ({ animals: born(11), fields: [...places.filter((place) => place !== from), sprayed] });
  const page = await app.open('/map');
  await press(page, 'Stock');
  await press(page, 'Youngstock 40');
  await touch(page, from);
  await shown(page, /^Keep stock out until/);
  await picture(page, 'move-keep-out');
  await press(page, 'Pick somewhere else');
  await shown(page, /^Tap the field/);
  await page.waitForTimeout(1500); // until the map shows all fields again
  await touch(page, to);
  await press(page, `Move them into ${to.name}`);
  await page.getByRole('button', { name: `Youngstock, 40, in ${to.name}. Move them` }).waitFor();

  await othersWrite(app, page, 'animals', ...born(12));
  await page.goto('/your-data');
  await press(page, 'Sync now');
  await shownExactly(page, 'Done.');
  await page.goto('/');
  await shown(page, '40 cattle — moved up a group on age.');
  await press(page, /^Farm map/);
  await press(page, 'Stock');
  await page.getByRole('button', { name: `Store cattle, 40, in ${to.name}. Move them` }).waitFor();
  await picture(page, 'grown-map');

  await page.goto('/new/movement');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Askerdale Mart');
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  await press(page, 'Filters');
  await press(page, 'Store cattle');
  await press(page, 'Select all 40 showing');
  await press(page, 'Next');
  await press(page, 'Save — done');
  await press(page, 'Done');

  await page.goto('/map');
  await press(page, 'Stock');
  await picture(page, 'sold-stock');
  await press(page, 'Stock');
  await touch(page, to);
  await shown(page, /^Rested 0 of about/);
  await picture(page, 'sold-field');

  await page.clock.install({ time: new Date(`${addDays(today, 61)}T12:00:00Z`) });
  await page.goto('/map');
  await touch(page, to);
  await shown(page, /^Rested 61 days .* — ready/);
  await picture(page, 'sold-ready');
});

test('youngstock grow up in their field beside older store cattle elsewhere; each lot is moved by itself, and the next comes in', async () => {
  const steer = (i: number, months: number, groupName: string) =>
    animal({
      id: `test-${i}`,
      tag: `UK3492173${String(i).padStart(5, '0')}`,
      sex: 'male',
      maleType: 'steer',
      dob: addMonths(today, -months),
      groupName,
    });
  const lot = (first: number, count: number, months: number, groupName: string) =>
    Array.from({ length: count }, (_, i) => steer(first + i, months, groupName));
  const stay = { headCount: null, outOn: null, inOn: ago(30), createdAt: `${ago(30)}T08:00:00.000Z` };
  app.service.testHerd = () => ({
    animals: [...lot(0, 10, 11, 'Youngstock'), ...lot(10, 5, 15, 'Store cattle')],
    fields: places,
    grazing: [
      { ...stay, id: 'young', fieldId: to.id, groupKey: 'cattle:Youngstock' },
      { ...stay, id: 'old', fieldId: from.id, groupKey: 'cattle:Store cattle' },
    ],
  });
  const page = await app.open('/map');
  await press(page, 'Stock');
  await page.getByRole('button', { name: `Youngstock, 10, in ${to.name}. Move them` }).waitFor();

  await othersWrite(app, page, 'animals', ...lot(0, 4, 12, 'Youngstock'), ...lot(20, 3, 14, 'Store cattle'));
  await page.goto('/your-data');
  await press(page, 'Sync now');
  await shownExactly(page, 'Done.');
  await page.goto('/');
  await shown(page, '4 cattle — moved up a group on age.');
  await press(page, /^Farm map/);
  await press(page, 'Stock');
  await page.getByRole('button', { name: `Store cattle, 4, in ${to.name}. Move them` }).waitFor();
  await page.getByRole('button', { name: `Youngstock, 6, in ${to.name}. Move them` }).waitFor();
  await picture(page, 'lots-stock');
  await press(page, 'Store cattle 3'); // bought since, and nowhere yet
  await touch(page, from);
  await shown(page, '12 on the farm · 3 not on the map yet');
  await picture(page, 'lots-newcomers');
  await press(page, `Move them into ${from.name}`);
  await page.getByRole('button', { name: `Store cattle, 8, in ${from.name}. Move them` }).waitFor();

  await press(page, 'Stock');
  await touch(page, to);
  await shown(page, /^Store cattle 4 and Youngstock 6 in since/);
  await picture(page, 'lots-field');
  await press(page, 'Close');
  await touch(page, called('Cattle shed'));
  await press(page, /Move stock/);
  await picture(page, 'lots-choices');
  await press(page, `Store cattle · 4 in ${to.name}`);
  await press(page, 'Move them into Cattle shed');
  await press(page, 'Stock');
  await page.getByRole('button', { name: 'Store cattle, 4, in Cattle shed. Move them' }).waitFor();
  await page.getByRole('button', { name: `Youngstock, 6, in ${to.name}. Move them` }).waitFor();
  await picture(page, 'lots-apart');
});
