/*
 * Walks a weighing session in three ways: typed with a wand, with tags read on the scales, and
 * with tags read before them. A made-up weigh head is started for each test; the test puts cattle
 * on it and sends tags, and the app connects to it over the network as to a real one. The order of
 * tag, weight and stepping off is what matters, so the tests wait for the screen between most
 * moves. At the end the database is asked whether each animal got its own weight, once.
 */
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
/**
 * Only cattle that are on the farm and have a tag can be weighed here. The order is that of the
 * herd, so the same index gives the same animal throughout.
 */
const tags = farm
  .animals!.filter(({ status, species, tag }) => status === 'on_farm' && species === 'cattle' && tag)
  .map(({ tag }) => String(tag));
/**
 * UK349217100001 becomes 826349217100001: the letters go, and the digits follow the prefix. Both
 * the wand and the file that is brought in use this form.
 */
const electronic = (tag: string) => `826${tag.replace(/\D/g, '')}`;

let head: WeighHead;
// A new head for each test, so no weight or tag is left over from the one before. The void keeps
// the hook from returning the head, as vitest gives a meaning to what a hook returns.
beforeEach(async () => void (head = await startWeighHead()));
afterEach(() => head.stop());

const TAG = 'Tag — the last few digits will do';
/**
 * Waits until the one element that has the label also has the focus. Keystrokes go to whatever is
 * focused, so typing before this could end up in the wrong box.
 */
const hasFocus = (page: Page, label: string) => page.getByLabel(label).and(page.locator(':focus')).waitFor();
const weights = () =>
  app.service.db
    .prepare(
      `SELECT row ->> 'animalId' AS animal, row ->> 'details' AS details, row ->> 'happenedAt' AS day
       FROM records WHERE tbl = 'events' AND row ->> 'type' = 'weight'`,
    )
    .all() as { animal: string; details: string; day: string }[];
/**
 * Counts the weights of the whole database, older ones included, so the tests compare it with a
 * count taken just before saving.
 */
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
    // For every second animal Return comes only after the focus has moved on to the weight; for
    // the others it follows the digits at once. Either way it must not save an empty weight or
    // skip the box.
    if (i % 2) await hasFocus(page, 'Weight'); // its Return may come late
    await page.keyboard.press('Enter');
    await hasFocus(page, 'Weight');
    if (!i) await picture(page, 'weigh-animal');
    await page.keyboard.type(String(400 + i));
    await page.keyboard.press('Enter');
  }
  await shown(page, '12 weighed');
  await hasFocus(page, TAG);
  // A tag that isn't on the farm is refused, and must not add to the twelve, as the count after
  // the reload shows.
  await page.keyboard.type('UK0');
  await page.keyboard.press('Enter');
  await shown(page, "UK0 isn't on your farm");
  await usable(page);
  await picture(page, 'weigh-list');

  // Nothing has been saved yet, so what comes back after this was kept on the phone.
  await page.reload();
  await shown(page, `Weigh session · ${fmtDate(todayHere())}`);
  await shown(page, '12 weighed');
  const before = saved();
  await press(page, 'Save — done (12)');
  await expect.poll(saved).toBe(before + 12);
});

async function connectScales(page: Page) {
  await press(page, 'Connect scales — weights fill themselves in ›');
  await press(page, 'Gallagher TW-3? Connect over WiFi');
  await press(page, 'Find it');
  // The port belongs to the head started for this test, so the address is typed and not left to
  // the search.
  await page.getByLabel('Or type its address').fill(`127.0.0.1:${head.port}`);
  await press(page, 'Connect');
  await page.getByRole('button', { name: 'Disconnect' }).waitFor();
  await goBack(page);
}

/**
 * The weights differ within a run, so a mix-up between two animals would show: 380.5, 417.5,
 * 454.5, 401.5 and so on. The remainder keeps them from 380.5 to 469.5.
 */
const cattle = (count: number) =>
  tags.slice(0, count).map((tag, i) => {
    const { id } = farm.animals!.find((animal) => animal.tag === tag)!;
    return { id: String(id), tag, kg: 380 + ((i * 37) % 90) + 0.5 };
  });

