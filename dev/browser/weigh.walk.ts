import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { startWeighHead, type WeighHead } from '@/dev/scale/weighHead';
import { todayHere, todayIso } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { appWithHost, goBack, phoneWithFarm, picture, press, shown } from './app';
import { usable } from './axe';
import { bringIn, giveWifi } from './scale';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const tags = farm
  .animals!.filter(({ status, species, tag }) => status === 'on_farm' && species === 'cattle' && tag)
  .map(({ tag }) => String(tag));
const electronic = (tag: string) => `826${tag.replace(/\D/g, '')}`;

let head: WeighHead;
beforeEach(async () => void (head = await startWeighHead()));
afterEach(() => head.stop());

const TAG = 'Tag — the last few digits will do';
const hasFocus = (page: Page, label: string) => page.getByLabel(label).and(page.locator(':focus')).waitFor();
const weights = () =>
  app.service.db
    .prepare(
      `SELECT row ->> 'animalId' AS animal, row ->> 'details' AS details, row ->> 'happenedAt' AS day
       FROM records WHERE tbl = 'events' AND row ->> 'type' = 'weight'`,
    )
    .all() as { animal: string; details: string; day: string }[];
const saved = () => weights().length;

async function openSession(page: Page) {
  await press(page, 'Record');
  await press(page, /^Weight/);
}

test('weights are typed in, with the wand or a few digits; they outlive the app and are saved at once', async () => {
  const page = await phoneWithFarm(app);
  await openSession(page);
  await shown(page, 'Which day are you weighing?');
  await usable(page);
  await picture(page, 'weigh-day');
  await press(page, 'Next');
  await press(page, 'Connect scales');
  await press(page, 'Next');
  await picture(page, 'weigh-gate');
  await press(page, 'Type weights in');
  await press(page, 'Next');
  await press(page, 'EID wand');
  await usable(page);
  await picture(page, 'weigh-tags');
  await press(page, 'Start weighing');
  await hasFocus(page, TAG);
  await picture(page, 'weigh-empty');

  // The wand types as fast as it can, and ends with Return.
  for (const [i, tag] of tags.slice(0, 12).entries()) {
    await hasFocus(page, TAG);
    await page.keyboard.type(electronic(tag));
    if (i % 2) await hasFocus(page, 'Weight'); // its Return may come late
    await page.keyboard.press('Enter');
    await hasFocus(page, 'Weight');
    if (!i) await picture(page, 'weigh-animal');
    await page.keyboard.type(String(400 + i));
    await page.keyboard.press('Enter');
  }
  await shown(page, '12 weighed');
  await hasFocus(page, TAG);
  await page.keyboard.type('UK0');
  await page.keyboard.press('Enter');
  await shown(page, "UK0 isn't on your farm");
  await usable(page);
  await picture(page, 'weigh-list');

  await page.reload();
  await shown(page, `Weigh session · ${fmtDate(todayHere())}`);
  await shown(page, '12 weighed');
  const before = saved();
  await press(page, 'Save — done (12)');
  await expect.poll(saved).toBe(before + 12);
});

/** Starts a session with the scales connected. */
async function startWithScales(page: Page) {
  await giveWifi(page);
  await openSession(page);
  await press(page, 'Next');
  await press(page, 'Connect scales');
  await press(page, 'Connect scales — weights fill themselves in ›');
  await press(page, 'Gallagher TW-3? Connect over WiFi');
  await press(page, 'Find it');
  await page.getByLabel('Or type its address').fill(`127.0.0.1:${head.port}`);
  await press(page, 'Connect');
  await page.getByRole('button', { name: 'Disconnect' }).waitFor();
  await goBack(page);
  await shown(page, 'Steady weights add themselves');
  await press(page, 'Next');
  await press(page, 'Start weighing');
}

