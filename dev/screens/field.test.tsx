import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { addFieldEvent, listFieldEvents } from '@/lib/store/land/fieldEvents';
import { getField, saveField } from '@/lib/store/land/fields';
import { hazardItems } from '@/lib/store/land/hazards';
import { removeMeta, setMeta } from '@/lib/store/meta';
import FieldScreen from '@/routes/field';
import { asksToLeave, goBack, params, press, router, type } from './setup';

freshFarm();
beforeEach(async () => {
  await saveField({ id: 'top', name: 'Top', crop: 'Barley' });
  params.id = 'top';
  asked.length = 0;
});

const valueOf = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
const title = () => asked.at(-1)?.title;

test('what another phone changes shows by itself, and what is being typed stays and is all that is saved', async () => {
  render(<FieldScreen />);
  await type('Name', 'Top field');
  await saveField({ id: 'top', crop: 'Oats', notes: 'Wet by the gate' });
  await addFieldEvent({ fieldId: 'top', kind: 'topped', happenedOn: '2025-03-05' });
  await screen.findByText('5 Mar 2025');
  expect(await valueOf('Notes')).toBe('Wet by the gate');
  expect(await valueOf('Name')).toBe('Top field');
  await press('Save changes');
  await expect.poll(() => screen.queryByText('Save changes')).toBeNull();
  expect(await getField('top')).toMatchObject({ name: 'Top field', crop: 'Oats', notes: 'Wet by the gate' });
  expect(await valueOf('Name')).toBe('Top field');
});

test('a new hazard is saved before its place is marked, and a refused save keeps the farmer here', async () => {
  render(<FieldScreen />);
  await press('+ Wet spot');
  await type('Or say where it is', 'Pylon by the brook');
  await type('Name', ' ');
  await press('Mark on map: Wet spot');
  await expect.poll(title).toBe('The field needs a name');
  await press('Show where the gate is');
  await expect.poll(() => asked).toHaveLength(2);
  expect(router.push).not.toHaveBeenCalled();
  expect((await getField('top'))?.hazards).toBeNull();

  await saveField({ id: 'top', hazards: '["Trough"]' });
  await type('Name', 'Top');
  await press('Mark on map: Wet spot');
  const drawing = { pathname: '/field-draw', params: { id: 'top', mode: 'hazard', h: '1' } };
  await expect.poll(() => router.push.mock.calls).toEqual([[drawing]]);
  const labels = hazardItems((await getField('top'))!).map(({ label }) => label);
  expect(labels).toEqual(['Trough', 'Wet spot', 'Pylon by the brook']);
});

test('a record is saved without the field’s own changes, which stay as they were typed', async () => {
  render(<FieldScreen />);
  await type('Grass or crop (optional)', 'Bar');
  await type('Notes', 'Docks');
  await press('Sown / drilled');
  await type('Crop', 'Winter wheat');
  await press('Cancel');
  await press('Harvested');
  expect(await valueOf('Crop')).toBe('Winter wheat');
  await type('Yield', '9 t');
  await press('Save');
  await expect.poll(title).toBe('The amount should be a number');
  await press('Cancel');
  await press('Sown / drilled');
  await press('Save');
  await screen.findByText('Sown / drilled · Winter wheat');
  expect(await valueOf('Grass or crop (optional)')).toBe('Winter wheat');
  expect(await valueOf('Notes')).toBe('Docks');
  expect(await getField('top')).toMatchObject({ crop: 'Winter wheat', notes: null });
  expect(await listFieldEvents('top')).toMatchObject([{ kind: 'sown', amount: null }]);
});

test('a record is of the crop that its box shows in grey, and there is no example in it', async () => {
  const cropBox = async () => (await screen.findByLabelText('Crop')) as HTMLInputElement;
  render(<FieldScreen />);
  await press('Sown / drilled');
  expect((await cropBox()).placeholder).toBe('');
  await press('Save');
  await expect.poll(title).toBe('Which crop was sown?');
  await press('Cancel');
  await press('Harvested');
  expect((await cropBox()).placeholder).toBe('Barley');
  await type('Yield', '9');
  await press('Save');
  await screen.findByText('Harvested · Barley · 9 t/ha');

  await type('Grass or crop (optional)', '');
  await press('Harvested');
  expect((await cropBox()).placeholder).toBe('');
  await press('Save');
  await expect.poll(() => listFieldEvents('top')).toHaveLength(2);
  expect((await listFieldEvents('top')).map(({ crop }) => crop).sort()).toEqual(['Barley', null]);
});

test('a record that was begun isn’t lost by Back without a question', async () => {
  render(<FieldScreen />);
  await press('Sprayed');
  await screen.findByLabelText('Why');
  expect(asksToLeave()).toBe(false);
  await type('Why', 'Docks');
  await expect.poll(asksToLeave).toBe(true);
  answers.push('Stay');
  goBack();
  await expect.poll(title).toBe('Not saved yet');
  expect(router.back).not.toHaveBeenCalled();
  await press('Cancel');
  await expect.poll(asksToLeave).toBe(false);
});

test('a field is deleted once the farmer is sure; one that is gone says so', async () => {
  render(<FieldScreen />);
  answers.push('Keep it', 'Delete');
  await press('Delete field');
  await expect.poll(title).toBe('Delete Top?');
  expect(await getField('top')).not.toBeNull();
  await press('Delete field');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await getField('top')).toBeNull();
  await screen.findByText(/^This field isn’t on your map any more/);
});

test('while the farm’s first records come in, none are said to be missing', async () => {
  await setMeta('arrival', 'coming');
  render(<FieldScreen />);
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryByText(/^No grazing on record/)).toBeNull();
  await removeMeta('arrival');
  await screen.findByText(/^No grazing on record/);
  await screen.findByText('Nothing recorded yet.');
});

test('of hundreds of records the latest show, and all when asked for', async () => {
  for (let i = 10; i < 40; i++) await addFieldEvent({ fieldId: 'top', kind: 'cut', happenedOn: `20${i}-06-01` });
  render(<FieldScreen />);
  await press('Show all 30 ›');
  await screen.findByText('1 Jun 2010');
  await press('Show fewer ‹');
  await expect.poll(() => screen.queryByText('1 Jun 2010')).toBeNull();
});

test('a record begun before midnight is dated the day that shows when it is saved', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(new Date(2026, 2, 4, 23, 50));
  try {
    render(<FieldScreen />);
    await press('Topped');
    await screen.findByRole('button', { name: 'When: Wed 4 Mar 2026' });
    vi.setSystemTime(new Date(2026, 2, 5, 0, 10));
    await saveField({ id: 'top', notes: 'From another phone' });
    await screen.findByRole('button', { name: 'When: Thu 5 Mar 2026' });
    await press('Save');
    await screen.findByText('5 Mar 2026');
  } finally {
    vi.useRealTimers();
  }
});
