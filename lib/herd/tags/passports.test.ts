import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { writeCode } from '@/dev/writeCode';
import { answers } from '@/lib/device/dialogBox.node';
import type { NoPhoto } from '@/lib/device/photos';
import { photos, photosAsked } from '@/lib/device/photos.node';
import { ask } from '@/lib/link/ask';
import { Refused } from '@/lib/link/failures';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import { askPhotoSource, describeEarTags, scanEarTags } from './earTagPhotos';
import { describeScan, scanPassports } from './passports';

freshFarm();
const host = freshHost();
afterEach(() => void vi.useRealTimers());

const PATH = '/api/receipt-scan';
const photo = (length = 8) => ({ base64: 'A'.repeat(length), address: 'file:///photo.jpg' });
const cow = { tag: 'UK 349217 800001' };
const steer = { tag: 'uk349217800002' };

/** Photographs passports; `befalls` gives what happens to each try at having them read. */
async function scan(taken: ReturnType<typeof photo> | NoPhoto = photo(), befalls?: () => Fault | undefined) {
  await deviceKey();
  let tries = 0;
  host.fault = (path) => (path === PATH ? (tries++, befalls?.()) : undefined);
  photos.push(taken);
  const result = await scanPassports([cow, steer], new AbortController().signal);
  return { result, tries };
}
const errorOf = async (...given: Parameters<typeof scan>) => (await scan(...given)).result?.error;

test('passports are found among the animals on offer, each once, however their tags are spaced', async () => {
  const details = [{ tag: 'UK 111111 100001', breed: 'LIMX', sex: 'male', dob: '2026-02-03' }];
  host.answers[PATH] = {
    passports: {
      tags: ['UK349217800001', 'UK111111100001', 'UK349217 800002', 'uk349217800001', 'UK111111100001', 'UK5', ''],
      details,
      unreadable: [{}, {}],
    },
  };
  const { result } = await scan();
  expect(result).toEqual({
    matched: [cow, steer],
    notOnFarm: ['UK111111100001', 'UK5'],
    newDetails: [details[0], { tag: 'UK5' }],
    unreadable: [{}, {}],
  });
  expect(photosAsked.at(-1)).toEqual({ from: 'camera', quality: 0.4 });
  expect(describeScan(result!)).toBe(
    "Picked 2 animals. 2 tags are not on your farm yet: UK111111100001, UK5. 2 passports couldn't be read — add those by hand.",
  );
});

test('what came of a photo is told in whole sentences', () => {
  expect(describeScan({ matched: [], notOnFarm: ['UK5'], unreadable: [{}] })).toBe(
    "No passports matched anything on your farm. 1 tag is not on your farm yet: UK5. 1 passport couldn't be read — add those by hand.",
  );
  expect(describeScan({ matched: [cow], notOnFarm: [], unreadable: [] })).toBe('Picked 1 animal.');
});

test('a photo that can’t be sent isn’t, and the farmer hears why', async () => {
  expect(await scan('cancelled')).toEqual({ result: null, tries: 0 });
  expect(await errorOf('refused')).toBe("The camera is switched off for Tavrel. Turn it on in your phone's settings.");
  expect(await errorOf('failed')).toBe("Couldn't get that photo off the camera. Try once more.");
  const { result, tries } = await scan(photo(4_000_001));
  expect([result?.error, tries]).toEqual([
    "That photo's 3.0MB — too big to send. Stand back a bit and take it again.",
    0,
  ]);
  host.answers[PATH] = { passports: {} };
  expect(await scan(photo(4_000_000))).toMatchObject({ result: { matched: [], unreadable: [] }, tries: 1 });
});

test('a connection that drops gets one more try', async () => {
  host.answers[PATH] = { passports: { tags: [cow.tag] } };
  const faults: (Fault | undefined)[] = ['lost', undefined];
  expect(await scan(photo(), () => faults.shift())).toMatchObject({ result: { matched: [cow] }, tries: 2 });
  expect(await scan(photo(), () => 'lost')).toMatchObject({
    result: { error: 'No signal — reading passports needs a bar or two. Pick the animals by hand and it still saves.' },
    tries: 2,
  });
  vi.useFakeTimers({ toFake: ['Date'] });
  const slowly = () => {
    vi.setSystemTime(Date.now() + 20_000);
    return 'reply lost' as const;
  };
  expect(await errorOf(photo(2_000_000), slowly)).toBe(
    'The connection dropped twice, 40s in, sending a 1.5MB photo. Pick the animals by hand and it still saves.',
  );
});