type Cow = ReturnType<typeof cattle>[number];

/**
 * Narrowed to today and to the cattle of the run, as the herd may have other weights. Sorted, so
 * the order of saving doesn't matter.
 */
const weighedToday = (run: readonly Cow[]) =>
  weights()
    .filter(({ animal, day }) => day.startsWith(todayHere()) && run.some(({ id }) => id === animal))
    .map(({ animal, details }) => `${animal} ${details}`)
    .sort();

/**
 * When the tag of each in turn is read: as it moves; behind one that was weighed; once it stands; before it steps on; or
 * never.
 */
const READS = ['moving', 'behind', 'late', 'before', 'never', 'late', 'before'] as const;

// Each of the seven cattle takes its way of being read from READS, and six of them get a weight by
// themselves. The one that is never read must be named as left out, and is added later from the
// head's file.
test('with tags read on the scales nobody types: cattle come nose to tail, and each gets its own weight', async () => {
  const page = await phoneWithFarm(app);
  await giveWifi(page);
  await openSession(page);
  await press(page, 'Next');
  await press(page, 'Connect scales');
  await connectScales(page);
  await shown(page, 'Steady weights add themselves');
  await press(page, 'Next');
  await press(page, 'Start weighing');
  await shown(page, 'Say where each tag is read.');
  await usable(page);
  await picture(page, 'weigh-read');
  await inLargeText(page, 'weigh-read-large');
  await press(page, 'On the scales');
  await press(page, 'Start weighing');

  const run = cattle(READS.length);
  let count = 0;
  for (const [i, { tag, kg }] of run.entries()) {
    const reads = READS[i]!;
    if (reads === 'before') head.sendTag(tag);
    await pause(200);
    // The first is given far longer to settle, so that it is still moving while its tag is read
    // and the picture taken. Putting it on again with 600 then lets it come to rest.
    head.putOn(kg, i ? 600 : 60_000);
    await pause(300);
    if (reads === 'moving') {
      head.sendTag(tag);
      await shown(page, 'settling…');
      await picture(page, 'weigh-settling');
      head.putOn(kg, 600);
    }
    // The weight is steady but has no tag, and the app has to say so. For a late one the tag sent
    // next must still claim that weight.
    if (reads === 'late' || reads === 'never')
      await shown(page, `The ${kg} kg isn't on the list: its tag isn't known.`);
    if (reads === 'never') {
      await usable(page);
      await picture(page, 'weigh-unplaced');
      await inLargeText(page, 'weigh-unplaced-large');
    } else {
      if (reads === 'late') head.sendTag(tag);
      await shown(page, `${++count} weighed`);
    }
    // The next animal's tag is read while this one, already weighed, still stands there. It must
    // wait for the scales to empty and not take this weight. In the other cases the same tag is
    // read again, which must not count as a second weighing.
    if (READS[i + 1] === 'behind') {
      head.sendTag(run[i + 1]!.tag);
      await shown(page, /^This one is weighed once the scales have emptied/);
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
  // A comma as decimal mark and a daily gain in the column before the weight: the app has to pick
  // the right column and read 380,65 as 380.65.
  const lines = run.map(
    ({ tag, kg }) => `${electronic(tag)};1,05;${String(kg + 0.15).replace('.', ',')};${todayHere()}`,
  );
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  // Six of the seven already have a weight today, and the 0.15 kg between file and session must
  // not make them new. Only the one whose tag was never read is left.
  await shown(page, '1 weight to add');
  await picture(page, 'weigh-file');
  await press(page, 'Add 1');
  await expect.poll(saved).toBe(before + run.length);
  await bringIn(page, 'EID;ADG (kg/day);Weight;Datum', ...lines);
  await shown(page, '0 weights to add');
  // Only the animal added from the file carries its 438.65; the others keep what the session
  // saved.
  const expected = run.map(({ id, kg }, i) => `${id} Weighed — ${READS[i] === 'never' ? kg + 0.15 : kg}kg`);
  expect(weighedToday(run)).toEqual(expected.sort());
});

test('with tags read before the scales each waits for its weight; one whose tag was missed is typed in', async () => {
  const page = await phoneWithFarm(app);
  await giveWifi(page);
  await openSession(page);
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Start weighing');
  await connectScales(page);
  const run = cattle(4);
  const [first, missed, third, last] = run as [Cow, Cow, Cow, Cow];

  // Nobody has said yet where tags are read.
  head.putOn(first.kg, 100);
  await shown(page, '✓ steady');
  // Steady alone isn't enough: until the place of reading is known, a weight could belong to the
  // animal on the scales or to the next.
  await shown(page, 'No weight counts yet: say where tags are read');
  await usable(page);
  await picture(page, 'weigh-unsaid');
  await onNarrowPhone(page, 'weigh-unsaid-narrow');
  await inLargeText(page, 'weigh-unsaid-large');
  await press(page, 'Before the scales');
  await shown(page, 'Steady weights add themselves');
  const showing = (kg: RegExp) => page.getByRole('button', { name: kg }).waitFor();
  // Waits for the display to be back at zero, so the next animal can't step on while the app still
  // sees the last one.
  const leave = async () => {
    head.takeOff();
    await showing(/^0 kg/);
  };
  await leave();

  // The next tag is sent once this animal shows as settling, so it is read after the step on and
  // belongs to the one behind. The pattern takes a 3 or 4 in front, as these weights lie between
  // 380 and 470.
  const stepOn = async ({ kg }: Cow, next?: Cow) => {
    head.putOn(kg, 1500);
    await showing(/^[34].* kg\s+settling…/);
    if (next) head.sendTag(next.tag);
  };
  head.sendTag(first.tag);
  // The tag has to be waiting in the box before the animal steps on, or the weight would find
  // none.
  await expect.poll(() => page.getByLabel(TAG).inputValue()).toBe(first.tag);
  await stepOn(first);
  await shown(page, '1 weighed');
  await leave();

  // No tag was read for this one, but the third's comes up while it stands there. The app must not
  // give the weight to that tag.
  await stepOn(missed, third);
  await shown(page, `The ${missed.kg} kg isn't on the list: no tag came up before it stepped on.`);
  await picture(page, 'weigh-missed');
  await onNarrowPhone(page, 'weigh-missed-narrow');
  await page.getByLabel(TAG).fill(missed.tag);
  await page.getByLabel('Weight', { exact: true }).fill(String(missed.kg));
  await press(page, 'Add');
  await shown(page, '2 weighed');
  await leave();

  // No tag is sent here: the one read during the last weighing must have been kept, through the
  // typing by hand as well.
  await stepOn(third);
  await shown(page, '3 weighed');
  await press(page, 'Tags read before the scales');
  await usable(page);
  await picture(page, 'weigh-change');
  await onNarrowPhone(page, 'weigh-change-narrow');
  await inLargeText(page, 'weigh-change-large');
  await press(page, 'On the scales');
  await leave();
  // The place of reading was changed in the middle of the session, so a tag read while the animal
  // settles is now its own.
  await stepOn(last, last);
  await shown(page, '4 weighed');
  await picture(page, 'weigh-changed');
  const before = saved();
  await press(page, 'Save — done (4)');
  await expect.poll(saved).toBe(before + 4);
  expect(weighedToday(run)).toEqual(run.map(({ id, kg }) => `${id} Weighed — ${kg}kg`).sort());

  await openSession(page);
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByRole('button', { name: 'On the scales', pressed: true }).waitFor(); // as it was said last
});

async function onNarrowPhone(page: Page, name: string) {
  // Puts back 390 by 844 whatever the size was before, so it suits only pages opened at that size.
  await page.setViewportSize({ width: 320, height: 568 });
  await picture(page, name);
  await page.setViewportSize({ width: 390, height: 844 });
}

/** The same on a small phone whose text is large. */
async function inLargeText(page: Page, name: string) {
  await page.setViewportSize({ width: 360, height: 640 });
  // Removed again after the picture, so the doubled text doesn't carry over into the steps that
  // follow.
  const large = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(page, name);
  await large.evaluate((style) => (style as HTMLElement).remove());
  await page.setViewportSize({ width: 390, height: 844 });
}