test('with the scales connected nobody types: the tag is read, the scales settle, the weight is there', async () => {
  const page = await phoneWithFarm(app);
  await startWithScales(page);

  head.putOn(431.5);
  await pause(1000);
  head.sendTag(tags[0]!);
  await shown(page, 'settling…');
  await picture(page, 'weigh-settling');
  await shown(page, '1 weighed');
  await shown(page, '431.5 kg');

  // The next animal's tag is read too soon.
  head.sendTag(tags[1]!);
  await shown(page, /^The last animal isn't off the scales yet/);
  await usable(page);
  await picture(page, 'weigh-waiting');
  head.takeOff();
  await pause(500);
  head.putOn(402);
  await shown(page, '2 weighed');
  await picture(page, 'weigh-scales');
  const rows = await page
    .getByRole('button', { name: /^Take .* off$/ })
    .evaluateAll((crosses) => crosses.map((cross) => cross.parentElement!.textContent));
  expect(rows).toEqual([expect.stringContaining('402 kg'), expect.stringContaining('431.5 kg')]);

  // The head's own file has the third, too, whose tag was never read.
  const before = saved();
  await press(page, 'Save — done (2)');
  await expect.poll(saved).toBe(before + 2);
  await openSession(page);
  await press(page, 'All weights, daily gain and the spreadsheet ›');
  const lines = ['431,35', '402,20', '388,45'].map((kg, i) => `${electronic(tags[i]!)};1,05;${kg};${todayHere()}`);
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  await shown(page, '1 weight to add');
  await picture(page, 'weigh-file');
  await press(page, 'Add 1');
  await expect.poll(saved).toBe(before + 3);
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  await shown(page, '0 weights to add');
});

/** When the tag of each in turn is read: once it stands; before it steps on; behind one that is still to be weighed; behind one that was; as it moves. */
const READS = ['late', 'before', 'early', 'behind', 'moving'] as const;

test('thirty cattle come nose to tail, their tags read early and late, and each gets its own weight', async () => {
  const page = await phoneWithFarm(app);
  const herd = farm.animals!.filter(({ tag }) => tags.includes(String(tag))).slice(0, 30);
  const cattle = herd.map(({ id, tag }, i) => {
    const reads = i === 13 ? 'never' : i === 14 ? 'before' : READS[i % READS.length];
    return { id: String(id), tag: String(tag), reads, kg: 380 + ((i * 37) % 90) + 0.5 };
  });
  await startWithScales(page);
  let count = 0;
  for (const [i, { tag, reads, kg }] of cattle.entries()) {
    const next = cattle[i + 1];
    if (reads === 'before') head.sendTag(tag);
    await pause(200);
    head.putOn(kg, next?.reads === 'early' ? 60_000 : 600);
    await pause(300);
    if (reads === 'moving') head.sendTag(tag);
    if (next?.reads === 'early') {
      head.sendTag(next.tag);
      await shown(page, `Next: ${next.tag}`);
      if (i < 5) await picture(page, 'weigh-next');
      head.putOn(kg, 600);
    }
    if (reads === 'late') {
      await shown(page, '✓ steady');
      head.sendTag(tag);
    }
    if (i === 14) {
      // The one before may have been read as it went.
      await shown(page, 'Is it this one on the scales?');
      await usable(page);
      await picture(page, 'weigh-which');
      await press(page, tag);
    }
    if (reads === 'never') await shown(page, '✓ steady');
    else await shown(page, `${++count} weighed`);
    if (next?.reads === 'behind') head.sendTag(next.tag);
    else if (i % 3 && reads !== 'never') head.sendTag(tag); // once more, on its way
    await pause(200);
    head.takeOff();
    await pause(300);
  }
  await picture(page, 'weigh-thirty');
  const before = saved();
  await press(page, 'Save — done (29)');
  await expect.poll(saved).toBe(before + 29);

  // The head's own file has them all, with other decimals.
  await openSession(page);
  await press(page, 'All weights, daily gain and the spreadsheet ›');
  const lines = cattle.map(({ tag, kg }) => `${electronic(tag)};${String(kg + 0.15).replace('.', ',')};${todayHere()}`);
  await bringIn(page, 'EID;Weight;Date', ...lines);
  await shown(page, '1 weight to add');
  await press(page, 'Add 1');
  await expect.poll(saved).toBe(before + 30);
  const now = weights().filter(
    ({ animal, day }) => day.startsWith(todayHere()) && cattle.some(({ id }) => id === animal),
  );
  const expected = cattle.map(({ id, kg }, i) => `${id} Weighed — ${i === 13 ? kg + 0.15 : kg}kg`);
  expect(now.map(({ animal, details }) => `${animal} ${details}`).sort()).toEqual(expected.sort());
});
