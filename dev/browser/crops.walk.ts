import { expect, test } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { planYear } from '@/lib/land/crops/crops';
import type { FieldRecord } from '@/lib/store/land/fields';
import {
  allScreensHere,
  appWithHost,
  cutSignal,
  goBack,
  partnerPhone,
  phoneWithFarm,
  picture,
  press,
  shown,
  shownExactly,
} from './app';

const farm = makeTestHerd({ today: todayIso(), cattle: 60 });
const app = appWithHost({ testHerd: () => farm });

// A field that grew wheat in the last two years, and nothing else.
const next = planYear();
const field = (farm.fields as FieldRecord[]).find(({ landUse }) => landUse === 'crop')!;
const harvest = { fieldId: field.id, kind: 'harvest', crop: 'Winter wheat', amount: 8, amountUnit: 't/ha' };
farm.field_events = [
  ...farm.field_events!.filter(({ fieldId }) => fieldId !== field.id),
  ...[next - 1, next - 2].map((year) => ({
    ...harvest,
    id: `test-wheat-${year}`,
    happenedOn: `${year}-07-20`,
    createdAt: `${year}-07-20T18:00:00.000Z`,
  })),
];

test('a third wheat is warned of, planned all the same without signal, and changed on another phone', async () => {
  const page = await phoneWithFarm(app);
  const row = page.getByRole('button', { name: new RegExp(`^${field.name}`) }).first();
  await page.goto('/map');
  await press(page, 'Crops');
  await shown(page, `Harvest ${next}`);
  await page.getByText('Your farm’s records are on their way.').waitFor({ state: 'hidden' });
  await allScreensHere(page);
  await cutSignal(page);
  await row.click();
  await shown(page, /^Winter wheat: Third wheat running/);
  await picture(page, 'crops-choose');
  await press(page, 'Winter wheat');
  await shown(page, /^Third wheat running/);
  await picture(page, 'crops-warned');
  await cutSignal(page, false);
  await page.evaluate(() => globalThis.__tavrelOnChange!());

  const partner = await partnerPhone(app);
  await partner.goto('/crops');
  await shown(partner, /^Third wheat running/);
  await partner
    .getByRole('button', { name: new RegExp(`^${field.name}`) })
    .first()
    .click();
  await partner.getByLabel('Something else').fill('Lupins');
  await press(partner, 'Use that');
  await shown(partner, 'Lupins');
  await expect
    .poll(async () => {
      await page.evaluate(() => globalThis.__tavrelOnChange!());
      return row.textContent();
    })
    .toContain('Lupins');

  await press(page, field.name);
  await shown(page, `${next - 1} · Winter wheat · 8 t/ha`);

  // A harvest is of the crop that its box shows in grey.
  await press(page, 'Harvested');
  const grey = (await page.getByLabel('Crop', { exact: true }).getAttribute('placeholder'))!;
  await page.getByLabel('Yield').fill('9');
  await goBack(page);
  await shown(page, 'Not saved yet');
  await press(page, 'Stay');
  await picture(page, 'crops-harvest');
  await press(page, 'Save');
  await shownExactly(page, `Harvested · ${grey} · 9 t/ha`);
  await picture(page, 'crops-harvested');
  await goBack(page);
  await shown(page, 'What grew where');
  await picture(page, 'crops');
});
