import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { air } from '@/lib/device/ble.node';
import { build } from '@/lib/device/build';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { opened } from '@/lib/device/links.node';
import { write } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';
import Wand from '@/routes/devices';
import { press } from './setup';

freshFarm();
afterEach(() => {
  vi.useRealTimers();
  air.near = [];
  build.osFamily = 'Android';
});

const SOLD = 'UK341234100017';
const FOREIGN = '372000012345678';

/** The wand types into whatever has the focus. */
function read(text: string) {
  const box = document.activeElement!;
  fireEvent.change(box, { target: { value: text } });
  fireEvent.keyDown(box, { key: 'Enter' });
}

const readings = () => screen.queryAllByText(/on your farm$/).map((word) => word.parentElement!.textContent);

test('a read lands in the box by itself, and shows each tag and whether it is the farm’s, also of a sold animal', async () => {
  await keepAnimals({ tag: SOLD, status: 'moved_off' });
  render(<Wand />);
  await press('Connect');
  read(`826${SOLD.slice(2)} ${FOREIGN}`);
  await screen.findByText('✓ Wand connected');
  await expect.poll(readings).toEqual([`${FOREIGN}not on your farm`, expect.stringMatching(/0017✓ on your farm$/)]);
  for (let i = 1; i < 7; i++) read(`37200001234567${i}`);
  expect(readings()).toHaveLength(6);
  expect(readings()[0]).toContain('372000012345676');
  expect(Date.parse(await meta('wandOkAt'))).toBeGreaterThan(Date.now() - 60_000);
});

test('what is no tag shows as it came, and proves the wand all the same', async () => {
  await setMeta('wandOkAt', '2026-03-05T10:15:00.000Z');
  render(<Wand />);
  await screen.findByText(/^Last worked 5 Mar\./);
  await press('Connect');
  read('1234567890');
  await screen.findByText('1234567890');
  screen.getByText('✓ Wand connected');
  await expect.poll(() => meta('wandOkAt')).not.toMatch(/^2026-03/);
});

test('twenty seconds without a read say what to look at; a read that comes in time ends the wait', async () => {
  render(<Wand />);
  await screen.findByRole('button', { name: 'Connect' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const tap = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
  const pass = (seconds: number) => act(() => void vi.advanceTimersByTime(seconds * 1000));
  tap('Connect');
  pass(19);
  tap('Waiting…');
  pass(19);
  screen.getByText('Now read any tag…');
  pass(1);
  screen.getByText('Nothing came through');
  screen.getByText(/^2\. Settings → Bluetooth: does the wand say Connected\?/);
  expect(screen.queryByRole('textbox')).toBeNull();
  tap('Try again');
  read(FOREIGN);
  pass(30);
  screen.getByText('✓ Wand connected');
});

test('a farm whose animals can’t be read has no tag called a stranger', async () => {
  await write((db) => db.run('ALTER TABLE animals RENAME TO lost'));
  render(<Wand />);
  await press('Connect');
  read(FOREIGN);
  await screen.findByText(FOREIGN);
  await expect.poll(() => meta('wandOkAt')).toBeTruthy();
  expect(readings()).toEqual([]);
  await act(() => write((db) => db.run('ALTER TABLE lost RENAME TO animals')));
  await expect.poll(readings).toEqual([`${FOREIGN}not on your farm`]);
});

test('a reader that is heard and not paired is named, in the words of the phone at hand', async () => {
  const names = ['Reid’s phone', 'xrs2 4711', 'AWR300'];
  air.near = names.map((name, i) => ({ id: `${i}`, name, rssi: -50 }));
  const { unmount } = render(<Wand />);
  await screen.findByText('“xrs2 4711” is nearby but not paired yet — pair it in Settings → Bluetooth.');
  answers.push('Open Settings');
  await press('Bluetooth');
  await expect.poll(() => opened.pop()).toBe('bluetooth-settings:');
  unmount();
  expect(air.isScanning).toBe(false);

  build.osFamily = 'iOS';
  render(<Wand />);
  await screen.findByText('“xrs2 4711” is nearby but not paired yet — pair it in iPhone Settings → Bluetooth.');
  answers.push('Cancel');
  await press('Bluetooth');
  await expect.poll(() => asked.pop()?.message).toMatch(/^Settings opens on Tavrel\. Tap ‹ Settings at the top left/);
  await press('Setting up for the first time ›');
  screen.getByText(/Reid’s phone · xrs2 4711 · AWR300$/);
  screen.getByText(/^3\. On the iPhone: Settings → Bluetooth/);
  await press('Shearwell');
  screen.getByText("Shearwell stick readers can't connect to Tavrel yet");
  expect(opened).toEqual([]);
});
