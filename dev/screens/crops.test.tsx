import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { asked } from '@/lib/device/dialogBox.node';
import { planYear } from '@/lib/land/crops/crops';
import { addFieldEvent, listFieldEvents } from '@/lib/store/land/fieldEvents';
import { saveField, type FieldRecord } from '@/lib/store/land/fields';
import { setMeta } from '@/lib/store/meta';
import Crops from '@/routes/crops';
import { press, type } from './setup';

freshFarm();
const next = planYear();
const says = (text: string | RegExp) => screen.findByText(text);

/** A field that grew these crops, the last one in the year before the one that is planned. */
async function fieldWith(
  name: string,
  crops: readonly [crop: string, tHa?: number][],
  more: Partial<FieldRecord> = {},
) {
  const field = await saveField({ name, areaHa: 4, landUse: 'grazing', ...more });
  for (const [i, [crop, amount]] of crops.entries()) {
    const harvest = { happenedOn: `${next - crops.length + i}-07-20`, crop, amount, amountUnit: 't/ha' };
    await addFieldEvent({ fieldId: field.id, kind: 'harvest', ...harvest });
  }
  return field;
}

test('what has grown a crop is listed, barley among it, and leys only when asked for', async () => {
  render(<Crops />);
  await says('Put your fields on the farm map first, then plan what goes where.');
  await fieldWith('Barley Bank', [['Spring barley']]);
  await fieldWith('Leasow', [['Herbal ley'], ['Grass']]);
  await says('Harvest ' + next);
  expect(screen.queryByText(/Leasow/)).toBeNull();
  await press('Show grass fields too');
  await screen.findAllByText('Leasow');
  await setMeta('arrival', 'coming'); // fields come before what grew there
  await says('Your farm’s records are on their way.');
});

test('a field’s next crop is chosen among warnings, changed, typed, and left open again', async () => {
  const field = await fieldWith('Long Acre', [['Winter wheat'], ['Winter wheat']]);
  const planned = async () => (await listFieldEvents(field.id)).filter(({ kind }) => kind === 'planned');
  const open = () => press(/^Long Acre9/);
  render(<Crops />);
  await open();
  await says(`Before: ${next - 2} Winter wheat, ${next - 1} Winter wheat`);
  await says(/^Winter wheat: Third wheat running/);
  await press('Winter wheat');
  await says(/^Third wheat running/);
  await open();
  await type('Something else', ' Lupins ');
  await press('Use that');
  await says('Lupins');
  expect(await planned()).toMatchObject([{ crop: 'Lupins' }]);
  await open();
  await press('Not decided yet');
  await says('Choose');
  expect(await planned()).toEqual([]);

  await addFieldEvent({ fieldId: field.id, kind: 'sown', happenedOn: `${next}-03-01`, crop: 'Oats' });
  await says('Oats');
  expect(asked).toEqual([]);
  await open();
  await press('Peas');
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'Long Acre has Oats in already' });
});

test('fields are ranked for a crop against the farm’s average', async () => {
  await fieldWith('Near Piece', [['Oats', 6]]);
  await fieldWith('Far Piece', [['oats', 9]]);
  render(<Crops />);
  await says('Farm average 7.5 t/ha · UK about 5.6 t/ha');
  expect((await screen.findAllByText(/^[+-]\d+%$/)).map((drawn) => drawn.textContent)).toEqual(['+20%', '-20%']);
});
