import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { startWeighHead } from '@/dev/scale/weighHead';
import { air, drop, say, type PlayedDevice } from '@/lib/device/ble.node';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { own } from '@/lib/device/network.node';
import { shared } from '@/lib/device/share.node';
import { setMeta } from '@/lib/store/meta';
import { disconnect } from '@/lib/weighing/scales/scaleLink';
import Scales from '@/routes/scales';
import { press, type } from './setup';

freshFarm();
afterEach(async () => {
  vi.useRealTimers();
  await disconnect();
  Object.assign(air, { bluetooth: 'on', near: [] });
  own.ip = '192.168.1.23';
});

const device = (more: Partial<PlayedDevice> = {}) => ({ id: 's3', name: 'Tru-Test S3', rssi: -70, ...more });
const sends = (text: string) => act(async () => say('s3', '0000ffe0', '0000ffe1-0000', text));
async function openConnected() {
  air.near = [device()];
  await setMeta('scaleDevice', JSON.stringify({ id: 's3', name: 'Bars' }));
  render(<Scales />);
  await press('Connect to Bars');
  await screen.findByRole('heading', { name: 'Bars' });
}
const buttons = () => screen.getAllByRole('button').map((button) => button.textContent);

test.each([
  ['off', /^Bluetooth is off on this phone/],
  ['refused', /^Tavrel isn't allowed to use Bluetooth/],
] as const)('with Bluetooth %s the search says why it found nothing', async (bluetooth, why) => {
  air.bluetooth = bluetooth;
  render(<Scales />);
  await press('Find scales');
  await screen.findByText(why);
  expect(screen.queryByText('No scales found.')).toBeNull();
});

test('a search that finds nothing says so once it is over', async () => {
  render(<Scales />);
  await screen.findByRole('button', { name: 'Find scales' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  fireEvent.click(screen.getByRole('button', { name: 'Find scales' }));
  await act(() => vi.advanceTimersByTimeAsync(9999));
  expect(screen.getAllByRole('button', { name: 'Looking…' })[0]).toHaveProperty('disabled', true);
  expect(screen.queryByText('No scales found.')).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(1));
  screen.getByText('No scales found.');
});

test('a scale that was found shows its weight, drops, and is offered again by its name', async () => {
  air.near = [device({ name: null, id: 'AA:BB:12:34', rssi: -60 }), device()];
  render(<Scales />);
  await press('Find scales');
  await screen.findAllByText('Signal good'); // the one device's, or both's already
  await press(/^Tru-Test S3/);
  await screen.findByRole('heading', { name: 'Tru-Test S3' });
  screen.getByText(/^Connected\. Put some weight on the bars/);
  expect(buttons()).toEqual(['Disconnect', expect.stringMatching(/^What it's sending/)]);
  await sends('452.3 kg');
  screen.getByText('452.5 kg');
  screen.getByText('Settling…');

  await act(async () => drop('s3'));
  await screen.findByText(/^Turn the weigh bars on/);
  air.near = [device({ connect: () => Promise.reject(new Error('Operation was cancelled')) })];
  await press('Connect to Tru-Test S3');
  await screen.findByText(/^Tru-Test S3 didn't answer\./);
  expect(buttons().slice(0, 2)).toEqual(['Connect to Tru-Test S3', 'Find scales']);
});

test('a weight that nothing has followed for a while doesn’t look like what stands on the scales', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  await openConnected();
  await sends('826 341234100017,452.5kg');
  screen.getByText('✓ Steady');
  await act(() => vi.advanceTimersByTimeAsync(5000));
  screen.getByText('✓ Steady');
  await act(() => vi.advanceTimersByTimeAsync(1000));
  screen.getByText('452.5 kg');
  screen.getByText('The last weight sent. Nothing new since.');
  await sends('0 kg');
  screen.getByText('Settling…');
});

test('of what a scale sends the newest shows first, and stands still long enough to be read', async () => {
  await openConnected();
  await press(/^What it's sending/);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const lines = () => screen.queryAllByText(/^0000ffe1 .+"$/).map((line) => line.textContent!.split('"')[1]);
  for (let i = 1; i <= 50; i++) await sends(`${i} kg`);
  expect(lines()[0]).toBe('1 kg');
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(lines()).toEqual(Array.from({ length: 15 }, (_, i) => `${50 - i} kg`));
  expect(buttons()).toContain('Hide (40)');
  fireEvent.click(screen.getByRole('button', { name: 'Send this to Tavrel' }));
  expect(shared.pop()?.message).toMatch(/"1 kg"\n(.+\n){48}.+"50 kg"$/);
});

test('a weigh head that isn’t found on Wi-Fi is reached by its address', async () => {
  const head = await startWeighHead();
  own.ip = null;
  render(<Scales />);
  answers.push('Cancel', 'Find it');
  await press('Gallagher TW-3? Connect over WiFi');
  await expect.poll(() => asked.length).toBe(1);
  expect(screen.queryByLabelText('Or type its address')).toBeNull();
  await press('Gallagher TW-3? Connect over WiFi');
  await screen.findByText(/^This phone isn't on WiFi/);
  await type('Or type its address', '127.0.0.1');
  expect(screen.getByRole('button', { name: 'Connect' })).toHaveProperty('disabled', true);
  await type('Or type its address', ` 127.0.0.1:${head.port} `);
  head.putOn(310);
  await press('Connect');
  await screen.findByText('310 kg');
  await screen.findByText('✓ Steady');
  await head.stop();
  await screen.findByRole('button', { name: 'Connect to TW-3 (WiFi)' });
});
