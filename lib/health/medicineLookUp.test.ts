/*
 * Checks the words and figures that come back when a bottle is photographed or a medicine is
 * looked up by name, against a host whose faults and replies each test sets. A scan takes a photo
 * from `photos`, sends it, and turns a failure into advice for the farmer. The last two tests need
 * no host: they pass entries straight to the functions that choose a species' period and put it in
 * a line.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { photos, photosAsked } from '@/lib/device/photos.node';
import { Refused } from '@/lib/link/failures';
import type { WithdrawalEntry } from '@/lib/link/papers/readings';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import { askSheet } from './medicineInHand';
import { eachPeriod, scanBottle, withdrawalFor, withdrawalText } from './medicineLookUp';

freshFarm();
const host = freshHost();

// One test fakes the timers; left in place, they would stall whatever waits on a timeout in the
// tests after it.
afterEach(() => void vi.useRealTimers());

const PATH = '/api/receipt-scan';
const UNREAD = { error: "Couldn't read it just now. Try again, or type the name." };

test('a label that isn’t read says why, and what else there is to do', async () => {
  await deviceKey();
  const scan = async (fault?: Fault, length = 8) => {
    // Set anew for each scan, so a call without a fault also clears the one before.
    host.fault = () => fault;
    photos.push({ base64: 'A'.repeat(length), address: 'file:///photo.jpg' });
    return scanBottle('sheep', false);
  };
  // Base64 spends four characters on three bytes: 4,000,001 characters are about 3,000,001 bytes,
  // hence 3.0MB.
  expect(await scan(undefined, 4_000_001)).toEqual({
    error: "That photo's 3.0MB — too big to send. Stand back a little and take it again.",
  });
  expect(await scan('lost')).toEqual({
    error: 'No signal — type the name in and fill the withdrawal off the label.',
  });
  expect(await scan('page')).toEqual(UNREAD);
  host.answers[PATH] = new Refused(422, { error: 'That is a cat' });
  expect(await scan()).toEqual({ error: 'That is a cat' });
  // A refusal without words of its own falls back to the general text, as does the empty reply
  // below, which has neither a label, official data nor an error.
  host.answers[PATH] = new Refused(500);
  expect(await scan()).toEqual(UNREAD);
  host.answers[PATH] = {};
  expect(await scan()).toEqual(UNREAD);
  // The reply echoes the species out of the request, which shows that it was sent along with the
  // photo.
  host.answers[PATH] = (body) => ({ label: { product: (body as { species: string }).species } });
  expect(await scan()).toEqual({ label: { product: 'sheep' } });
  expect(photosAsked.at(-1)).toEqual({ from: 'library', quality: 0.5 });
  expect(await scanBottle('sheep')).toBeNull();
});

test('a label gets 90 seconds', async () => {
  await deviceKey();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The clock is moved only once the request has reached the host, when its time limit is already
  // running. The comma then yields 'never' as the fault, so the 90 seconds run out.
  host.fault = () => (void vi.advanceTimersByTimeAsync(90_000), 'never');
  photos.push({ base64: 'AAAA', address: 'file:///photo.jpg' });
  expect(await scanBottle('cattle')).toEqual({
    error: 'That took too long. Type the name and it still looks the withdrawal up.',
  });
});

test('a medicine is looked up by its name, and without signal isn’t said to be unknown', async () => {
  const ask = (product: string) => askSheet({ product, species: 'cattle' });
  expect(await ask(' nosuchmectin ')).toMatchObject({ info: { title: 'Nosuchmectin Pour-On' } });
  expect(await ask('Aspirin')).toEqual({
    error: `Couldn't find "Aspirin" in the VMD's list. Put the withdrawal in off the label.`,
  });
  // The same name now gets `again`, since a lost call says nothing about whether the product is on
  // the list.
  host.fault = () => 'lost';
  expect(await ask('Aspirin')).toEqual({ error: 'No signal — put the withdrawal in off the label.', again: true });
});

test('of several periods for a species the longest holds, for meat and for milk', () => {
  // Each figure is the longest on its own: meat 35 comes from the muscle entry and milk 120 from
  // the skin entry, a pair that neither has. The sheep entry, though longer for meat, is left out.
  const skin: WithdrawalEntry = { species: 'Cattle — under the skin', meatDays: 10, milkHours: 120 };
  const muscle: WithdrawalEntry = { species: 'Cattle — into the muscle', meatDays: 35, milkHours: 84 };
  const sheep: WithdrawalEntry = { species: 'Sheep', meatDays: 60, notForMilk: true };
  const say = (...entries: WithdrawalEntry[]) => withdrawalText(withdrawalFor(entries, 'cattle'), true);
  expect(say(skin, muscle, sheep)).toBe('Meat 35 days · milk 120 hours');
  expect(say(muscle, { species: 'Cattle', notForMilk: true })).toBe(
    'Meat 35 days · not for animals giving milk for people',
  );
  // A missing milk figure is skipped, not counted as zero, so the other entry's 84 hours hold.
  expect(say(muscle, { species: 'Cattle' })).toBe('Meat 35 days · milk 84 hours');
  expect(eachPeriod([skin, muscle, sheep], 'cattle', false)).toEqual([
    'Cattle — under the skin · Meat 10 days',
    'Cattle — into the muscle · Meat 35 days',
  ]);
  // The entries differ only in milk, which isn't printed here, so their lines are equal and there
  // is nothing to list.
  expect(eachPeriod([muscle, { ...muscle, milkHours: 0 }, sheep], 'cattle', false)).toEqual([]); // no milk is sold
});

test('the period of a species, in a line', () => {
  const cattle: WithdrawalEntry = { species: 'Cattle (meat)', meatDays: 1, milkHours: 84 };
  const goats: WithdrawalEntry = { species: 'Goats', notForMilk: true, milkHours: 12 };
  expect(withdrawalFor([goats, cattle], 'cattle')).toBe(cattle);
  expect([withdrawalFor([goats, cattle], 'sheep'), withdrawalFor([], 'sheep')]).toEqual([null, null]);
  // A lone entry serves any species, though the same goats entry gave sheep nothing when it stood
  // beside another.
  expect(withdrawalFor([goats], 'sheep')).toBe(goats);
  expect([withdrawalText(cattle, true), withdrawalText(cattle, false)]).toEqual([
    'Meat 1 day · milk 84 hours',
    'Meat 1 day',
  ]);
  expect([withdrawalText(goats, true), withdrawalText(goats, false), withdrawalText(null, true)]).toEqual([
    'not for animals giving milk for people',
    null,
    null,
  ]);
});
