import { act, cleanup, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { fillFarm } from '@/dev/farm';
import { freshFarm } from '@/dev/freshFarm';
import { renameTable } from '@/dev/renameTable';
import { addDays, todayIso } from '@/lib/base/days';
import { asked } from '@/lib/device/dialogBox.node';
import { printed } from '@/lib/device/printer.node';
import { recordEntries } from '@/lib/records/entries';
import { RECORD_LABEL, type RecordKind } from '@/lib/records/kinds';
import { recordsOverview } from '@/lib/records/overview';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import { recordDeath } from '@/lib/store/herd/animals';
import { fallenStock, recordDisposal } from '@/lib/store/herd/reports';
import { addCropInput } from '@/lib/store/land/cropInputs';
import { setMeta } from '@/lib/store/meta';
import RecordView from '@/routes/record-view';
import Records from '@/routes/records';
import { params, press, router } from './setup';

freshFarm();
const today = todayIso();
const says = (text: string | RegExp) => screen.findByText(text);

const dose = (reason: string | null) =>
  recordTreatment({
    animals: ['S1', 'S2', 'S3'].map((tag) => ({ id: tag, tag })),
    species: 'sheep',
    product: 'Levamisole',
    batch: 'B1',
    dose: '5 ml',
    treatedAt: today,
    withdrawalDays: 20,
    administeredBy: 'Ann',
    reason,
  });

test('the hub counts what each record holds', async () => {
  await fillFarm({ today, cattle: 20 });
  const { counts } = await recordsOverview();
  for (const kind of Object.keys(RECORD_LABEL) as RecordKind[]) {
    const entries = kind === 'administration' ? await medicineBook() : await recordEntries(kind);
    expect([kind, counts[kind]]).toEqual([kind, entries.length]);
    expect(entries.length).toBeGreaterThan(0);
  }
});

test('while a farm’s first records come in, a record without any isn’t called empty', async () => {
  await setMeta('arrival', 'coming');
  await dose('Worms');
  render(<Records />);
  await screen.findByRole('button', { name: /^Medicine Administration Record, 3\./ });
  screen.getByRole('button', { name: /^Visitor Book, not counted/ });
});

test('gaps take the place of the total, and go once they are filled', async () => {
  await dose('Worms');
  render(<Records />);
  await says(/^entries on file, nothing sent anywhere/);
  // The total and its one part: sheep dosed together are three entries here, and one line in their record.
  expect(await screen.findAllByText('3')).toHaveLength(2);
  expect(screen.queryByText(/required columns/)).toBeNull();

  const old = { dob: addDays(today, -1500) };
  await act(() => keepAnimals(old, { ...old, species: 'sheep', tag: 'UK010844200001' }));
  await act(() => recordDeath({ animalId: '0', date: today }));
  await says('gap an assessor would pick up');
  await says('1 over 48 months with no collector recorded');
  await act(() => recordDeath({ animalId: '1', date: today })); // an old sheep is tested for nothing
  await says('gaps an assessor would pick up');
  await says('2 deaths with no paperwork yet');
  await says('1 over 48 months with no collector recorded');

  for (const { reportId } of await fallenStock())
    await act(() => recordDisposal({ reportId, collector: 'Marches Fallen Stock' }));
  await says(/^entries on file/);
  expect(screen.queryByText(/48 months/)).toBeNull();
  await act(() => dose(null));
  await says(/^3 treatments with no “who gave it” or “why” — both are required columns/);
});

test('what can’t be read is no empty record, on the hub or in the record', async () => {
  await dose('Worms');
  await renameTable('treatments', 'lost');
  render(<Records />);
  await says('This didn’t load');
  await press("Visitor Book, not counted. Who's been on, when and why");
  expect(router.push).toHaveBeenCalledWith('/record-view?kind=visitors');
  await press('View Medicine Administration Record');
  await expect.poll(() => asked.pop()?.title).toBe("Couldn't open the record");

  cleanup();
  params.kind = 'administration';
  render(<RecordView />);
  await says('This didn’t load');
  expect(screen.queryByText('Nothing recorded yet.')).toBeNull();
  await renameTable('lost', 'treatments');
  await press('Try again');
  await says('1 entry');
  await press('Print');
  await expect.poll(() => printed.at(-1)).toMatch(/Sheep: S\d, S\d, S\d/);
});

test('the crop input that was pressed is the one that opens', async () => {
  const seed = { kind: 'seed', purchasedAt: today } as const;
  const [wheat] = [await addCropInput({ ...seed, product: 'Wheat' }), await addCropInput({ ...seed, product: 'Oats' })];
  params.kind = 'seed';
  render(<RecordView />);
  await says('2 entries · 10 things still to fill in');
  await press('Wheat');
  expect(router.push).toHaveBeenCalledWith(`/new/crop-input?edit=${wheat}`);
});
