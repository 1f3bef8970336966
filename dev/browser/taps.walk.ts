import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { papers } from '@/dev/host/papers';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayHere, todayIso } from '@/lib/base/days';
import { spokenDay } from '@/lib/staff/rota';
import { appWithHost, comingFrom, goBack, open, phoneWithFarm, picture, press, recordOf, shown } from './app';
import { photoOf, photograph } from './photo';

const today = todayIso();
const when = { about: 'farm', saidOn: today, createdAt: new Date().toISOString() };
const LETTERS = ['a', 'b', 'c', 'd'];
const farm = makeTestHerd({ today, cattle: 60 });
const herd = farm.animals!.filter(({ status, species, tag }) => status === 'on_farm' && species === 'cattle' && tag);
const [field] = farm.fields!;
const barn = { ...field, id: 'barn', name: 'Barn', kind: 'building' };
field!.hazards = JSON.stringify(['Pylon', 'Spring', 'Old well', 'Wet ground']);
farm.fields!.push({ ...barn, hazards: field!.hazards });
farm.tovo_notes = LETTERS.map((id) => ({ id, kind: 'fact', text: `The beck floods ${id}`, ...when }));
farm.money_in!.length = 5;
const calf = { id: 'test-untagged', tag: '', dob: today, arrivedOn: null, passportAppliedAt: null, groupName: 'Calf' };
farm.animals!.push({ ...herd[0]!, ...calf });
const app = appWithHost({ testHerd: () => farm });

/** Two touches of a wet thumb at one spot, so many ms apart. */
async function doubleTap(page: Page, button: Locator, apart: number) {
  await button.click({ trial: true }); // in view, and at rest
  const { x, y, width, height } = (await button.boundingBox())!;
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);
  await tap();
  await page.waitForTimeout(apart);
  await tap();
}

type List = {
  /** Brings a phone to the list with several lines on it. */
  come: (page: Page) => Promise<unknown>;
  /** The button that takes a line out. */
  out: RegExp;
  /** The button of the question before that. */
  sure?: string;
};

/** A list of each kind. */
const LISTS: Record<string, List> = {
  arrivals: {
    out: /^Remove$/,
    async come(page) {
      await recordOf(page, /^Movement/);
      await press(page, 'Next');
      await comingFrom(page, 'Askerdale Mart');
      await press(page, 'Use the EID wand');
      await page.locator('input:focus').waitFor();
      for (const i of [1, 2, 3, 4]) {
        await page.keyboard.type(`82611111140000${i}`);
        await page.keyboard.press('Enter');
        await shown(page, `${i} coming on`);
      }
    },
  },
  'a weigh session': {
    out: /^Take .* off$/,
    async come(page) {
      await press(page, 'Record');
      await press(page, /^Weight/);
      await press(page, 'Next');
      await press(page, 'Type weights in');
      await press(page, 'Next');
      await press(page, 'Start weighing');
      for (const [i, { tag }] of herd.slice(0, 4).entries()) {
        await page.getByLabel('Tag — the last few digits will do').fill(`${tag}`);
        await page.getByLabel('Weight').fill('400');
        await press(page, 'Add');
        await shown(page, `${i + 1} weighed`);
      }
    },
  },
  'what a bill brings': {
    out: /^Leave .* out$/,
    async come(page) {
      const { vet, merchant } = papers(today);
      await page.goto(`/new/bill?prefill=${encodeURIComponent(JSON.stringify({ ...merchant, ...vet }))}`);
    },
  },
  'an invoice': {
    out: /^Remove item \d$/,
    async come(page) {
      await page.goto('/new/invoice');
      await page.getByLabel("Customer's name").fill('Ned Pratt');
      await page.getByLabel("Customer's email").fill('ned@example.com');
      await press(page, 'Next');
      for (let i = 1; i <= 3; i++) {
        if (i > 1) await press(page, 'Another line');
        await press(page, 'Create a new job');
        await page.getByRole('button', { name: `Remove item ${i}` }).waitFor();
      }
    },
  },
  'the rota': {
    out: /^Remove \w+$/,
    async come(page) {
      await page.goto('/rota');
      await press(page, spokenDay(todayHere()));
      for (const name of ['Al', 'Bo', 'Cy', 'Di']) {
        await page.getByLabel("Who's on").fill(name);
        await press(page, 'Put on the rota');
        await page.getByRole('button', { name: `Remove ${name}` }).waitFor();
      }
    },
  },
  'Tovo’s photos': {
    out: /^Remove photo$/,
    async come(page) {
      const photo = await photoOf(page, '<h1>Batch 42');
      await page.goto('/tovo');
      for (let i = 1; i <= 3; i++) {
        await press(page, 'Add a photo');
        await photograph(page, photo, 'Choose from photos');
        await expect.poll(() => page.getByRole('button', { name: 'Remove photo' }).count()).toBe(i);
      }
    },
  },
  'a field’s dangers': { come: (page) => page.goto(`/field?id=${field!.id}`), out: /^Remove: / },
  'a barn’s dangers': { come: (page) => page.goto('/building?id=barn'), out: /^Remove: / },
  'who gets in by email': {
    out: /^Take .* off the list$/,
    async come(page) {
      await page.goto('/desk');
      for (const letter of LETTERS) {
        await page.getByLabel('Email').fill(`${letter}@farm.example`);
        await page.getByLabel('Email').press('Enter');
        await shown(page, `${letter}@farm.example`);
      }
    },
  },
  'Tovo’s notebook': { come: (page) => page.goto('/tovo-notes'), out: /^Strike it out$/, sure: 'Strike it out' },
  'money that came in': { come: (page) => page.goto('/new/money-in'), out: /^Delete$/, sure: 'Delete' },
};

