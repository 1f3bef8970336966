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

/**
 * When the tag of each in turn is read: as it moves; once it stands; before it steps on; behind one that was weighed;
 * behind one that is still to be; or never.
 */
const READS = ['moving', 'late', 'before', 'behind', 'early', 'never', 'before', 'late', 'early'] as const;

test('with the scales connected nobody types: cattle come nose to tail, and each gets its own weight', async () => {
  const page = await phoneWithFarm(app);
  await startWithScales(page);
  const cattle = READS.map((reads, i) => {
    const { id, tag } = farm.animals!.find((animal) => animal.tag === tags[i])!;
    return { id: String(id), tag: String(tag), reads, kg: 380 + ((i * 37) % 90) + 0.5 };
  });
  let count = 0;
  for (const [i, { tag, reads, kg }] of cattle.entries()) {
    const next = cattle[i + 1];
    if (reads === 'before') head.sendTag(tag);
    await pause(200);
    head.putOn(kg, i && next?.reads !== 'early' ? 600 : 60_000);
    await pause(300);
    if (reads === 'moving') {
      head.sendTag(tag);
      await shown(page, 'settling…');
      await picture(page, 'weigh-settling');
      head.putOn(kg, 600);
    }
    if (next?.reads === 'early') {
      if (reads === 'late') head.sendTag(tag);
      head.sendTag(next.tag);
      await page.getByRole('button', { name: `${next.tag} is on the scales` }).waitFor();
      await picture(page, 'weigh-next');
      head.putOn(kg, 600);
    } else if (reads === 'late') {
      await shown(page, '✓ steady');
      head.sendTag(tag);
    }
    if (cattle[i - 1]?.reads === 'never') {
      // It may be the one before that was read as it went.
      await shown(page, 'Is it this one on the scales?');
      await usable(page);
      await picture(page, 'weigh-which');
      await inLargeText(page, 'weigh-which-large');
      await press(page, tag);
    }
    if (reads === 'never') await shown(page, '✓ steady');
    else await shown(page, `${++count} weighed`);
    if (next?.reads === 'behind') {
      head.sendTag(next.tag);
      await shown(page, /^The last animal isn't off the scales yet/);
      await usable(page);
      await picture(page, 'weigh-waiting');
    } else if (reads !== 'never') head.sendTag(tag); // once more, on its way
    await pause(200);
    head.takeOff();
    await pause(300);
  }
  await picture(page, 'weigh-scales');
  await inLargeText(page, 'weigh-scales-large');
  const before = saved();
  await press(page, `Save — done (${count})`);
  await expect.poll(saved).toBe(before + count);

  // The head's own file has them all, with other decimals, and the one whose tag was never read.
  await openSession(page);
  await press(page, 'All weights, daily gain and the spreadsheet ›');
  const lines = cattle.map(
    ({ tag, kg }) => `${electronic(tag)};1,05;${String(kg + 0.15).replace('.', ',')};${todayHere()}`,
  );
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  await shown(page, '1 weight to add');
  await picture(page, 'weigh-file');
  await press(page, 'Add 1');
  await expect.poll(saved).toBe(before + cattle.length);
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  await shown(page, '0 weights to add');
  const now = weights().filter(
    ({ animal, day }) => day.startsWith(todayHere()) && cattle.some(({ id }) => id === animal),
  );
  const expected = cattle.map(({ id, reads, kg }) => `${id} Weighed — ${reads === 'never' ? kg + 0.15 : kg}kg`);
  expect(now.map(({ animal, details }) => `${animal} ${details}`).sort()).toEqual(expected.sort());
});

/** The same on a small phone whose text is large. */
async function inLargeText(page: Page, name: string) {
  await page.setViewportSize({ width: 360, height: 640 });
  const large = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, name);
  await large.evaluate((style) => (style as HTMLElement).remove());
  await page.setViewportSize({ width: 390, height: 844 });
}
