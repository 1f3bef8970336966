import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { spacedTag } from '@/lib/base/tags';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  goBack,
  partnerPhone,
  phoneWithFarm,
  picture,
  press,
  recordOf,
  shownExactly,
  tab,
} from './app';
import { usable } from './axe';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const here = farm.animals!.filter(({ status, species }) => status === 'on_farm' && species === 'cattle');
const tagOf = (kind: string, n = 0) => here.filter(({ femaleType }) => femaleType === kind)[n]!.tag as string;
const electronic = (tag: string) => `826${tag.replace(/\D/g, '')}`;

/** From the Record tab to the saved calf, with what the farmer does at the mother's tag and at the calf's own. */
async function recordCalf(page: Page, mother: () => Promise<void>, calf = async () => {}) {
  await recordOf(page, /^Birth Passport/);
  await press(page, 'Next');
  await press(page, 'Next');
  await mother();
  await press(page, 'Next');
  await press(page, 'Limousin');
  await press(page, 'Next');
  await calf();
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save — done');
  await page.getByRole('dialog', { name: 'Saved' }).waitFor();
}

test('calves and lambs are recorded without signal, and a partner’s phone has them once it is back', async () => {
  const page = await phoneWithFarm(app);
  await allScreensHere(page);
  const held = () => app.service.db.prepare(`SELECT 1 FROM records WHERE tbl = 'animals'`).all().length;
  const before = held();
  await cutSignal(page);
  const dam = page.getByLabel("Dam's tag");

  // A heifer, found by the end of her tag, has an untagged calf.
  const heifer = tagOf('heifer');
  await recordCalf(page, async () => {
    await press(page, 'Type her number or scan her passport');
    await dam.fill(heifer.slice(-4));
    await usable(page);
    await press(page, `Mother ${spacedTag(heifer)}`);
  });
  await page.keyboard.press('Escape');

  // Two reads of the wand: the first cow was the wrong one.
  const [wrong, right] = [tagOf('cow', 0), tagOf('cow', 1)];
  await recordCalf(
    page,
    async () => {
      await press(page, 'Use the EID wand');
      await page.keyboard.type(electronic(wrong));
      await page.keyboard.press('Enter');
      await page.keyboard.type(electronic(right));
    },
    async () => {
      await page.getByLabel('New tag number').and(page.locator(':focus')).waitFor();
      await page.keyboard.type(electronic(right)); // the cow stands nearer than her calf
      await press(page, 'Next');
      await shownExactly(page, `${spacedTag(right)} is its mother’s tag.`);
      await page.getByLabel('New tag number').focus();
      await page.keyboard.type('826349217800001');
    },
  );
  await press(page, 'Not now');

  // A cow that the register doesn't know.
  await recordCalf(page, async () => {
    await press(page, 'Type her number or scan her passport');
    await dam.pressSequentially('uk 999999 100001');
    await shownExactly(page, 'No cow on the farm with that in her tag.');
  });
  await press(page, 'Yes');
  await press(page, 'Hard pull');
  await usable(page);
  await press(page, 'Next');
  await page.getByLabel('Kilos').fill('38,5');
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Save — onto the calf');

  await press(page, /^Birth \/ Death/);
  await press(page, /^Birth Passport/);
  await press(page, 'Lamb');
  await press(page, 'Next');
  await page.getByLabel('How many lambs').fill('3');
  await usable(page);
  await press(page, 'Save — done');

  // The calf's own page, and its mother's.
  await tab(page, 'Livestock');
  await press(page, /^Beef/);
  await press(page, /^Groups/);
  await press(page, /^Not in a group/);
  await press(page, new RegExp(`^Untagged calf — dam ${spacedTag(heifer)}`));
  await shownExactly(page, 'Passport to sort');
  await shownExactly(page, 'Needs its tag');
  await usable(page);
  await picture(page, 'calf');
  await page.getByLabel('Tag number').fill('349217 800002');
  await press(page, 'Save the tag');
  await page.getByText('Needs its tag').waitFor({ state: 'hidden' });
  await page.goBack();
  await page.goBack();
  await press(page, /^Breeding/);
  await page
    .getByPlaceholder(/^Search/)
    .filter({ visible: true })
    .fill(heifer);
  await press(page, new RegExp(heifer.slice(-5)));
  await shownExactly(page, `${heifer} calved — now a cow, moved into Breeding`);
  await usable(page);
  await picture(page, 'dam');
  await cutSignal(page, false);
  await expect.poll(held).toBeGreaterThan(before); // by itself
  await page.reload();
  await shownExactly(page, `${heifer} calved — now a cow, moved into Breeding`);

  const partner = await partnerPhone(app);
  await partner.goto('/herd?type=beef&view=groups&group=Not%20in%20a%20group');
  await picture(partner, 'partner');
  await press(partner, /UK 349217 +800001/);
  await shownExactly(partner, `Dam: ${right}`);
});

test('where there is no camera, the tag is typed', async () => {
  const page = await app.open('/new/birth');
  await press(page, 'Next');
  await press(page, 'Next');
  await press(page, 'Type her number or scan her passport');
  await press(page, 'Scan her passport');
  await shownExactly(page, 'There’s no camera that works here. Go back and type the number.');
  await picture(page, 'scan-none');
  await goBack(page);
  await page.getByLabel("Dam's tag").fill('UK 349217 100001');
  await press(page, 'Next');
  await shownExactly(page, "The sire's breed?");
});

test('each Back leads one step back, and a double tap one step on', async () => {
  const page = await app.open('/record');
  await press(page, /^Birth \/ Death/);
  await press(page, /^Birth Passport/);
  await page.getByRole('button', { name: 'Next' }).dblclick();
  await shownExactly(page, 'Heifer or bull?');
  await press(page, 'Bull');
  await press(page, 'Next');
  await shownExactly(page, "Mother's tag");
  const browserBack = () => page.evaluate(() => history.back());
  await browserBack();
  await shownExactly(page, 'Heifer or bull?');
  expect(new URL(page.url()).pathname).toBe('/new/birth');
  expect(await page.getByRole('button', { name: 'Bull' }).getAttribute('aria-pressed')).toBe('true');
  await goBack(page);
  await shownExactly(page, 'Calf or lamb?');
  await press(page, 'Next');
  await browserBack();
  await shownExactly(page, 'Calf or lamb?');
  await browserBack();
  await shownExactly(page, 'Record');
  expect(new URL(page.url()).pathname).toBe('/record');
});
