import { pathToFileURL } from 'node:url';
import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { asked } from '@/lib/device/dialogBox.node';
import { map } from '@/lib/device/MapView.node';
import { picks } from '@/lib/device/pickFile.node';
import { Refused } from '@/lib/link/failures';
import { write } from '@/lib/store/db';
import { listFields } from '@/lib/store/land/fields';
import FieldImport from '@/routes/field-import';
import { pick, press, router, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(() => void asked.splice(0));

const told = (words: object) => expect.poll(() => asked.pop()).toMatchObject(words);
const find = async (sbi: string) => {
  await type('SBI', sbi);
  await press('Find my fields');
};
const pickFile = async (name: string, size?: number) => {
  picks.push({ name, size, address: String(pathToFileURL(`dev/host/${name}`)) });
  await press('Pick the file');
};

test('the farm’s number is checked, and each way to get no fields is told in its own words', async () => {
  let requests = 0;
  host.answers.rpaParcels = (_, usual) => (requests++, usual());
  render(<FieldImport />);
  for (const wrong of ['106 12345', '106-123-4567']) {
    await find(wrong);
    await told({ title: 'An SBI is 9 numbers' });
  }
  expect(requests).toBe(0);
  await find('006-123-456');
  await told({ title: 'No fields came back', message: expect.stringMatching(/^The RPA has no land/) });
  host.answers.rpaParcels = new Refused(503, { error: 'The RPA is closed tonight.' });
  await find('106123456');
  await told({ title: 'Couldn’t bring your fields in', message: 'The RPA is closed tonight.' });
  host.fault = () => 'lost';
  await find('106123456');
  await told({ message: 'No signal. Try again when you have some.' });
});

test('parcels are ticked on the map and in the list; a save that fails keeps ticks and names', async () => {
  render(<FieldImport />);
  await find('106 123 456');
  await screen.findByText('31 of 33 ticked');
  const offers = map.sources.cands!.features as { properties: { key: string; on: number } }[];
  map.under = { 'cands-fill': [offers[0]] as never };
  await act(async () => map.press([0, 0]));
  await screen.findByText('30 of 33 ticked');
  const [first, second] = offers.map(({ properties }) => properties.key);
  await pick(`Parcel ${second}`);
  await pick(`Parcel ${first}`);
  await type(`Name (parcel ${first})`, 'Top Field');

  await write((db) => db.run('ALTER TABLE fields RENAME TO lost'));
  await press('Add 30 fields');
  await told({ title: "Didn't save" });
  expect(router.replace).not.toHaveBeenCalled();
  await write((db) => db.run('ALTER TABLE lost RENAME TO fields'));
  await press('Add 30 fields');
  await expect.poll(() => router.replace.mock.calls).toEqual([['/map']]);
  const fields = await listFields();
  expect(fields).toHaveLength(30);
  expect(fields.filter(({ parcelRef }) => parcelRef === first)).toMatchObject([{ name: 'Top Field', source: 'rpa' }]);
  expect(fields.some(({ parcelRef }) => parcelRef === second)).toBe(false);
});

test('a boundary file is read unless it is too big, and nothing is added without a tick', async () => {
  render(<FieldImport />);
  await press('Wales, Scotland, NI or a file');
  await press('Pick the file'); // and thinks better of it
  await pickFile('twoFields.zip', 3_000_001);
  await told({ title: 'That file is too big' });
  await pickFile('boundaryFile.ts');
  await told({ title: 'Couldn’t read that file', message: expect.stringMatching(/^That isn’t a map file/) });
  await pickFile('twoFields.zip', 3_000_000);
  await screen.findByText('2 of 2 ticked');
  for (const ref of ['SO3255 6090', 'SO3255 9080']) await pick(`Parcel ${ref}`);
  await press('Add 0 fields');
  await told({ title: 'Tick at least one field' });
  await pick('Parcel SO3255 6090');
  await press('Add 1 field');
  await expect.poll(() => router.replace.mock.calls).toHaveLength(1);
  expect(await listFields()).toMatchObject([
    { name: 'Field SO3255 6090', source: 'import', landUse: 'crop', sbi: null },
  ]);
});

test('a screen that was left says nothing of what its request came to', async () => {
  const held = holdAnswer(host, 'rpaParcels');
  const { unmount } = render(<FieldImport />);
  await find('006123456');
  await held.asked;
  await screen.findByRole('button', { name: 'Fetching your fields…' });
  unmount();
  held.answer();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(asked).toEqual([]);
});
