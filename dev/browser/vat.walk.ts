/*
 * Walks a VAT return from sign-in to receipt against the HMRC that the development host plays. The
 * farm has one paid bill without a payment date, which holds the return back until openReturn
 * dates it; after that the farmer ticks the declaration and sends. The tests then disturb that
 * path: answers lost on the way, the farmer leaving early, books that change under the tick, no
 * signal and large text. What was really filed is read from the host and not from the screen, so a
 * return sent twice would show.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { vatReturnsOf } from '@/dev/host/hmrc/vat';
import { writeRecords } from '@/dev/host/records';
import type { Fault } from '@/dev/host/server';
import { makeTestHerd } from '@/dev/host/testHerd';
import { addDays, todayIso } from '@/lib/base/days';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  farmCode,
  goBack,
  phoneWithFarm,
  picture,
  press,
  shown,
  tab,
} from './app';

/**
 * The quarter below is worked out from this day's month. In May, floor((5 - 1) / 3) is 1, so the
 * quarter began in month 3 * 1 + 1 = 4, and the day before is 31 March. From January to March it
 * comes to 31 December of the year before.
 */
const today = todayIso();
/** The last day of the quarter that wants a return now. */
const lastDay = addDays(
  `${today.slice(0, 5)}${String(3 * Math.floor((Number(today.slice(5, 7)) - 1) / 3) + 1).padStart(2, '0')}-01`,
  -1,
);
/**
 * A confirmed and paid bill dated on the last day of the due quarter. It has no paidOn, so each
 * caller adds one, and may replace other fields by spreading its own after these.
 */
const bill = (id: string, payee: string, amount: number) => ({
  ...{ id, payee, amount, vat: 0, category: 'feed', paid: 1, confirmed: 1 },
  ...{ billedOn: lastDay, dueDate: today, createdAt: `${lastDay}T08:00:00.000Z` },
});

/**
 * Built once, and handed out as the same object whenever the app asks for its herd, so a test
 * shouldn't change it. Later bills go into the database instead.
 */
const farm = makeTestHerd({ today, cattle: 60 });
farm.meta!.push({ key: 'vatAccounting', value: 'cash' });
// Paid, but with no day given. Under cash accounting the day of payment decides the quarter, so
// this is the gap that has to be closed before the return can go.
farm.bills!.push({ ...bill('test-undated', 'Lugg Valley Straw', 420), paidOn: null });
const app = appWithHost({ testHerd: () => farm });

/** The period whose return can go now. */
const DUE = /(Due|Was due) \d/;

/**
 * Read afresh from the host at each call, so it tells what arrived there whatever the phone
 * believes.
 */
const filed = () => vatReturnsOf(app.service, farmCode(app));
const declare = (page: Page) => page.getByRole('checkbox').click();

/** What befalls a return on its way. Once would be no loss: a browser sends again by itself what was cut off. */
const onItsWay = (fault?: Fault) => (app.running.fault = (_, action) => (action === 'submit' ? fault : undefined));

async function signIn(page: Page) {
  await page.goto('/vat');
  // The wait for the popup starts before the press, as a window that opens at once would otherwise
  // be missed. It is awaited only afterwards, since nothing opens until the button is pressed.
  const opened = page.waitForEvent('popup');
  await press(page, 'Sign in to HMRC');
  await (await opened).getByText('Let Tavrel send returns').click();
  await shown(page, 'To send');
}

/** Opens the return that is due, and says on which day its one undated bill was paid. */
async function openReturn(page: Page) {
  // Has to start from the list of periods, where the due one is a button. It ends with the gap
  // closed, so the declaration can follow.
  await press(page, DUE);
  await press(page, 'Paid on: Pick a date');
  await press(page, 'Today');
  await page.getByText('Before it can go').waitFor({ state: 'hidden' });
}

test('from the Money tab to HMRC: signed in, a gap closed, and a return sent', async () => {
  const page = await phoneWithFarm(app);
  await tab(page, 'Money');
  await press(page, /^Profit & loss/);
  await press(page, /^VAT returns/);
  await shown(page, 'Send your VAT returns from here');
  await picture(page, 'vat-signin');
  await signIn(page);
  await picture(page, 'vat');
  await press(page, DUE);
  await shown(page, 'Before it can go');
  await picture(page, 'vat-return-gap');
  // Back to the list, because openReturn looks for the due period there.
  await goBack(page);
  await openReturn(page);
  await press(page, 'See the nine boxes ›');
  await press(page, /Purchases, without VAT/);
  await picture(page, 'vat-return');
  await declare(page);
  await press(page, 'Send to HMRC');
  await shown(page, 'Sent to HMRC');
  await picture(page, 'vat-return-receipt');
  await press(page, 'Done');
  await page.getByRole('button', { name: DUE }).waitFor({ state: 'hidden' });
  await page
    .getByRole('button', { name: /HMRC had it/ })
    .first()
    .click();
  await shown(page, /^Sent from Tavrel/);
  await picture(page, 'vat-return-sent');
  expect(filed()).toHaveLength(1);
  // Paid within the quarter that has just been sent, so it is too late for that return. The next
  // one must take it in and say so, with its 20 of VAT among what is reclaimed.
  const late = { ...bill('test-late', 'Marches Vets', 120), vat: 20, paidOn: lastDay };
  writeRecords(app.service.db, farmCode(app), 'bills', [late]);
  await goBack(page);
  await press(page, /Can be sent from/);
  await shown(page, /^1 sale or purchase from before .* is in here too/);
  await press(page, 'See the nine boxes ›');
  await press(page, /VAT reclaimed/);
  await shown(page, /· Marches Vets$/);
  await picture(page, 'vat-return-late');
});

