/*
 * Walks the recording of medicine from the first step to the medicine book, and then looks at what
 * follows from it: home screen, reminders, the animal's page, the records and Tovo's answer. Each
 * test first gives the shared app its own herd and only then opens a page. The first doses many
 * cattle and a sheep group without signal, the second lets a photographed label fill the steps in,
 * and the third sells part of a group between two doses. Along the way most steps are checked for
 * barriers and pictured.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { MEDICINES } from '@/dev/host/actions/medicines';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import type { Scheduled } from '@/lib/device/notify';
import { withdrawalFor } from '@/lib/health/medicineLookUp';
import { allScreensHere, appWithHost, cutSignal, goBack, picture, press, shownExactly, tab } from './app';
import { barriers } from './axe';
import { paperPhoto, photograph } from './photo';

const today = todayIso();
const createdAt = new Date().toISOString();
/**
 * Tags count up from UK349217100001, padded to five digits, so a few digits typed can pick out one
 * animal or the whole herd. At 1,500 days old these are cows of about four years.
 */
const herd = (count: number, breed: string) =>
  Array.from({ length: count }, (_, i) => ({
    id: `test-${i}`,
    tag: `UK3492171${String(i + 1).padStart(5, '0')}`,
    species: 'cattle',
    status: 'on_farm',
    sex: 'female',
    femaleType: 'cow',
    breed,
    dob: addDays(today, -1500),
    passportAppliedAt: today,
    createdAt,
  }));
const flock = [{ id: 'test-ewes', name: 'Breeding ewes', headCount: 120, createdAt }];
/**
 * Started without a herd: each test sets testHerd on the service before its first open.
 */
const app = appWithHost();

/**
 * Tells TypeScript about a global that lives in the page. It has no value in the test process, so
 * it may be used only inside functions handed to page.evaluate.
 */
declare const tavrelNotices: { waiting: Scheduled[] };
const reminders = (page: Page) => page.evaluate(() => tavrelNotices.waiting.map(({ body }) => body));

/** The step as it stands can be used by everyone, and has a picture to look at. */
async function look(page: Page, name: string) {
  // Checked before the picture is taken, so a step with a barrier fails here and shows in the
  // message which one it was.
  expect(await barriers(page)).toEqual([]);
  await picture(page, `treatment-${name}`);
}

async function begin(page: Page) {
  await tab(page, 'Home');
  await press(page, 'Record');
  await press(page, /^Treatment/);
}

test('without signal forty cattle are wormed in one save, and a sheep group is dosed', async () => {
  app.service.testHerd = () => ({ animals: herd(40, 'Limousin'), flock });
  const page = await app.open();
  await page.getByText('Test herd: made-up animals, never sent to BCMS').waitFor();
  await allScreensHere(page);
  await cutSignal(page);
  await begin(page);
  await look(page, 'species');
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  // These digits are in each of the forty tags, so the whole herd stays showing and can be picked
  // with one press.
  await page.getByLabel('Type the tag number').fill('349217');
  await press(page, 'Select all 40 showing');
  await shownExactly(page, /^40 picked/);
  await look(page, 'which');
  await press(page, 'Next');
  await page.getByLabel('Batch number').fill('b2241');
  await page.getByLabel('Quantity used, each').fill('10ml');
  await page.getByLabel('Product').fill('Nosuchmectin');
  await look(page, 'product');
  await press(page, 'Next'); // straight from the box, which asks the list as it is left
  await shownExactly(page, 'No signal — put the withdrawal in off the label.');
  // Without signal the withdrawal can't be looked up for this product, so it is typed in, and the
  // sums further down rest on this 35.
  await page.getByLabel('Meat withdrawal, days').fill('35');
  await look(page, 'withdrawal');
  await press(page, 'Next');
  await page.getByLabel('Lasts for, weeks (optional)').fill('6');
  await look(page, 'again');
  await press(page, 'Next');
  await page.getByLabel('Why').fill('Worms');
  await look(page, 'who');
  await press(page, 'Next');
  await shownExactly(page, '40 cattle');
  await look(page, 'check');
  await press(page, 'Save — into the medicine book');

  await tab(page, 'Home');
  await page.getByText('40 animals in withdrawal — not for slaughter').waitFor();
  await picture(page, 'treatment-home');
  // The day of treatment and 35 days after it are not clear, so the first clear day is today + 36.
  const clear = `40 animals (Nosuchmectin) are clear from ${addDays(todayHere(), 36)}.`;
  await expect.poll(() => reminders(page)).toContain(clear);
  // Six weeks, as typed above, are 42 days. This reminder is read once without polling, so it has
  // to be set by the time the first one is.
  const again = `40 animals — Nosuchmectin wears off ${addDays(todayHere(), 42)}. Time to do them again.`;
  expect(await reminders(page)).toContain(again);
  await press(page, /^40 animals in withdrawal/);
  await press(page, 'Open UK349217100002');
  // The batch was typed as b2241 and has to come out in capitals.
  await shownExactly(page, /Nosuchmectin, batch B2241/);
  await picture(page, 'treatment-animal');
  await goBack(page);

  await begin(page);
  await press(page, 'Sheep');
  await press(page, 'Next');
  await press(page, 'Breeding ewes · 120');
  await look(page, 'sheep');
  await press(page, 'Next');
  await page.getByLabel('Product').fill('Flukenever');
  await page.getByLabel('Batch number').fill('b1');
  await press(page, 'Next');
  await page.getByLabel('Meat withdrawal, days').fill('56');
  // From the withdrawal step through the one on how long it lasts and the one on who and why, to
  // the check. What those two ask is left empty here, so neither may hold up the save.
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await shownExactly(page, '120 Breeding ewes');
  await press(page, 'Save — into the medicine book');
  await tab(page, 'Home');
  // With cattle alone the line read "40 animals"; now that sheep are in withdrawal as well it has
  // to name the species.
  await page.getByText('40 cattle in withdrawal — not for slaughter').waitFor();
  await page.getByText(/^120 breeding ewes — in withdrawal/).waitFor();

  await tab(page, 'More');
  await press(page, /^Red Tractor records/);
  // Forty entries for the cattle, one each, and a single one for the group of 120 ewes.
  await press(page, /^Medicine Administration Record, 41/);
  await shownExactly(page, /^41 entries/);
  await picture(page, 'treatment-record');
  // Signal has to be back first, because goto loads the page afresh instead of moving within the
  // app.
  await cutSignal(page, false);
  await page.goto('/medicine-book');
  await shownExactly(page, '120 breeding ewes');
  await shownExactly(page, 'Nosuchmectin');
  await picture(page, 'treatment-book');
});

