import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { getSecret, removeSecret, setSecret } from '@/lib/device/secrets';
import { call, deviceKey, farmCall, forgetDeviceKey, getFarmCode, phoneCall } from '@/lib/link/call';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { meta, setMeta } from '@/lib/store/meta';

freshFarm();
const host = freshHost();

const phones = () => host.db.prepare('SELECT id, region FROM phones ORDER BY id').all();

test('requests of a new phone share one registration; after one that failed the next registers', async () => {
  host.fault = (_, action) => (action === 'register' ? 'error' : undefined);
  await expect(phoneCall('setCountry', { region: 'GB-ENG' })).rejects.toThrow('Unknown phone');
  expect(phones()).toEqual([]);
  host.fault = () => undefined;
  await Promise.all([phoneCall('setCountry', { region: 'GB-WLS' }), phoneCall('testHerd')]);
  expect(phones()).toMatchObject([{ region: 'GB-WLS' }]);

  const key = await deviceKey();
  expect(await meta('deviceKey')).not.toContain(key);
  forgetDeviceKey();
  expect(await deviceKey()).toBe(key);
  await setMeta('deviceKey', ''); // a wiped phone
  forgetDeviceKey();
  expect(await deviceKey()).not.toBe(key);
});

test('a key found in the clear moves to the keychain', async () => {
  await setMeta('deviceKey', 'in the clear');
  expect(await deviceKey()).toBe('in the clear');
  expect([await getSecret('deviceKey'), await meta('deviceKey')]).toEqual(['in the clear', 'keychain']);
  expect(phones()).toEqual([]);
});

test("a keychain that can't be read is a failure and no reason to register", async () => {
  const key = await deviceKey();
  forgetDeviceKey();
  const file = join(process.env.TAVREL_HOME!, 'secrets', 'deviceKey');
  rmSync(file);
  mkdirSync(file);
  await expect(deviceKey()).rejects.toThrow();
  rmSync(file, { recursive: true });
  await setSecret('deviceKey', key);
  expect(await deviceKey()).toBe(key);
  expect(phones()).toHaveLength(1);
});

test("a phone that took another's place gets its own key and is back on the farm", async () => {
  const farm = await createFarmBackup('Hill Farm');
  await removeSecret('deviceKey');
  forgetDeviceKey();
  expect(await syncNow()).toMatchObject({ pulled: true });
  expect([await getFarmCode(), phones().length]).toEqual([farm, 2]);
});

test('a refusal brings the words of the service host, or else the bare status', async () => {
  await expect(farmCall('workerCode')).rejects.toThrow('Turn on cloud backup first (More → Your data)');
  await expect(call({ action: 'join', joinCode: 'NOFARM' })).rejects.toThrow(/^Unknown farm code$/);
  host.fault = () => 'lost';
  await expect(phoneCall('testHerd')).rejects.toThrow(/^Network request failed$/);
});
