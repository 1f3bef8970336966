import type { Page, Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import type { pressNotice } from '@/lib/device/keptNotices';
import type { Scheduled } from '@/lib/device/notify';
import { centreOf, parseGeometry } from '@/lib/store/land/outlines';
import { appWithHost, cutSignal, goBack, phoneWithFarm, picture, press, shown, shownExactly } from './app';
import { drawnBy, lookAt, touchAt } from './mapTouch';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });
const outlined = farm.fields!.filter((row) => parseGeometry(row as { geometry: string | null }));
const picked = [...outlined.filter(({ hazards }) => hazards), ...outlined].slice(0, 3);
Object.assign(picked[0]!, {
  gateLng: centreOf(parseGeometry(picked[0] as never)!)[0],
  gateLat: centreOf(parseGeometry(picked[0] as never)!)[1] - 0.0008,
});
declare const tavrelNotices: { shown: Scheduled[]; press: typeof pressNotice };

/** Presses a button that hands a message to WhatsApp, and gives the message. */
async function messageFrom(page: Page, button: string) {
  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: 'WhatsApp' }));
  const chat = page.waitForEvent('popup');
  await press(page, button);
  const opened = await chat;
  await opened.waitForURL(/wa\.me/);
  const address = new URL(opened.url());
  await opened.close();
  return { to: address.pathname.slice(1), text: address.searchParams.get('text')! };
}
const linkIn = (text: string) => /https?:\/\/\S+\/j\/\S+/.exec(text)![0];

test('a contractor reads his job on a page of its own and answers; then it goes to another, with signal and without', async () => {
  const page = await phoneWithFarm(app);
  await page.goto(`/field?id=${picked[0]!.id}`);
  await press(page, 'Send a contractor a job here');
  await shown(page, 'Which fields?');
  for (const field of picked.slice(1))
    await touchAt(page, centreOf(parseGeometry(field as { geometry: string | null })!));
  await shown(page, new RegExp(`${picked[0]!.name}.* · `));
  await picture(page, 'job-fields');
  await press(page, 'Next');
  await page.getByLabel('The job').fill('Spray the docks, not the strip along the brook');
  await picture(page, 'job-words');
  await press(page, 'Next');
  await picture(page, 'job-who');
  await press(page, 'Add a new contractor');
  await page.getByRole('textbox', { name: 'Name' }).fill('Marches Spraying');
  await page.getByLabel('Mobile').fill('07700 900456');
  await picture(page, 'job-new-contractor');
  await press(page, 'Next');
  await page.waitForTimeout(1200);
  await picture(page, 'job-check');
  // Back stops the wait for a link that doesn't come: it leads a step back, and loses nothing.
  const isLink = (route: Route) => !!route.request().postData()?.includes('"jobShare"');
  await page.route('**/api/sync', (route) => (isLink(route) ? undefined : route.continue()));
  await press(page, 'Send on WhatsApp');
  await shown(page, 'Getting the map ready…');
  await picture(page, 'job-waiting');
  await goBack(page);
  await shown(page, 'Who’s doing it?');
  await page.unroute('**/api/sync');
  await press(page, 'Next');
  const { to, text } = await messageFrom(page, 'Send on WhatsApp');
  expect(to).toBe('447700900456');
  await shown(page, /Nothing back yet/);
  await picture(page, 'job-sent');

  const contractor = await app.open(linkIn(text), { firstStart: true });
  await shown(contractor, 'Spray the docks, not the strip along the brook');
  await contractor.getByAltText('Map of the job').evaluate((map: HTMLImageElement) => map.decode());
  await picture(contractor, 'job-page');
  await contractor.getByLabel('A note, if you like').fill('There by ten');
  await contractor.getByRole('button', { name: 'On the way' }).dblclick();
  await shown(contractor, /The farm has your answer: On the way/);
  await picture(contractor, 'job-page-answered');

  // The notice of his answer leads to the job.
  await page.goto('/');
  const notice = () => page.evaluate(() => tavrelNotices.shown.find(({ title }) => title === 'Contractor on the way'));
  await expect.poll(async () => (await notice())?.body).toBe('There by ten');
  await page.evaluate(() => tavrelNotices.press(tavrelNotices.shown.at(-1)!));
  await shown(page, 'Marches Spraying: On the way');
  await picture(page, 'job-answered');
  await press(page, 'All jobs sent');
  await shown(page, 'On the way');
  await picture(page, 'job-list');
  await goBack(page);

  // A price that is agreed later goes with the next message, and isn't lost before.
  const price = page.getByLabel('Price agreed (optional)');
  await price.fill('£22 per acre');
  for (const back of [goBack, () => page.goBack()]) {
    await back(page);
    await shown(page, /It’s kept when you send it again/);
    await picture(page, 'job-unsent');
    await press(page, 'Stay');
  }
  expect(await price.inputValue()).toBe('£22 per acre');

  // Wherever the map was moved to, the next contractor's picture shows the fields, and which is which.
  await lookAt(page, [-2, 50], 12);
  await press(page, 'J. Probert');
  const next = await messageFrom(page, 'Send again on WhatsApp');
  expect(linkIn(next.text)).not.toBe(linkIn(text));
  await shown(page, /Nothing back yet/);
  const names = (await drawnBy(page, 'labels-text')).map((label) => (label as { name: string }).name);
  expect(names.sort()).toEqual(picked.map(({ name }) => name).sort());
  await contractor.reload();
  await shown(contractor, 'This job has gone to someone else');
  await picture(contractor, 'job-page-closed');

  await cutSignal(page);
  const inWords = await messageFrom(page, 'Send again on WhatsApp');
  expect(inWords.text).toContain('WHAT: Spray the docks, not the strip along the brook');
  expect(inWords.text).not.toContain('/j/');
  await shown(page, 'Sent without the map link');
  await picture(page, 'job-in-words');
  await press(page, 'OK');
  await goBack(page);
  await price.waitFor({ state: 'hidden' });
});

