import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { comeToFront } from '@/lib/device/appState.node';
import { revision, write } from './db';
import { follow } from './follow';
import { setMeta } from './meta';

freshFarm();
process.env.TZ = 'Europe/London';

const change = () => revision.set(revision.get() + 1);

let reads = 0;
let goesWell = true;
let takes = 0;
const read = async () => {
  reads++;
  if (takes) await new Promise((done) => setTimeout(done, takes));
  return goesWell;
};
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  [reads, goesWell, takes] = [0, true, 0];
  vi.useFakeTimers({ now: new Date('2027-06-30T20:00Z') });
});
afterEach(() => vi.useRealTimers());

test('it reads at the first look, at a change, and on coming back only if there was one', async () => {
  const look = follow(read);
  const leave = look();
  await pass(500);
  change();
  await pass(10);
  expect(reads).toBe(2);
  await pass(3 * 60_000);
  comeToFront();
  await pass(10);
  leave();
  look()();
  expect(reads).toBe(2);
  change();
  await pass(1000);
  expect(reads).toBe(2);
  look()();
  expect(reads).toBe(3);
});

test('another region’s rules are read by at once', async () => {
  const leave = follow(read)();
  await pass(500);
  setPack('GB-NIR');
  await pass(10);
  expect(reads).toBe(2);
  leave();
  setPack('GB-ENG');
});

test('a new day is read within a minute: the phone’s own, and in summer an hour later that of the records', async () => {
  const leave = follow(read)();
  await pass(3 * 3_600_000 - 1000);
  expect(reads).toBe(1);
  await pass(61_000);
  expect(reads).toBe(2);
  await pass(3_600_000);
  expect(reads).toBe(3);
  vi.setSystemTime('2027-07-02T06:00Z'); // asleep in the meantime
  comeToFront();
  await pass(10);
  expect(reads).toBe(4);
  leave();
});

test('what fails is tried again, and changes without end leave the records most of the time', async () => {
  goesWell = false;
  const leave = follow(read)();
  await pass(61_000);
  expect(reads).toBe(2);
  [reads, goesWell, takes] = [0, true, 300];
  const firstRecords = setInterval(change, 50);
  await pass(18_000);
  clearInterval(firstRecords);
  expect(reads).toBe(10);
  await pass(5000);
  expect(reads).toBe(11); // the last state is read too
  leave();
});

test('the count moves with what a transaction changed, not with what a sync run notes or what stays as it was', async () => {
  const before = revision.get();
  await setMeta('farmName', 'Hill');
  expect(revision.get()).toBe(before + 1);
  await setMeta('farmName', 'Hill');
  await setMeta('lastSync', 'now');
  await write((db) => db.run('DELETE FROM animals'));
  const half = write(async (db) => {
    await setMeta('farmName', 'Low', db);
    throw new Error('disk');
  });
  await half.catch(() => {});
  expect(revision.get()).toBe(before + 1);
});