test('an answer lost on its way: the farmer sees whether HMRC has the return, and sends none twice', async () => {
  const page = await phoneWithFarm(app);
  await signIn(page);
  await openReturn(page);
  await declare(page);
  // The fault stays until another is set, so it also meets the browser's own repeats. This one
  // stops the return before HMRC has it, which is why nothing is filed and the farmer may send
  // again.
  onItsWay('lost');
  await press(page, 'Send to HMRC');
  await shown(page, 'Not sent');
  await picture(page, 'vat-return-lost');
  await press(page, 'OK');
  expect(filed()).toEqual([]);
  // Now the return arrives and only the answer is lost. The app has to find out that HMRC has it,
  // and the one filed return shows that no repeat was counted.
  onItsWay('reply lost');
  await press(page, 'Send to HMRC');
  await shown(page, 'Sent to HMRC');
  expect(filed()).toHaveLength(1);
});

test('who goes back while a return is on its way is told that HMRC has it, and finds it among those sent', async () => {
  const page = await phoneWithFarm(app);
  await signIn(page);
  await openReturn(page);
  await declare(page);
  // The promise's function runs at once and sets this, but TypeScript can't see that, hence the
  // mark that it will be assigned.
  let answer!: () => void;
  onItsWay({ until: new Promise<void>((done) => (answer = done)) });
  await press(page, 'Send to HMRC');
  await shown(page, 'Sending…');
  await goBack(page);
  await shown(page, 'To send');
  // The answer is let through only after the farmer is back at the list, so the news must reach
  // him outside the return's own screen.
  answer();
  await shown(page, /^Your VAT return for .* is with HMRC/);
  await picture(page, 'vat-left');
  await press(page, 'OK');
  await page.getByRole('button', { name: DUE }).waitFor({ state: 'hidden' });
});

test('figures that change under the tick are declared anew', async () => {
  const page = await phoneWithFarm(app);
  await signIn(page);
  await openReturn(page);
  await declare(page);
  const late = { ...bill('test-late', 'Marches Vets', 120), vat: 20, paidOn: lastDay };
  writeRecords(app.service.db, farmCode(app), 'bills', [late]); // from the partner's phone
  await press(page, 'Send to HMRC');
  await shown(page, /^Your books have changed/);
  await press(page, 'OK');
  // A declaration holds for the figures it was made on, so the tick must be gone and the first
  // press must have filed nothing.
  expect(await page.getByRole('checkbox').getAttribute('aria-checked')).toBe('false');
  await declare(page);
  await press(page, 'Send to HMRC');
  await shown(page, 'Sent to HMRC');
  expect(filed()).toHaveLength(1);
});

test('in a small phone’s large text', async () => {
  const page = await phoneWithFarm(app);
  await signIn(page);
  await page.setViewportSize({ width: 360, height: 640 });
  // Takes each view at normal and at doubled text size. The style is removed again, so the steps
  // in between run at normal size.
  const look = async (name: string) => {
    await picture(page, `vat-small-${name}`);
    const style = await page.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
    await picture(page, `vat-large-${name}`);
    await style.evaluate((tag) => (tag as unknown as { remove: () => void }).remove());
  };
  await look('periods');
  await allScreensHere(page);
  await cutSignal(page);
  await press(page, DUE);
  await shown(page, 'Needs signal. Nothing was sent.');
  await look('no signal');
  // Trying again has to work from the message itself, without going back to the list first.
  await cutSignal(page, false);
  await press(page, 'Try again');
  await shown(page, 'Before it can go');
  await look('gap');
  await press(page, 'See the nine boxes ›');
  await press(page, /VAT reclaimed/);
  await page.getByText('Total VAT due').scrollIntoViewIfNeeded();
  await look('boxes');
  await page.getByRole('button', { name: /Answer the questions/ }).scrollIntoViewIfNeeded();
  await look('foot');
});
