import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import * as face from '@/lib/device/notify.node';
import type { Ask } from '@/lib/link/actions';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { saveField } from '@/lib/store/land/fields';
import { metaTexts, setMeta, setMetaText } from '@/lib/store/meta';
import { addNote } from '@/lib/store/talk/notebook';
import { lastLookError, savedLook, todaysLook } from './look';

process.env.TZ = 'Europe/London';

freshFarm();
const host = freshHost();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-26T09:00:00Z') });
  face.waiting.length = 0;
  face.phone.allowed = true;
  return () => vi.useRealTimers();
});

const item = { title: 'Top the Leasow', why: 'Thistles.' };
const read = { ...item, fields: [] };
const madeAt = '2027-03-26T08:59:00.000Z';

/** A farm with a field, whose look the host has ready; gives the requests that it gets for one. */
async function farmWith(answer: object | undefined = { items: [item], madeAt }) {
  const asked: Ask<'farmLook'>[] = [];
  host.answers.farmLook = (body: Ask<'farmLook'>) => {
    asked.push(body);
    if (answer instanceof Refused) throw answer;
    return answer;
  };
  await createFarmBackup('Hill Farm');
  await saveField({ name: 'Leasow' });
  return asked;
}

test('a look is asked for with what the phone knows, and reused for a day', async () => {
  const asked = await farmWith();
  await keepAnimals({ groupName: 'Calf' });
  await setMeta('farmTypes', 'roots,alpacas');
  await addNote({ kind: 'goal', text: 'Less feed' });
  const look = { headline: '', items: [read], caveats: [], madeAt };
  expect(await todaysLook()).toEqual(look);
  expect(asked).toMatchObject([
    {
      land: { fields: [{ name: 'Leasow' }] },
      notebook: { goal: 'Less feed', notes: [] },
      herd: [{ group: 'Calf', kind: 'cattle', head: 1 }],
      farm: { types: ['Potatoes & roots', 'alpacas'] },
      force: false,
    },
  ]);
  vi.setSystemTime('2027-03-27T08:58Z');
  expect([await todaysLook(), asked.length]).toEqual([look, 1]);
  await todaysLook(true);
  expect([asked.length, asked[1]?.force]).toEqual([2, true]);
  vi.setSystemTime('2027-03-27T09:00Z');
  await todaysLook();
  expect(asked).toHaveLength(3);
});

test('the next morning the phone speaks of it, after the change to summer time too, where it may', async () => {
  await farmWith();
  vi.setSystemTime('2027-03-27T09:00Z');
  await todaysLook();
  await todaysLook(true);
  await expect.poll(() => face.waiting).toHaveLength(1);
  const [notice] = face.waiting;
  expect(notice).toMatchObject({ id: 'tovo-look', title: "Tovo's look at the farm", data: { screen: '/map' } });
  expect(notice?.at.toISOString()).toBe('2027-03-28T05:30:00.000Z');
  Object.assign(face.phone, { allowed: false, asked: 0 });
  face.waiting.length = 0;
  await todaysLook(true);
  expect([face.waiting, face.phone.asked]).toEqual([[], 0]);
});

const NOTHING = 'Tovo sent nothing back.';
test.each<[string, object, string]>([
  ['refuses', new Refused(503), 'HTTP 503'],
  ['refuses in its own words', new Refused(429, { error: 'Tovo is asleep' }), 'Tovo is asleep'],
  ['says what was wrong', { error: 'No map' }, 'No map'],
  ['lists nothing', { headline: 'Hello' }, NOTHING],
  ['sends a text in place of a list', { items: 'Top the Leasow' }, NOTHING],
  ['sends only what is no item', { items: [null, 'Top', { why: 'Thistles' }] }, NOTHING],
])('where the host %s, the last look stays', async (_, answer, why) => {
  await farmWith(answer);
  expect([await todaysLook(), lastLookError()]).toEqual([null, why]);
  const kept = { headline: 'Old', items: [read], caveats: [], madeAt: '2027-01-01T00:00:00.000Z' };
  await setMeta('tovo:look', kept);
  expect([await todaysLook(), lastLookError()]).toEqual([kept, why]);
  host.answers.farmLook = { items: [item] };
  expect((await todaysLook())?.madeAt).toBe('2027-03-26T09:00:00.000Z');
  expect(lastLookError()).toBeNull();
});

test('without a signal or a backup there is no look, and why is told', async () => {
  await saveField({ name: 'Leasow' });
  expect([await todaysLook(), lastLookError()]).toEqual([null, 'Turn on cloud backup first (More → Your data)']);
  await createFarmBackup('Hill Farm');
  host.fault = () => 'lost';
  expect([await todaysLook(), lastLookError()]).toEqual([null, 'No signal just now.']);
});

test('a farm with nothing on the map isn’t looked at', async () => {
  const asked = vi.fn();
  host.answers.farmLook = asked;
  await createFarmBackup('Hill Farm');
  expect(await todaysLook()).toBeNull();
  expect(asked).not.toHaveBeenCalled();
});

test('what isn’t an item is left out, as it comes and as it was kept', async () => {
  const action = { kind: 'move', field: 'Leasow', group: 7 };
  const items = [null, { ...item, fields: ['Leasow', null], action }, { ...item, action: { kind: 'sell' } }, {}];
  const good = [{ ...read, fields: ['Leasow'], action: { ...action, group: '', task: '' } }, read];
  await farmWith({ headline: 5, items, caveats: ['Wet', {}], madeAt: 'soon' });
  const look = { headline: '', items: good, caveats: ['Wet'], madeAt: '2027-03-26T09:00:00.000Z' };
  expect(await todaysLook()).toEqual(look);
  await setMeta('tovo:look', { ...look, items });
  expect(await savedLook()).toEqual(look);
  for (const text of ['{', '[]', '{"headline":"Old"}', '{"items":[],"madeAt":"soon"}']) {
    await setMetaText('tovo:look', text);
    expect(await savedLook(), text).toBeNull();
  }
});

test('a look at the farm that the phone has left meanwhile isn’t kept for the new one', async () => {
  await farmWith();
  const held = holdAnswer(host, 'farmLook');
  const looking = todaysLook();
  await held.asked;
  await setMetaText('farmCode', 'OTHER');
  held.answer();
  expect(await looking).toBeNull();
  expect([await metaTexts(['tovo:look']), face.waiting]).toEqual([{}, []]);
});

test('the local host plays a look at what the farm has', async () => {
  await createFarmBackup('Hill Farm');
  await saveField({ name: 'Leasow', landUse: 'grazing' });
  await saveField({ name: 'Far Bank', landUse: 'silage' });
  await saveField({ name: 'Shed', kind: 'building', buildingType: 'cattle_shed' });
  const titles = async () => (await todaysLook(true))!.items.map(({ title }) => title);
  expect(await titles()).toEqual(['Have Leasow topped', 'Look at Shed', expect.stringMatching(/^Walk /)]);
  await addNote({ kind: 'feedback', text: 'Didn’t want: Look at Shed' });
  expect(await titles()).not.toContain('Look at Shed');
});