test('a job that is sent again to who has done it waits for a new answer, and both times stay on record', async () => {
  const page = await phoneWithFarm(app);
  await page.goto(`/field-job?fields=${picked[0]!.id}`);
  await press(page, 'Next');
  await page.getByLabel('The job').fill('Spray the docks');
  await press(page, 'Next');
  await press(page, /^J. Probert/);
  await press(page, 'Next');
  const first = await messageFrom(page, 'Send on WhatsApp');
  await shown(page, /Nothing back yet/);
  const contractor = await app.open(linkIn(first.text), { firstStart: true });
  const finish = async (note: string) => {
    await contractor.getByLabel('A note, if you like').fill(note);
    await contractor.getByRole('button', { name: 'Done' }).click();
    await shown(contractor, /The farm has your answer: Done/);
    await page.evaluate(() => globalThis.__tavrelOnChange!());
    await shown(page, '✓ J. Probert: Done');
  };
  await finish('Missed the wet corner');

  const again = await messageFrom(page, 'Send again on WhatsApp');
  expect(linkIn(again.text)).toBe(linkIn(first.text));
  await shown(page, /Nothing back yet/);
  await page.getByText(/^J. Probert had it before: Done/).scrollIntoViewIfNeeded();
  await picture(page, 'job-again');
  await press(page, 'All jobs sent');
  await shownExactly(page, 'Sent');
  await picture(page, 'job-again-list');
  await goBack(page);
  await contractor.reload();
  await shown(contractor, 'Spray the docks');
  expect(await contractor.getByText('The farm has your answer').count()).toBe(0);
  await picture(contractor, 'job-page-again');
  await finish('Got the corner');
  await page.getByText('✓ J. Probert: Done').scrollIntoViewIfNeeded();
  await picture(page, 'job-again-done');

  await page.goto(`/field?id=${picked[0]!.id}`);
  await shown(page, /Spray the docks by J. Probert — Got the corner/);
  await shown(page, /Spray the docks by J. Probert — Missed the wet corner/);
  await page.getByText(/Got the corner/).scrollIntoViewIfNeeded();
  await picture(page, 'job-again-field');
});
