import { expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { select } from '@/lib/store/db';
import { getAnimal } from '@/lib/store/herd/animals';
import { ctwsStatus, fillFromBcmsLive, forgetCtwsLogin, saveCtwsLogin } from './ctws';

freshFarm();
const host = freshHost();

const LOGIN = ['123-456-789', 'a secret', '12/345/6789'] as const;
const BARE = { tag: 'uk 341234 100017', breed: 'Highland' };

test('a login is kept by the service host alone, used, and forgotten', async () => {
  expect(await ctwsStatus()).toEqual({ error: "This phone isn't linked to a farm yet." });
  await createFarmBackup('Hill Farm');
  expect(await ctwsStatus()).toEqual({ saved: false });
  expect(await saveCtwsLogin('me', 'a secret', '12/345/6789')).toEqual({
    ok: false,
    message: "BCMS didn't accept that user ID and password.",
  });
  expect(await saveCtwsLogin(...LOGIN)).toEqual({
    ok: true,
    message: 'Saved, and BCMS accepted it — 0 cattle on the holding.',
  });
  expect(await ctwsStatus()).toMatchObject({ saved: true, user: LOGIN[0], cph: LOGIN[2], works: true });

  await keepAnimals(BARE);
  expect(await fillFromBcmsLive()).toBe(1);
  const cow = await getAnimal('0');
  expect([cow?.breed, cow?.sex, cow?.dob]).toEqual([
    'Highland',
    expect.stringMatching(/^(fe)?male$/),
    expect.stringMatching(/^\d{4}-/),
  ]);

  expect(await forgetCtwsLogin()).toBe(true);
  expect(await ctwsStatus()).toEqual({ saved: false });
  const kept = JSON.stringify(await select(undefined, 'SELECT * FROM meta'));
  expect(kept).toContain('ctwsLookedAt');
  expect(kept).not.toMatch(/a secret|123-456-789/);
});

test.each<[reply: object, words: string]>([
  [{ checked: true, count: 61 }, 'Saved, and BCMS accepted it — 61 cattle on the holding.'],
  [{ live: true }, "Saved, but BCMS didn't answer just now. It'll try again by itself."],
  [{ live: true, note: 'busy' }, "Saved, but BCMS didn't answer just now (busy). It'll try again by itself."],
  [{}, "Saved. It'll be used as soon as Tavrel's own BCMS link is switched on — nothing more for you to do."],
  [new Refused(500), "Couldn't save it (500)."],
  [new Refused(400, { error: 'Wrong password.' }), 'Wrong password.'],
])('a login answered with %j', async (reply, words) => {
  host.answers['/api/gov'] = reply;
  expect(await saveCtwsLogin(...LOGIN)).toEqual({ ok: !(reply instanceof Refused), message: words });
});

test.each<Fault>(['lost', 'page'])('a request that is %s fails without a word of a login', async (fault) => {
  host.fault = (path) => (path === '/api/gov' ? fault : undefined);
  expect(await ctwsStatus()).toBeNull();
  expect(await saveCtwsLogin(...LOGIN)).toEqual({ ok: false, message: 'No signal. Try again when you have bars.' });
  expect(await forgetCtwsLogin()).toBe(false);
});

test('BCMS is asked only about blanks, and again after half an hour or when told to', async () => {
  const asked: unknown[] = [];
  host.answers['/api/gov'] = ({ tags }: { tags?: string[] }) => {
    asked.push(tags);
    return { animals: [{ tag: 'UK341234100017', sex: 'cow', dob: '2024-02-30', breedCode: 'ZZ' }] };
  };
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-03-01T09:00Z') });
  try {
    expect([await fillFromBcmsLive(), asked]).toEqual([0, []]);
    await keepAnimals({ ...BARE, breed: null });
    expect([await fillFromBcmsLive(), asked]).toEqual([1, [['UK341234100017']]]);
    expect(await getAnimal('0')).toMatchObject({ breed: 'ZZ', sex: null, dob: null });
    const times = async (minutes: number, force?: boolean) => {
      vi.setSystemTime(Date.now() + minutes * 60_000);
      await fillFromBcmsLive(force);
      return asked.length;
    };
    expect([await times(29), await times(0, true), await times(29), await times(1)]).toEqual([1, 2, 2, 3]);
  } finally {
    vi.useRealTimers();
  }
});
