import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { withFault } from '@/dev/wholeOrNot';
import { asked } from '@/lib/device/dialogBox.node';
import { map } from '@/lib/device/MapView.node';
import { addTbTest } from '@/lib/store/health/tb';
import { saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import { listStays, storedStays } from '@/lib/store/land/whereStock';
import { setMeta } from '@/lib/store/meta';
import FieldMove from '@/routes/field-move';
import { asksToLeave, params, press, router, type } from './setup';

freshFarm();
beforeEach(async () => {
  await keepAnimals({ groupName: 'Breeding' }, { groupName: 'Breeding' }, { groupName: 'Calf' });
  await setMeta('cph', '12/345/6789');
  await saveField({ id: 'top', name: 'Top' });
  await saveField({ id: 'far', name: 'Far', cph: '99/345/6789' });
  await saveField({ id: 'shed', name: 'Shed', kind: 'building', buildingType: 'cattle_shed' });
  asked.length = 0;
});

const headCount = async () => ((await screen.findByLabelText('How many')) as HTMLInputElement).value;
const tap = (layer: 'fields-fill' | 'buildings-fill', id: string) =>
  act(async () => {
    map.under = { [layer]: [{ properties: { id } } as never] };
    map.press([0, 0]);
    await new Promise((next) => setTimeout(next));
  });

test('a group is picked, its place tapped, and the rules are those of the place that is chosen', async () => {
  params.group = 'cattle:Finishers'; // all sold since
  render(<FieldMove />);
  await press('Calf · 1');
  await press('Different stock');
  await press('Breeding · 2');
  await screen.findByText('2 on the farm · not on the map yet');
  await tap('fields-fill', 'far');
  await screen.findByText(/^Far is on another holding/);
  await press('Short');
  await tap('buildings-fill', 'shed');
  expect(screen.queryByText(/is on another holding/)).toBeNull();
  expect(screen.queryByText('Short')).toBeNull();
  await press('Move them into Shed');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect(await listStays()).toMatchObject([{ fieldId: 'shed', headCount: 2, outOn: null }]);
});

test('what another phone records shows, and what was typed stays; a save that fails is told', async () => {
  Object.assign(params, { group: 'cattle:Breeding', to: 'top' });
  render(<FieldMove />);
  expect(await headCount()).toBe('2');
  expect(screen.queryByText('Different stock')).toBeNull();
  expect(asksToLeave()).toBe(false);
  await type('How many', '7');
  await expect.poll(asksToLeave).toBe(true);
  const group = { key: 'cattle:Breeding', label: 'Breeding', kind: 'cattle', count: 2 } as const;
  await addTbTest({ testedOn: '2026-04-01', kind: 'herd', result: 'inconclusive' });
  await moveGroup({ group, toFieldId: 'shed', headCount: 5 });
  await screen.findByText('Now in Shed');
  await screen.findByText(/^Your last herd TB test wasn’t clear/);
  expect(await headCount()).toBe('7');

  await withFault(1, async () => {
    await press('Move them into Top');
    await expect.poll(() => asked).toHaveLength(1);
  });
  expect(asked.at(-1)?.title).toBe("Didn't save");
  expect(router.back).not.toHaveBeenCalled();
  await press('Move them into Top');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await storedStays())[0]).toMatchObject({ fieldId: 'top', headCount: 7 });
});

test('another group has its own head count, and one that is sold leaves the map', async () => {
  const group = { key: 'cattle:Calf', label: 'Calf', kind: 'cattle', count: 1 } as const;
  await moveGroup({ group, toFieldId: 'top' });
  params.to = 'shed';
  render(<FieldMove />);
  await press('Breeding · 2');
  await type('How many', '9');
  await press('Different stock');
  await press('Calf · 1');
  expect(await headCount()).toBe('1');
  await press('Pick somewhere else');
  await press('Sold or away — off the map');
  await press('Take them off the map');
  await expect.poll(() => router.back.mock.calls).toHaveLength(1);
  expect((await listStays()).filter(({ outOn }) => !outOn)).toEqual([]);
});