test.each(Object.keys(LISTS))('a double tap takes one line out of %s', async (list) => {
  const { come, out, sure } = LISTS[list]!;
  const page = await phoneWithFarm(app);
  await come(page);
  const buttons = page.getByRole('button', { name: out }).filter({ visible: true });
  await buttons.nth(2).waitFor();
  await page.waitForLoadState('networkidle'); // no map or picture moves the list any more
  const address = page.url();
  for (const apart of [60, 250]) {
    const before = await buttons.count();
    await doubleTap(page, buttons.first(), apart);
    if (sure) await doubleTap(page, page.getByRole('dialog').getByRole('button', { name: sure }), apart);
    await expect.poll(() => buttons.count()).toBe(before - 1);
    await page.waitForTimeout(500);
    expect([await buttons.count(), await page.getByRole('dialog').count(), page.url()]).toEqual([
      before - 1,
      0,
      address,
    ]);
  }
  await picture(page, `taps ${list}`);
});

test('the second tap on what an animal’s page saves presses nothing that comes in its place', async () => {
  const page = await phoneWithFarm(app);
  await open(page, `/animal/${calf.id}`);
  await page.getByLabel(/tag/i).first().fill('UK349217309999');
  await doubleTap(page, page.getByRole('button', { name: 'Save the tag' }), 250);
  await doubleTap(page, page.getByRole('button', { name: 'Mark passport applied' }), 250);
  await page.getByRole('button', { name: 'Mark passport applied' }).waitFor({ state: 'detached' });
  await page.waitForTimeout(500);
  await picture(page, 'taps calf');
  await shown(page, 'Group: Calf');
});

test('the second tap of a form’s save opens no tab, and any other tap does', async () => {
  const page = await phoneWithFarm(app);
  const tabBar = async (name: string) => (await page.getByRole('tab', { name }).boundingBox())!;
  const { x, y } = await tabBar('Money');
  for (const apart of [60, 250]) {
    await open(page, '/new/note');
    await page.getByRole('textbox').fill('Lame on the front left');
    const save = page.getByRole('button', { name: /^Save/ });
    const { height, ...box } = (await save.boundingBox())!;
    await page.setViewportSize({ width: 390, height: Math.round(box.y + height + 10) });
    await picture(page, 'taps save');
    await doubleTap(page, save, apart);
    await page.getByRole('textbox').waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
    await picture(page, 'taps saved');
    expect(page.url()).toMatch(/livestock$/);
    await page.setViewportSize({ width: 390, height: 844 });
  }
  await open(page, '/new/note');
  await page.getByRole('textbox').waitFor();
  await goBack(page);
  await page.getByRole('textbox').waitFor({ state: 'detached' });
  await page.touchscreen.tap(x + 20, y + 20);
  await page.waitForURL(/money$/);
});
