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
  open,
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
// Another had beet sown last spring, and is to grow barley.
const [, beetField] = (farm.fields as FieldRecord[]).filter(({ landUse }) => landUse === 'crop');
const lifted = next + Number(todayIso() > `${next}-01-20`);
const harvest = { fieldId: field.id, kind: 'harvest', crop: 'Winter wheat', amount: 8, amountUnit: 't/ha' };
farm.field_events = [
  ...farm.field_events!.filter(({ fieldId }) => fieldId !== field.id && fieldId !== beetField!.id),
  ...[
    { kind: 'sown', happenedOn: `${lifted - 1}-04-20`, crop: 'Fodder beet' },
    { kind: 'planned', happenedOn: `${lifted}-01-01`, crop: 'Spring barley' },
  ].map((event) => ({
    ...event,
    id: `test-${event.kind}`,
    fieldId: beetField!.id,
    createdAt: '2026-01-01T08:00:00.000Z',
  })),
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

  // Wheat was harvested there last, and nothing tells what came after it.
  await press(page, 'Harvested');
  const crop = page.getByLabel('Crop', { exact: true });
  expect(await crop.getAttribute('placeholder')).toBeFalsy();
  await page.getByLabel('Yield').fill('9');
  await goBack(page);
  await shown(page, 'Not saved yet');
  await press(page, 'Stay');
  await picture(page, 'crops-harvest');
  await press(page, 'Save');
  await shownExactly(page, 'Harvested · 9 t/ha');
  await picture(page, 'crops-harvested');
  await goBack(page);
  await shown(page, 'What grew where');
  await picture(page, 'crops');
});

test('beet that is lifted in January is last year’s, and the barley that is sown in March has its own yield', async () => {
  const page = await phoneWithFarm(app);
  await page.clock.install({ time: new Date(`${lifted}-01-20T12:00:00Z`) });
  await page.goto(`/field?id=${beetField!.id}`);
  const record = async (kind: string, grey: string, tonnes?: string) => {
    await press(page, kind);
    expect(await page.getByLabel('Crop', { exact: true }).getAttribute('placeholder')).toBe(grey);
    if (tonnes) await page.getByLabel('Yield').fill(tonnes);
    await picture(page, `beet-${tonnes ?? 'sown'}`);
    await press(page, 'Save');
    await shownExactly(page, [kind, grey, tonnes && `${tonnes} t/ha`].filter(Boolean).join(' · '));
  };
  await record('Harvested', 'Fodder beet', '75');
  await page.clock.fastForward(50 * 86_400_000); // to March
  await record('Sown / drilled', 'Spring barley');
  await page.clock.fastForward(160 * 86_400_000); // to August
  await record('Harvested', 'Spring barley', '6.5');
  await picture(page, 'beet-field');

  await open(page, '/crops');
  await shown(page, `${lifted - 1} Fodder beet · ${lifted} Spring barley`);
  await page.getByText('What grew where').scrollIntoViewIfNeeded();
  await shown(page, /^Fodder beet\s+75.0 t\/ha$/);
  await shown(page, /^Spring barley\s+6.5 t\/ha$/);
  await picture(page, 'beet-grown');
  await page.getByText('Best fields by crop').scrollIntoViewIfNeeded();
  await picture(page, 'beet-best');
});