test('a photographed label fills in the product, its batch and its withdrawal', async () => {
  // The breed matters: with these cows a milk withdrawal is filled in further down, which the
  // Limousin walk has no step for.
  app.service.testHerd = () => ({ animals: herd(3, 'HOL') });
  const page = await app.open();
  await page.getByText('Test herd: made-up animals, never sent to BCMS').waitFor();
  await begin(page);
  await press(page, 'Next');
  await press(page, 'Type the number or scan the passport');
  // Of the tags ending in 00001 to 00003 only the second contains these digits, so the first
  // checkbox is that cow's.
  await page.getByLabel('Type the tag number').fill('00002');
  await page.getByRole('checkbox').first().click();
  await press(page, 'Next');
  await photograph(page, await paperPhoto(page), 'Photograph the bottle');
  await shownExactly(page, /^From the made-up VMD's official sheet/);
  await look(page, 'label');
  const product = await page.getByLabel('Product').inputValue();
  // The expected days are looked up under whatever title the label filled in, so the test holds
  // for any product in MEDICINES that the photograph leads to, as long as its sheet gives meat
  // days for cattle.
  const [sheet] = MEDICINES.filter(({ title }) => title === product);
  await press(page, 'Next');
  const days = String(withdrawalFor(sheet!.withdrawal, 'cattle')!.meatDays);
  expect(await page.getByLabel('Meat withdrawal, days').inputValue()).toBe(days);
  await look(page, 'milk');
  await page.getByLabel(/^Milk withdrawal, /).fill('84');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await shownExactly(page, `${days} days meat · 84 hours milk`);
  await press(page, 'Save — into the medicine book');
  // The save is over once the app has left the treatment form, whatever screen it goes to.
  await expect.poll(() => new URL(page.url()).pathname).not.toBe('/new/treatment');
});

test('lambs are sold between two doses: none is called clear before both have ended, and the second is due no more', async () => {
  // Dosed 20 days ago with 28 days of withdrawal, the group is held until 8 days from now, while
  // its next dose falls tomorrow. Both are open at once, which is the case this test is about.
  const first = {
    ...{ id: 'test-dose', animalId: 'flock:Lambs', animalTag: '40 lambs', headCount: 40, species: 'sheep' },
    ...{ product: 'Flukenever', batch: 'B1', treatedAt: addDays(today, -20), createdAt },
    ...{ withdrawalDays: 28, withdrawalEnd: addDays(today, 8), redoseOn: addDays(today, 1) },
  };
  app.service.testHerd = () => ({
    flock: [{ id: 'test-lambs', name: 'Lambs', headCount: 40, createdAt }],
    treatments: [first],
  });
  const page = await app.open();
  await shownExactly(page, /Flukenever due again tomorrow/);
  await look(page, 'lambs-home');

  await page.goto('/new/movement');
  await press(page, 'Sheep');
  await press(page, 'Next');
  await press(page, 'Next');
  await page.getByLabel('Where to').fill('Askerdale Mart');
  await press(page, 'Next');
  await press(page, 'Lambs');
  // Ten of the forty go while the first withdrawal still runs, so the check step has to warn of
  // it. Thirty are left, which is the count the treatment form must offer below.
  await page.getByLabel('How many').fill('10');
  await press(page, 'Next');
  await shownExactly(page, /^In meat withdrawal: 40 lambs until/);
  await look(page, 'lambs-sale');
  await press(page, 'Save — done');
  await press(page, 'Done');

  await begin(page);
  await press(page, 'Sheep');
  await press(page, 'Next');
  await press(page, 'Lambs · 30');
  await press(page, 'Next');
  await page.getByLabel('Product').fill('Flukenever');
  await page.getByLabel('Batch number').fill('b2');
  await look(page, 'lambs-product');
  await press(page, 'Next');
  // Counted from today, this ends 20 days after the first dose's withdrawal does.
  await page.getByLabel('Meat withdrawal, days').fill('28');
  for (let i = 0; i < 3; i++) await press(page, 'Next');
  await press(page, 'Save — into the medicine book');

  await tab(page, 'Home');
  await shownExactly(page, /in withdrawal/);
  await look(page, 'lambs-home-twice');
  // count() doesn't wait, so this comes after the home screen has shown the withdrawal. The dose
  // just given is the one that was due tomorrow, and the reminder of it must be gone.
  expect(await page.getByText(/due again/).count()).toBe(0);
  await press(page, /in withdrawal/);
  await shownExactly(page, /Flukenever · until/);
  await look(page, 'lambs-list');
  await page.goto('/');
  await press(page, 'Ask Farmer Tovo');
  await press(page, "What's in withdrawal right now?");
  await shownExactly(page, /still in withdrawal/);
  await look(page, 'lambs-tovo');
});
