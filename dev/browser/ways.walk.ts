/*
 * Visits the record books, the calculator, the note form and the BCMS login by the rows that lead
 * to them, and uses each one. After a visit the row that was pressed must be in view again, so the
 * farmer carries on where he left off. The login is saved while there is signal; the rest runs
 * after it has been cut. The last part follows a note about the cow from the form to her own page.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addDays, todayIso } from '@/lib/base/days';
import { appWithHost, cutSignal, goBack, picture, press, shown, tab } from './app';

const today = todayIso();
const createdAt = new Date().toISOString();
const TAG = 'UK349217100128';
const app = appWithHost({
  testHerd: () => ({
    animals: [{ id: 'cow', tag: TAG, species: 'cattle', status: 'on_farm', groupName: 'Breeding', createdAt }],
    treatments: [
      {
        id: 'dose',
        animalId: 'cow',
        animalTag: TAG,
        product: 'Meloxicam',
        batch: 'B1',
        treatedAt: today,
        withdrawalDays: 15,
        withdrawalEnd: addDays(today, 15),
        createdAt,
      },
    ],
  }),
});

/** Opens a screen by its row, and sees that whoever has used and left it is at that row again. */
async function visit(page: Page, title: string, work: () => Promise<unknown>) {
  // The space after the title matters: "Visitor book " finds the row of the book, but not the
  // record named "Visitor Book, 1." further down. The title goes into the pattern as it is, so one
  // with a bracket or a question mark would need escaping.
  const row = page.getByRole('button', { name: new RegExp(`^${title} `) }).filter({ visible: true });
  await row.click();
  await page.getByRole('heading', { name: title, exact: true }).first().waitFor();
  // The work has to leave the screen itself, by going back or by a save that does so, or the row
  // won't come into view.
  await work();
  await expect.poll(() => row.evaluate(isInView)).toBe(true);
}

/**
 * Sent to the browser as source text, so it may use only its argument and the page's own globals.
 * The whole height of the row has to be visible, not just an edge.
 */
const isInView = (row: Element) => {
  const { top, bottom } = row.getBoundingClientRect();
  return top >= 0 && bottom <= innerHeight;
};

test('the books that an assessor asks for, the calculator, a note and the BCMS login are reached from Home, used and left', async () => {
  const page = await app.open();
  const seen = async (text: string | RegExp) => {
    await shown(page, text);
    await goBack(page);
  };
  // Exact, because a label is otherwise matched by any part of it in either case, and one as short
  // as "Who" could find other boxes.
  const write = (label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
  await tab(page, 'Livestock');
  await shown(page, '1 cattle');

  await tab(page, 'More');
  await press(page, /^Your data/);
  await press(page, /^Let Tavrel file for you/);
  await visit(page, 'BCMS login', async () => {
    await write('CTS Web Services user ID', '123-456-789');
    await write('Password', 'a secret');
    await write('Holding (CPH)', '12/345/6789');
    await press(page, 'Save');
    await press(page, 'OK');
    await seen(/^Saved · 123-456-789/);
  });
  await goBack(page);
  await goBack(page);

  await cutSignal(page); // all else is kept in the yard
  await press(page, /^Red Tractor records/);
  await visit(page, 'Visitor book', async () => {
    await press(page, 'Log a visitor');
    await write('Who', 'Sam Reed');
    await press(page, 'Into the visitor book');
    await seen('Sam Reed');
  });
  await visit(page, 'Medicine bought', async () => {
    await write('Name of medicine', 'Fluke drench');
    await press(page, /^Save/);
  });
  await visit(page, 'Medicine book', () => seen('Meloxicam'));
  await visit(page, 'Audit readiness', () => seen('Kept up to date'));
  await visit(page, 'Machines & kit', async () => {
    await press(page, 'Log a service or job');
    await write('Machine', 'Loader');
    await write('What was done', 'Oil change');
    await press(page, 'Save the record');
    await seen('Loader — Oil change');
  });
  await visit(page, 'Dose calculator', async () => {
    // 284 kg at 1 ml comes to 28.4 ml, so the rate counts for each 10 kg: 284 / 10 * 1.
    await write("Animal's weight, kg", '284');
    await write('Dose rate from the label, ml', '1');
    await seen('28.4 ml');
  });
  await picture(page, 'ways-records');
  // The counts of 1 show that the visitor and the medicine entered above have reached the
  // assessor's records.
  await page.getByRole('button', { name: /^Visitor Book, 1\./ }).waitFor();
  await press(page, /^Medicine Purchase Record, 1\./);
  await seen('Fluke drench');
  await goBack(page);

  await press(page, 'Record');
  // The same form twice: once with the cow ticked, and once with no animal, which has to save as
  // well.
  for (const about of ['cow', 'farm'])
    await visit(page, 'Add a note', async () => {
      await page.getByRole('textbox').fill(`Seen to the ${about}`);
      if (about === 'cow') await page.getByRole('checkbox', { name: /100128/ }).click();
      await picture(page, `ways-note-${about}`);
      await press(page, 'Save — done');
    });
  await tab(page, 'Livestock');
  // Each press opens the next level, from the kind of cattle through the groups to the animal,
  // where only the note she was ticked for is looked for.
  for (const name of [/^Beef, 1/, /^Groups/, /^Breeding, 1/, /100128/]) await press(page, name);
  await shown(page, 'Seen to the cow');
});
