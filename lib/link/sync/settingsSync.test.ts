import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { keepSetting } from '@/dev/host/actions/settings';
import { onPhone } from '@/dev/onPhone';
import { shown } from '@/lib/device/notify.node';
import { call, getFarmCode } from '@/lib/link/call';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { meta, metasOrNone, removeMeta, setMeta } from '@/lib/store/meta';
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

test('a service host that doesn’t know the VAT schemes from before has all else, and keeps no phone on its farm', async () => {
  const other = await onPhone('other', () => createFarmBackup('Vale Farm'));
  const farm = await createFarmBackup('Hill Farm');
  const held = () => host.db.prepare('SELECT key, value FROM settings WHERE farm = ?').all(farm);
  host.answers.settingsPush = ({ settings }, usual) => {
    if ('vatBefore' in settings) throw new Refused(400, { error: 'Unknown setting' });
    return usual();
  };
  await setMeta('vatBefore', 'none 2026-05-01');
  await setMeta('payday', 28);
  await setMeta('businessLogo', 'a logo');
  await syncSettings(farm, call);
  expect(held()).toEqual([
    { key: 'businessLogo', value: 'a logo' },
    { key: 'payday', value: '28' },
  ]);
  expect(await meta('vatBefore')).toBe('none 2026-05-01');
  await joinFarm(other);
  expect([await getFarmCode(), await meta('vatBefore')]).toEqual([other, '']);
});

test.each(['', 'registered 2026-09-01'])(
  'a phone that joins a farm brings no VAT schemes from before, and has the farm’s: "%s"',
  async (schemes) => {
    const farm = await onPhone('partner', async () => {
      await setMeta('vatBefore', schemes);
      return createFarmBackup('Hill Farm');
    });
    await setMeta('vatBefore', 'none 2024-04-01');
    await joinFarm(farm);
    await syncSettings(farm, call);
    await onPhone('partner', async () => {
      await syncSettings(farm, call);
      expect(await meta('vatBefore')).toBe(schemes);
    });
    expect(await meta('vatBefore')).toBe(schemes);
  },
);

test.each([
  ['archived one each', [], ['Ann'], ['Bob'], ['Ann', 'Bob']],
  ['archived the same, and one of them another', ['Ann'], ['Ann', 'Bob'], ['Ann', 'Bob', 'Cal'], ['Ann', 'Bob', 'Cal']],
  ['brought one back, and archived another', ['Ann', 'Bob'], ['Bob'], ['Bob', 'Ann', 'Cal'], ['Bob', 'Cal']],
  ['emptied the list, and archived another', ['Ann', 'Bob'], [], ['Ann', 'Bob', 'Cal'], ['Cal']],
  ['brought back one each', ['Ann', 'Bob'], ['Ann'], ['Bob'], []],
  ['did nothing, and emptied the list', ['Ann', 'Bob'], ['Ann', 'Bob'], [], []],
])('two phones that %s have the same list', async (_, before, here, there, after) => {
  const farm = await createFarmBackup('Hill Farm');
  const sync = () => syncSettings(farm, call);
  await setMeta('archivedWorkers', before);
  await sync();
  await onPhone('partner', async () => {
    await joinFarm(farm);
    expect(await meta('archivedWorkers')).toEqual(before);
    await setMeta('archivedWorkers', there);
  });
  await onPhone('off for a month', () => joinFarm(farm));
  await setMeta('archivedWorkers', here);
  host.fault = (_, action) => (action === 'settingsPush' ? 'reply lost' : undefined);
  await sync().catch(() => {});
  host.fault = () => undefined;
  await onPhone('partner', sync);
  await sync();
  for (const phone of ['partner', 'off for a month', '.'])
    expect([phone, (await onPhone(phone, async () => (await sync(), meta('archivedWorkers')))).sort()]).toEqual([
      phone,
      after,
    ]);
});

test('a list that a phone brings to its first farm joins the farm’s; none goes from one farm to another', async () => {
  const vale = await onPhone('vale', () => createFarmBackup('Vale Farm'));
  const hill = await onPhone('hill', async () => {
    await setMeta('archivedWorkers', ['Ann']);
    return createFarmBackup('Hill Farm');
  });
  await setMeta('archivedWorkers', ['Bob']);
  await joinFarm(hill);
  expect(await meta('archivedWorkers')).toEqual(['Ann', 'Bob']);
  await onPhone('hill', async () => {
    await setMeta('archivedWorkers', ['Ann', 'Cal']);
    await syncSettings(hill, call);
  });
  await setMeta('archivedWorkers', ['Bob']);
  await joinFarm(vale);
  expect(await meta('archivedWorkers')).toEqual([]);
  await onPhone('hill', async () => {
    await syncSettings(hill, call);
    expect(await meta('archivedWorkers')).toEqual(['Bob', 'Cal']);
  });
});

test('of two phones that send a list at one time, neither’s is lost', async () => {
  const farm = await createFarmBackup('Hill Farm');
  host.answers.settingsPush = (_, usual) => {
    const reply = usual();
    keepSetting(host, farm, 'archivedWorkers', '["Ann"]');
    return reply;
  };
  await setMeta('archivedWorkers', ['Bob']);
  await syncSettings(farm, call);
  delete host.answers.settingsPush;
  await syncSettings(farm, call);
  expect(host.db.prepare(`SELECT value FROM settings WHERE key = 'archivedWorkers'`).get()).toEqual({
    value: '["Ann","Bob"]',
  });
});

test('a value that isn’t of its setting’s kind changes nothing', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const settings = { payday: 28, archivedWorkers: ['Ann'], lastHerdCheck: '2027-01-01' } as const;
  for (const [key, value] of Object.entries(settings)) await setMeta(key as 'payday', value as number);
  await syncSettings(farm, call);
  keepSetting(host, farm, 'payday', 'soon');
  keepSetting(host, farm, 'archivedWorkers', 'Ann');
  keepSetting(host, farm, 'lastHerdCheck', '2026-13-45');
  expect(await syncSettings(farm, call)).toBe(false);
  expect(await metasOrNone(['payday', 'archivedWorkers', 'lastHerdCheck'])).toEqual(settings);
});
