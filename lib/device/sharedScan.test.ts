import { afterEach, expect, test } from 'vitest';
import { advertise, air, breakScan, scanForDevices, type PlayedDevice } from './ble.node';

afterEach(() => void Object.assign(air, { bluetooth: 'on', near: [] }));

const scale: PlayedDevice = { id: 'a', name: 'Scale', rssi: -50 };
const reader: PlayedDevice = { id: 'b', name: 'Reader', rssi: -60 };

/** A screen that listens, with what it has heard. */
function screen() {
  const heard: (string | null)[] = [];
  const stop = scanForDevices(
    ({ name }) => heard.push(name),
    ({ message }) => heard.push(message),
  );
  return { heard, stop };
}

test('one scan serves all who listen, and ends with the last of them', async () => {
  air.near = [scale];
  const first = screen();
  await expect.poll(() => first.heard).toEqual(['Scale']);
  const second = screen();
  await expect.poll(() => second.heard).toEqual(['Scale']); // though an iPhone tells of it only once
  first.stop();
  first.stop();
  advertise(reader);
  expect([first.heard, second.heard, air.isScanning]).toEqual([['Scale'], ['Scale', 'Reader'], true]);
  second.stop();
  expect(air.isScanning).toBe(false);
});

test('after a failure all are told, and whoever listens next begins anew', async () => {
  const screens = [screen(), screen()];
  await expect.poll(() => air.isScanning).toBe(true);
  breakScan('Bluetooth went off');
  expect(screens.map(({ heard }) => heard)).toEqual([['Bluetooth went off'], ['Bluetooth went off']]);
  air.bluetooth = 'off';
  const third = screen();
  await expect.poll(() => third.heard).toEqual(['Bluetooth is off.']);
  air.bluetooth = 'on';
  air.near = [scale];
  const fourth = screen();
  await expect.poll(() => fourth.heard).toEqual(['Scale']);
  fourth.stop();
  expect([air.isScanning, third.heard.length]).toEqual([false, 1]);
});

test('a scan that is stopped before it began never begins', async () => {
  screen().stop();
  await new Promise(setImmediate);
  expect(air.isScanning).toBe(false);
});
