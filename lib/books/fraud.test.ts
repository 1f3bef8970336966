import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { build } from '@/lib/device/build.node';
import { own } from '@/lib/device/network.node';
import { fraudInfo, timezone } from './fraud';

freshFarm();
test('says what runs the app, as it is', async () => {
  const android = { ...build };
  Object.assign(build, {
    osFamily: 'iOS',
    osVersion: null,
    osLevel: '26.1',
    maker: 'Apple',
    modelId: null,
    version: null,
  });
  const info = await fraudInfo();
  Object.assign(build, android);
  expect(info).toMatchObject({
    screen: { width: 390, height: 844, scale: 3, colourDepth: 24 },
    window: { width: 390, height: 800 },
    userAgent: { osFamily: 'iOS', osVersion: '26.1', manufacturer: 'Apple', model: 'Test phone' },
    appVersion: 'unknown',
    localIps: ['192.168.1.23'],
  });
  expect(info.localIpsAt).toMatch(/^\d{4}-\d\d-\d\dT[\d:]+\.\d{3}Z$/);
});

test('a phone keeps its id, also when two requests need the first one at once', async () => {
  const ids = (await Promise.all([fraudInfo(), fraudInfo()])).map(({ deviceId }) => deviceId);
  expect(ids[0]).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect([ids[1], (await fraudInfo()).deviceId]).toEqual([ids[0], ids[0]]);
});

test('a phone without an address says nothing of one', async () => {
  own.ip = null;
  expect(Object.keys(await fraudInfo())).toEqual([
    'deviceId',
    'screen',
    'window',
    'timezone',
    'userAgent',
    'appVersion',
  ]);
});

test.each([
  [0, 'UTC+00:00'],
  [60, 'UTC+01:00'],
  [345, 'UTC+05:45'],
  [-210, 'UTC-03:30'],
])('%i minutes east is %s', (offset, text) => expect(timezone(offset)).toBe(text));
