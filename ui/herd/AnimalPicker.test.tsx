import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { animal } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { pick, press, router, type } from '@/dev/screens/setup';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { photos } from '@/lib/device/photos.node';
import { putScans } from '@/lib/herd/tags/scanned';
import { AnimalPicker } from './AnimalPicker';

freshFarm();
const host = freshHost();

const TAGS = ['UK349217100001', 'UK349217100002', 'UK349217200003'];
const herd = TAGS.map((tag, i) => animal({ id: `${i}`, tag, sex: 'male', maleType: i ? 'steer' : 'bull' }));
const [BULL, STEER, LAST] = TAGS as [string, string, string];
const NEW = 'UK999999100001';
const onNotOnFarm = vi.fn();

function Asked() {
  const [chosen, setChosen] = useState(new Set<string>());
  return (
    <>
      <AnimalPicker animals={herd} chosen={chosen} onChange={setChosen} onNotOnFarm={onNotOnFarm} />
      <output>{[...chosen].sort().join(' ')}</output>
    </>
  );
}

const picked = () => screen.getByRole('status').textContent;

test('reads that come faster than the wizard draws are all picked', async () => {
  const onChange = vi.fn();
  render(<AnimalPicker animals={herd} chosen={new Set()} onChange={onChange} />);
  await press('Use the EID wand');
  const box = await screen.findByLabelText('Read the tags with the wand');
  for (const tag of [BULL, NEW, LAST]) {
    fireEvent.change(box, { target: { value: tag } });
    fireEvent.keyDown(box, { key: 'Enter' });
  }
  expect(onChange).toHaveBeenLastCalledWith(new Set(['0', '2']));
  await screen.findByText(`✓ ${LAST} picked`);
});

test('“Select all” picks what shows and takes it out again, and leaves the others picked', async () => {
  render(<Asked />);
  await press('Type the number or scan the passport');
  await type('Type the tag number', '3492171');
  await pick(/100001/);
  await press('Filters');
  await press('Steer');
  await press('Select all 1 showing');
  expect(picked()).toBe('0 1');
  await type('Type the tag number', '');
  await press('Select all 2 showing');
  expect(picked()).toBe('0 1 2');
  await screen.findByText('3 picked · showing 2 of 3');
  await press('Clear these 2');
  expect(picked()).toBe('0');
});

test('one that a list took off is found by its tag, and never picked with others', async () => {
  herd.push(animal({ id: 'gone', tag: 'UK349217200004', sex: 'male', maleType: 'steer', status: 'moved_off' }));
  render(<Asked />);
  await press('Type the number or scan the passport');
  await press('Filters');
  await press('Steer');
  await type('Type the tag number', '3492172');
  await press('Select all 1 showing');
  expect(picked()).toBe('2');
  await pick(/200004 ?taken off by BCMS's list/);
  expect(picked()).toBe('2 gone');
  await press('Clear these 1');
  expect(picked()).toBe('gone');
  herd.pop();
});

test('what the barcode screen read is picked, and what isn’t here handed on', async () => {
  render(<Asked />);
  await press('Type the number or scan the passport');
  answers.push('Scan the barcode');
  await press('Scan or photograph the passport');
  await expect.poll(() => router.push.mock.calls).toHaveLength(1);
  const { pathname, params } = router.push.mock.calls[0]![0];
  expect(pathname).toBe('/scan-many');
  putScans(params.field, [STEER, NEW]);
  await type('Type the tag number', '1'); // the stand-in for coming back: the picker is drawn again
  await screen.findByText(`✓ ${STEER} picked · ${NEW} isn't on your farm — added as new`);
  expect(picked()).toBe('1');
  expect(onNotOnFarm.mock.calls).toEqual([[[NEW]]]);
});

const photograph = async () => {
  host.answers['/api/receipt-scan'] = { passports: { tags: [STEER, NEW], details: [{ tag: NEW, sex: 'male' }] } };
  photos.push({ base64: 'AAAA', address: '' });
  answers.push('Photograph it');
  const held = holdAnswer(host, '');
  await press('Type the number or scan the passport');
  await press('Scan or photograph the passport');
  await held.asked;
  return held;
};

test('picks made while a passport photo is read stay', async () => {
  render(<Asked />);
  const held = await photograph();
  expect(await screen.findByRole('button', { name: 'Reading…' })).toHaveProperty('disabled', true);
  await type('Type the tag number', '1');
  await pick(/100001/);
  held.answer();
  await expect.poll(picked).toBe('0 1');
  expect(onNotOnFarm.mock.calls).toEqual([[[NEW], [{ tag: NEW, sex: 'male' }]]]);
  await expect
    .poll(() => asked.at(-1))
    .toMatchObject({
      title: 'Read the passports',
      message: `Picked 1 animal. 1 tag is not on your farm yet: ${NEW}.`,
    });
  await screen.findByRole('button', { name: 'Scan or photograph the passport' });
});