test('a connection that stays silent has had its time after 100 seconds', async () => {
  await deviceKey();
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const { result, tries } = await scan(photo(), () => {
    void vi.advanceTimersByTimeAsync(100_000);
    return 'never';
  });
  expect([result?.error, tries]).toEqual([
    'That took too long — 100s and no answer. Try again nearer the house, or pick them by hand.',
    1,
  ]);
});

test('an answer without a reading is told by its own words, or by its status', async () => {
  for (const [answer, error] of [
    [new Refused(413, { error: 'Payload' }), "That photo's too big to send. Try again from a bit further back."],
    [new Refused(500), "The server couldn't read those (500). Pick the animals by hand."],
    [new Refused(503, { error: 'The reader is resting.' }), 'The reader is resting.'],
    [{ error: 'Too dark.' }, 'Too dark.'],
    [{}, "The server couldn't read those (200). Pick the animals by hand."],
  ] as const) {
    host.answers[PATH] = answer;
    expect(await errorOf()).toBe(error);
  }
  expect(await scan(photo(), () => 'page')).toMatchObject({
    result: { error: "The server couldn't read those (200). Pick the animals by hand." },
    tries: 1,
  });
});

test('the local service host reads a photo’s barcodes, and plays what is printed beside them', async () => {
  const code = await writeCode('UK111111100001', { scale: 3, addQuietZones: true });
  const base64 = Buffer.from(await code.image!.arrayBuffer()).toString('base64');
  const made = { breed: 'Made-up cross', sex: expect.stringMatching(/^(fe)?male$/) };
  expect((await scan({ ...photo(), base64 })).result).toMatchObject({
    notOnFarm: ['UK111111100001'],
    newDetails: [{ tag: 'UK111111100001', ...made }],
  });
  expect((await scan()).result).toMatchObject({ matched: [], notOnFarm: [], unreadable: [{}] });
  const asBill = () => ask('/api/receipt-scan', { imageBase64: base64, mediaType: 'image/jpeg', mode: 'bill' });
  expect(await asBill()).toMatchObject({ bill: { payee: expect.stringContaining('Made-up') } });
  expect(await asBill()).toEqual(await asBill());
});

test('a form that was left hears of no answer', async () => {
  host.answers[PATH] = { passports: { tags: [cow.tag] } };
  const left = new AbortController();
  const held = holdAnswer(host, '');
  photos.push(photo());
  const scanning = scanPassports([cow], left.signal);
  await held.asked;
  left.abort();
  expect(await scanning).toBeNull();
  held.answer();
});

test('ear tags are whole numbers of the region, each once', async () => {
  answers.push('Choose a photo');
  const camera = await askPhotoSource();
  const tags = ['UK349217800001', '826349217800001', 'UK 3492178', '372000000000001'];
  host.answers[PATH] = { eartags: { tags, unreadable: ['UK3492…'] } };
  photos.push(photo());
  const result = await scanEarTags(camera!);
  expect(photosAsked.at(-1)).toEqual({ from: 'library', quality: 0.4 });
  expect(result).toEqual({
    tags: ['UK349217800001'],
    unreadable: [
      'UK3492…',
      'read as UK 3492178 — not a whole UK eartag number',
      'read as 372000000000001 — not a whole UK eartag number',
    ],
  });
  expect(describeEarTags({ tags: [], unreadable: ['a'] }, 'Read.')).toBe(
    'No tag numbers could be read in that photo.\n\n1 tag not read in full (a) — type that one or get closer.',
  );
  expect(describeEarTags({ tags: ['UK1'], unreadable: ['a', 'b'] }, 'Read.')).toBe(
    'Read.\n\n2 tags not read in full (a; b) — type those or get closer.',
  );
  expect(describeEarTags({ tags: ['UK1'], unreadable: [] }, 'Read.')).toBe('Read.');

  host.fault = (path) => (path === PATH ? 'lost' : undefined);
  photos.push(photo());
  expect((await scanEarTags())?.error).toBe('No signal to read the photo. Type the tag, or read it with your wand.');
});
