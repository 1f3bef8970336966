import { beforeEach, expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { recordsOf } from '@/dev/host/play';
import { onPhone } from '@/dev/onPhone';
import { todayIso } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { getAnimal, recordDeath, type AnimalRecord } from '@/lib/store/herd/animals';
import { animalEvents } from '@/lib/store/herd/events';
import {
  fallenStock,
  markPassportReturned,
  markReported,
  reportsDue,
  setFilingManagedByUs,
} from '@/lib/store/herd/reports';
import { takeBackMistake } from './byMistake';

freshFarm();
const host = freshHost();
const today = todayIso();
const COW = { id: 'cow', tag: 'UK341234100017' };

const cow = async () => (await getAnimal('cow'))!;
const dies = () => recordDeath({ animalId: 'cow', date: today });
const isAlive = async () => takeBackMistake(await cow());
const partner = <T>(work: () => Promise<T>) => onPhone('partner', work);

/** What a phone says of her: where she is, how often she died, and what is owed for it. */
const said = async () => {
  const died = (await animalEvents('cow')).filter(({ type }) => type === 'death');
  return { status: (await cow()).status, died: died.length, owed: (await reportsDue()).map(({ id }) => id) };
};
const first = `cow-death-${today}`;
const ALIVE = { status: 'on_farm', died: 0, owed: [] };
const DEAD_AFTER_ALL = { status: 'dead', died: 1, owed: [`${first}-2`] };

let farm = '';
beforeEach(async () => {
  await keepAnimals(COW);
  farm = await createFarmBackup('Hill Farm');
  await partner(() => joinFarm(farm));
});

/** Both phones' next runs, until neither has anything more to tell. */
async function settled(expected: object) {
  for (let run = 0; run < 3; run++) {
    await syncNow();
    await partner(syncNow);
  }
  expect(await syncNow()).toEqual({ pushed: 0, pulled: true });
  expect([await said(), await partner(said)]).toEqual([expected, expected]);
  expect(recordsOf(host, farm, 'reports').map(({ id }) => id)).toEqual((expected as typeof ALIVE).owed);
}

test('a cow called dead by mistake, and dead after all that day, owes a new report on all phones', async () => {
  await dies();
  await syncNow();
  await partner(syncNow);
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
  await syncNow();
  await partner(syncNow);
  await isAlive();
  await partner(isAlive);
  await settled(ALIVE);
});

test('a phone that takes back a mistake late doesn’t bring her back to life', async () => {
  await dies();
  await syncNow();
  await partner(syncNow);
  await isAlive();
  await dies();
  await syncNow();
  await partner(isAlive);
  await settled(DEAD_AFTER_ALL);
});
