import { afterEach, beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { recordsOf } from '@/dev/host/play';
import { onPhone } from '@/dev/onPhone';
import { addDays, todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { correctBirth } from '@/lib/herd/breeding/wrongBirth';
import { sendForm } from '@/lib/herd/filing/agent';
import { newMovement, saveMovement } from '@/lib/herd/movement/movement';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { getAnimal, listAnimals, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { passportDeadlines } from '@/lib/store/herd/deadlines';
import { animalEvents } from '@/lib/store/herd/events';
import { addListed, markGone } from '@/lib/store/herd/herdImport';
import { fallenStock, markPassportReturned, markReported, reportsDue } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import { takeBackMistake } from './byMistake';

freshFarm();
const host = freshHost();
const today = todayIso();
const SIGNATURE = { strokes: [[{ x: 1, y: 1 }]], width: 300, height: 170 };
const COW = { id: 'cow', tag: 'UK341234100017' };

const cow = async () => (await getAnimal('cow'))!;
const dies = () => recordDeath({ animalId: 'cow', date: today });
const isAlive = async () => takeBackMistake(await cow());
const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);
const meet = async () => {
  await syncNow();
  await partner(syncNow);
};
/** After a pause, since the order in which moves of one day were written down counts. */
const moves = async (direction: 'on' | 'off', date = today) => {
  await recordMovement({ animalId: 'cow', direction, place: 'Hexham', date });
  await new Promise((later) => setTimeout(later, 2));
};

/** What a phone says of her: where she is, how often she died, and what is owed for it. */
const said = async () => {
  const died = (await animalEvents('cow')).filter(({ type }) => type === 'death');
  return { status: (await cow()).status, died: died.length, owed: (await reportsDue()).map(({ id }) => id).sort() };
};
const first = 'cow-death';
const ALIVE = { status: 'on_farm', died: 0, owed: [] };
const DEAD_AFTER_ALL = { status: 'dead', died: 1, owed: [`${first}-2`] };

afterEach(() => setPack('GB-ENG'));
let farm = '';
beforeEach(async () => {
  await keepAnimals(COW);
  farm = await createFarmBackup('Hill Farm');
  await partner(() => joinFarm(farm));
});

/** Both phones' next runs, until neither has anything more to tell. */
async function settled(expected: object) {
  for (let run = 0; run < 3; run++) {
    await meet();
  }
  expect(await syncNow()).toEqual({ pushed: 0, pulled: true });
  expect([await said(), await partner(said)]).toEqual([expected, expected]);
  const owed = recordsOf(host, farm, 'reports').flatMap(({ id, reportedAt }) => (reportedAt ? [] : id));
  expect(owed.sort()).toEqual((expected as typeof ALIVE).owed);
}

test('a cow called dead by mistake, and dead after all that day, owes a new report on all phones', async () => {
  await dies();
  await meet();
  await isAlive();
  await settled(ALIVE);
  await dies();
  await settled(DEAD_AFTER_ALL);
  expect(await fallenStock()).toHaveLength(1);
});

test('a phone that never knew of the mistake keeps the true death that it records', async () => {
  await dies();
  await syncNow();
  await isAlive();
  await syncNow();
  await partner(dies); // under the id that the service host takes no more
  await settled(DEAD_AFTER_ALL);
});

test('a death that both recorded stands where the other phone’s was taken back unseen', async () => {
  await dies();
  await syncNow();
  await partner(async () => {
    await dies();
    await syncNow();
  });
  await isAlive();
  await settled(DEAD_AFTER_ALL);
});

test('a mistake that two phones take back is taken back once', async () => {
  await dies();
  await meet();
  await isAlive();
  await partner(isAlive);
  await settled(ALIVE);
});

test.each([
  ['doesn’t bring her back to life', async () => {}, []],
  ['and sells her has sold a dead cow', () => moves('off'), [`cow-movement_off-${today}`]],
])('a phone that takes back a mistake late %s', async (_, then, owed) => {
  await dies();
  await meet();
  await isAlive();
  await dies();
  await syncNow();
  await partner(async () => {
    await isAlive();
    await then();
  });
  await settled({ ...DEAD_AFTER_ALL, owed: [...DEAD_AFTER_ALL.owed, ...owed] });
});

test('what is taken back while a run is under way stays so on the other phone, which has half of it at first', async () => {
  await keepAnimals({ id: 'calf' });
  const calfDies = () => recordDeath({ animalId: 'calf', date: today });
  await dies();
  await calfDies();
  await meet();
  await takeBackMistake((await getAnimal('calf'))!); // so that the run begins with deletes
  let goOn = () => {};
  const until = new Promise<void>((go) => (goOn = go));
  let asked = false;
  host.fault = (_, action) => (action === 'forget' && !asked ? ((asked = true), { until }) : undefined);
  const run = syncNow();
  await expect.poll(() => asked).toBe(true);
  await isAlive();
  goOn();
  await run;
  await partner(syncNow);
  await settled(ALIVE);
});

test('a true death is owed though another phone called her dead by mistake, and took that back, before it heard', async () => {
  await partner(async () => {
    await dies();
    await isAlive();
  });
  await dies();
  await syncNow();
  await settled(DEAD_AFTER_ALL);
});

test('a death that both recorded and took back, neither hearing of the other’s in time, is owed by nobody', async () => {
  await partner(async () => {
    await dies();
    await isAlive();
  });
  await dies();
  await syncNow();
  await partner(syncNow); // there the other's death stands, and is owed anew
  await isAlive();
  await settled(ALIVE);
});

test('a cow that a list had taken off and has again is here, though both took back her death meanwhile', async () => {
  await markGone([await cow()], 'moved_off', today);
  await dies();
  await meet();
  await isAlive();
  await partner(isAlive);
  await addListed([COW]);
  await settled(ALIVE);
});

test('a sale taken back leaves the trip to market before it as it was reported', async () => {
  await moves('off');
  await moves('on');
  const owed = (await said()).owed;
  await moves('off');
  await meet();
  await isAlive();
  await settled({ ...ALIVE, owed });
});

test('one that both had home from market, and one has sold since, is sold', async () => {
  await moves('off', '2026-10-01');
  await meet();
  await moves('on', '2026-10-01');
  await partner(async () => {
    await moves('on', '2026-10-01');
    await moves('off', '2026-10-03');
  });
  const owed = ['cow-movement_off-2026-10-01', 'cow-movement_off-2026-10-03', 'cow-movement_on-2026-10-01'];
  await settled({ status: 'moved_off', died: 0, owed });
});

test('a return from a market at which she never was leaves nothing behind once that is taken back, too', async () => {
  await moves('off');
  await meet();
  await takeBackMistake(await cow());
  await partner(() => moves('on'));
  for (const phone of [syncNow, () => partner(syncNow), syncNow, syncNow]) await phone();
  await partner(async () => takeBackMistake(await cow()));
  await settled(ALIVE);
  expect((await cow()).arrivedOn).toBeNull();
});

test('an arrival under a wrong tag is put right, or taken back on all phones; the animal may come after all', async () => {
  const arrive = (tag: string) =>
    saveMovement({ ...newMovement(today), direction: 'on', place: 'Hexham', coming: [{ tag, kind: 'cow' }] });
  const bought = async () => (await listAnimals()).find(({ id }) => id !== 'cow')!;
  const heard = async () => {
    await meet();
    const { tag, status, arrivedOn } = await partner(bought);
    const owed = (await partner(reportsDue)).map(({ animalTag }) => animalTag);
    return [tag, status, arrivedOn, owed];
  };
  const [WRONG, RIGHT] = ['UK341234300114', 'UK341234300121'];
  await arrive(WRONG);
  await correctBirth(await bought(), { tag: RIGHT, sex: 'female', dob: '2023-03-01' });
  expect(await passportDeadlines()).toEqual([]);
  expect(await heard()).toEqual([RIGHT, 'on_farm', today, [RIGHT]]);
  expect(await takeBackMistake(await bought())).toBeNull();
  expect(await heard()).toEqual([RIGHT, 'moved_off', null, []]);
  await arrive(RIGHT);
  expect(await heard()).toEqual([RIGHT, 'on_farm', today, [RIGHT]]);
});

test('where we file for her farm nothing is taken back without signal, and BCMS is to be told what it was told', async () => {
  await sendForm(farm, { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' }, SIGNATURE);
  await syncNow();
  host.clock.daysAhead++;
  await syncNow();
  await dies();
  await syncNow();
  host.clock.daysAhead++;
  host.fault = () => 'lost';
  await expect(isAlive()).rejects.toMatchObject({
    words: ['Needs signal', expect.stringContaining('Nothing was changed')],
  });
  expect(await said()).toEqual({ status: 'dead', died: 1, owed: [first] }); // it was filed this morning
  host.fault = () => undefined;
  expect(await isAlive()).toMatchObject({ register: 'BCMS', words: ['Tell BCMS that it’s here', expect.anything()] });
  await settled(ALIVE);

  await dies();
  await syncNow();
  const forgets = (_: string, action?: string) => (action === 'forget' ? 'lost' : undefined);
  host.fault = forgets;
  expect(await isAlive()).toEqual({ words: ['Taken back on this phone', expect.stringContaining('tomorrow')] });
  host.fault = () => undefined;
  await settled(ALIVE);
});

test.each([
  ['GB-ENG', 'nothing yet', async () => {}, null],
  [
    'GB-ENG',
    'her death',
    markReported,
    'BCMS was told that UK 341234 100017 died. Ring them on 0345 050 1234, or put it right on CTS Online.',
  ],
  [
    'GB-ENG',
    'perhaps by a file',
    (id: string) => setMeta('uploadFile', [id]),
    'Your last upload file says that UK 341234 100017 died: if you sent it, BCMS has that. Ring them on 0345 050 1234, or put it right on CTS Online.',
  ],
  [
    'GB-ENG',
    'by her passport',
    markPassportReturned,
    'Its passport was posted back: ask for it. Ring them on 0345 050 1234, or put it right on CTS Online.',
  ],
  ['GB-SCT', 'her death', markReported, 'ScotEID was told that UK 341234 100017 died. Put it right there.'],
])('in %s, where the register was told %s, the farmer hears what to put right', async (region, _, done, words) => {
  setPack(region);
  await dies();
  await done(first);
  expect((await isAlive())?.words[1] ?? null).toBe(words);
});

test('an arrival that both phones take back goes once, and the one before it stays', async () => {
  await sendForm(farm, { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' }, SIGNATURE);
  await moves('on', addDays(today, -20));
  await moves('on', today);
  host.clock.daysAhead++;
  await meet();
  await takeBackMistake(await cow());
  await partner(async () => takeBackMistake(await cow()));
  await syncNow();
  expect([await cow(), await partner(cow)]).toMatchObject(Array(2).fill({ arrivedOn: addDays(today, -20) }));
});

test('a sheep is nothing to BCMS: it is taken back also without signal, and its own register put right', async () => {
  await sendForm(farm, { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' }, SIGNATURE);
  await keepAnimals({ id: 'ewe', species: 'sheep', tag: 'UK0111111 00001' });
  await recordMovement({ animalId: 'ewe', direction: 'off', place: 'Hexham', date: today });
  host.fault = () => 'lost';
  const todo = await takeBackMistake((await getAnimal('ewe'))!);
  expect(todo?.words[1]).toBe('If LIS was told that UK0 111111 00001 moved off, put it right there.');
  expect((await getAnimal('ewe'))?.status).toBe('on_farm');
});
