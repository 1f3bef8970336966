import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { shown } from '@/lib/device/notify.node';
import { call } from '@/lib/link/call';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { pushSettings, syncSettings, type SettingsDelta } from './settingsSync';

freshFarm();
const host = freshHost();

test('changed settings go up, large ones by themselves; cleared ones go everywhere; strange ones are passed over', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const groups: string[][] = [];
  const listen = ((body: { action: string; settings?: SettingsDelta }) => {
    if (body.settings) groups.push(Object.keys(body.settings));
    return call(body as never);
  }) as typeof call;
  await setMeta('businessLogo', 'a picture');
  await setMeta('payday', 28);
  await setMeta('cph', '12/345/6789');
  expect(await syncSettings(farm, listen)).toBe(false);
  expect(await syncSettings(farm, listen)).toBe(false);
  expect(groups).toEqual([['cph', 'payday'], ['businessLogo']]);

  await onPhone('partner', async () => {
    await joinFarm(farm);
    expect(await meta('payday')).toBe(28);
    await removeMeta('payday');
    await syncSettings(farm, call);
  });
  host.db.prepare(`INSERT INTO settings VALUES (?, 'deviceKey', 'stolen', 99)`).run(farm);
  expect(await syncSettings(farm, call)).toBe(true);
  expect([await meta('payday'), await meta('deviceKey')]).toEqual([null, 'keychain']);
});

test('a setting changed while the exchange is out stays and goes up next; so does one changed back', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await setMeta('payday', 1);
  await syncSettings(farm, call);
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await setMeta('payday', 2);
    await syncSettings(farm, call);
  });
  let changing: Promise<unknown> | undefined;
  host.fault = (_, action) => void (action === 'settingsPull' && (changing ??= setMeta('payday', 3)));
  expect(await syncSettings(farm, call)).toBe(false);
  await changing;
  await syncSettings(farm, call);

  host.fault = (_, action) => (action === 'settingsPush' ? 'reply lost' : undefined);
  await setMeta('payday', 4);
  await expect(syncSettings(farm, call)).rejects.toThrow();
  await setMeta('payday', 3);
  host.fault = () => undefined;
  await syncSettings(farm, call);
  expect(await meta('payday')).toBe(3);
  expect(host.db.prepare(`SELECT value FROM settings WHERE key = 'payday'`).get()).toEqual({ value: '3' });
});

test('a picture that doesn’t get through keeps no other setting from coming, and goes up later', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const picture = 'data:image/jpeg;base64,'.padEnd(100_000, 'ABCD');
  const small = ((body: { settings?: SettingsDelta }) =>
    body.settings?.businessLogo ? Promise.reject(new Error('Too long')) : call(body as never)) as typeof call;
  await setMeta('businessLogo', picture);
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await setMeta('payday', 28);
    await syncSettings(farm, call);
  });
  expect([await syncSettings(farm, small), await meta('payday')]).toEqual([true, 28]);
  await expect(pushSettings(farm, small)).rejects.toThrow('Too long'); // as before the phone leaves the farm
  for (const logo of [picture, picture.replace(/.$/, ''), '']) {
    await setMeta('businessLogo', logo);
    await syncSettings(farm, call);
    expect(JSON.stringify(await meta('settingsSnap')).length).toBeLessThan(1000);
    await onPhone('partner', async () => {
      await syncSettings(farm, call);
      expect(await meta('businessLogo')).toBe(logo);
    });
  }
});

test('a picture that is too large is told of once and sent no more; behind a dead connection the other one waits', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const sent: string[] = [];
  const failing = (why: Error) =>
    ((body: { settings?: SettingsDelta }) => {
      const [key = ''] = Object.keys(body.settings ?? {});
      if (!key.startsWith('business')) return call(body as never);
      sent.push(key);
      return Promise.reject(why);
    }) as typeof call;
  await setMeta('businessLogo', 'a logo');
  await setMeta('businessBanner', 'a banner');
  await syncSettings(farm, failing(new NoAnswer({ isLate: true })));
  expect(sent.splice(0)).toEqual(['businessLogo']);
  for (let run = 0; run < 2; run++) await syncSettings(farm, failing(new Refused(413)));
  await pushSettings(farm, failing(new Refused(413))); // as before the phone leaves the farm
  expect(sent).toEqual(['businessLogo', 'businessBanner']);
  expect(shown).toHaveLength(2);
  expect(await meta('businessLogo')).toBe('a logo');
});
