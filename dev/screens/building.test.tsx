import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { getField, saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import BuildingScreen from '@/routes/building';
import { params, press, router, type } from './setup';

freshFarm();
beforeEach(async () => {
  await saveField({ id: 'store', name: 'Tower', kind: 'building', buildingType: 'slurry_store', capacity: 2000 });
  params.id = 'store';
  asked.length = 0;
});

const valueOf = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
const CAPACITY = 'How much it holds (m³)';

test('the capacity box keeps what is typed, and the room for slurry follows before it is saved', async () => {
  await keepAnimals({ groupName: 'Breeding' }, { groupName: 'Breeding' });
  await saveField({ id: 'shed', name: 'Shed', kind: 'building', buildingType: 'cattle_shed' });
  const group = { key: 'cattle:Breeding', label: 'Breeding', kind: 'cattle', count: 2 } as const;
  render(<BuildingScreen />);
  await screen.findByText(/^Move your housed cattle into their sheds/);
  await moveGroup({ group, toFieldId: 'shed' });
  await screen.findByText('About 1000 months of room');

  for (const typed of ['1', '1.', '1.5', '1,500.', '']) {
    await type(CAPACITY, typed);
    expect(await valueOf(CAPACITY)).toBe(typed);
  }
  await screen.findByText('About <1 months of room');
  await type(CAPACITY, '1,500.');
  await press('50%');
  await screen.findByText('About 375 months of room');
  await screen.findByText('Holds 1,500 m³ · 50% full');
  await press('Save changes');
  await expect.poll(() => screen.queryByText('Save changes')).toBeNull();
  expect(await getField('store')).toMatchObject({ capacity: 1500, fillPct: 50 });
  expect(await valueOf(CAPACITY)).toBe('1500');
});

test('what another phone changes shows, what is being typed stays, and only that is saved', async () => {
  render(<BuildingScreen />);
  await type('Notes', 'Lid sticks');
  await press('+ Low door');
  await saveField({ id: 'store', name: 'Big tower', geometry: 'theirs', hazards: '["Bull in here"]' });
  await screen.findByText('⚠ Bull in here');
  expect(screen.queryByText('+ Bull in here')).toBeNull();
  expect(await valueOf('Notes')).toBe('Lid sticks');
  await press('Save changes');
  await expect.poll(() => screen.queryByText('Save changes')).toBeNull();
  expect(await getField('store')).toMatchObject({
    name: 'Big tower',
    geometry: 'theirs',
    notes: 'Lid sticks',
    hazards: '["Bull in here","Low door"]',
  });
  await press('Remove: Bull in here');
  await press('+ Bull in here');
});

test('a building that is about to be a shed is saved as one before stock is moved in', async () => {
  render(<BuildingScreen />);
  await press('Yard');
  await type('Name', ' ');
  await press('Move stock in');
  await expect.poll(() => asked.at(-1)?.title).toBe('It needs a name');
  expect(router.push).not.toHaveBeenCalled();
  await type('Name', 'Yard');
  await press('Move stock in');
  await expect.poll(() => router.push.mock.calls).toEqual([[{ pathname: '/field-move', params: { to: 'store' } }]]);
  expect(await getField('store')).toMatchObject({ name: 'Yard', buildingType: 'yard', capacityUnit: 'head' });
});

test('a building is deleted once the farmer is sure; one that is gone says so', async () => {
  render(<BuildingScreen />);
  answers.push('Keep it', 'Delete');
  await press('Delete');
  await expect.poll(() => asked).toMatchObject([{ title: 'Delete Tower?', message: 'It comes off the map.' }]);
  expect(await getField('store')).not.toBeNull();
  await press('Delete');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await getField('store')).toBeNull();
  await screen.findByText(/^This building isn’t on your map any more/);
});
