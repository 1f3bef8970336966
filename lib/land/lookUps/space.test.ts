import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { deleteFile, inDocuments, listFolder, readBytes } from '@/lib/device/files';
import { setMeta } from '@/lib/store/meta';
import type { Box } from './fieldRings';
import { latestFromSpace } from './space';

freshFarm();
const host = freshHost();

const NOW = Date.parse('2026-07-09T12:00Z');
const HOUR = 3_600_000;
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: NOW }));
afterEach(() => void vi.useRealTimers());

const BOX: Box = [-2, 52, -1.98, 52.01];
const shifted = (degrees: number): Box => [BOX[0], BOX[1], BOX[2] + degrees, BOX[3]];

/** Counts what the satellite is asked for. */
function requests() {
  const asked = { count: 0 };
  host.answers.satLatest = (_, usual) => (asked.count++, usual());
  return asked;
}

test.each([
  ['not for 12 hours', 12 * HOUR - 1, BOX, 1],
  ['after 12 hours', 12 * HOUR, BOX, 2],
  ['not for almost the same box', 0, shifted(0.0019), 1],
  ['for another box', 0, shifted(0.002), 2],
])('a picture is fetched anew %s', async (_, age, box, count) => {
  const asked = requests();
  const first = await latestFromSpace(BOX, 'true');
  vi.setSystemTime(NOW + age);
  const second = await latestFromSpace(box, 'true');
  expect(asked.count).toBe(count);
  expect(second?.bbox).toEqual(count === 1 ? first?.bbox : box);
  await vi.waitFor(async () => expect(await listFolder(inDocuments())).toHaveLength(1));
  expect((await readBytes(second!.uri)).length).toBeGreaterThan(100);
});

test('without a new picture the one that was kept is shown: of its own box, or of any when nothing answers', async () => {
  const kept = await latestFromSpace(BOX, 'green');
  expect(kept?.uri).toMatch(/\/space-green-2026-0[67]-\d\d\.png$/);
  expect(await latestFromSpace(BOX, 'true')).not.toEqual(kept);
  host.answers.satLatest = { none: true };
  expect([await latestFromSpace(BOX, 'green', true), await latestFromSpace(shifted(1), 'green')]).toEqual([kept, null]);
  host.fault = () => 'lost';
  expect(await latestFromSpace(shifted(1), 'green')).toEqual(kept);
  await deleteFile(kept!.uri);
  expect(await latestFromSpace(BOX, 'green')).toBeNull();
  host.fault = () => undefined;
  delete host.answers.satLatest;
  expect(await latestFromSpace(BOX, 'green')).toEqual(kept);
});

test('a picture that cannot be placed, or named after its day, is not kept', async () => {
  const corners = [
    [-2, 52.01],
    [-1.98, 52.01],
    [-1.98, 52],
    [-2, 52],
  ];
  const good = { png: 'AAAA', type: 'jpg', corners, taken: '2026-07-08T11:06:21Z' };
  const wrong = [{ taken: '../../x' }, { taken: 'July 8, 2026' }, { taken: undefined }, { corners: corners.slice(1) }];
  for (const fault of [...wrong, { corners: [...corners.slice(1), [-2, 520]] }, { png: 5 }]) {
    host.answers.satLatest = { ...good, ...fault } as never;
    expect(await latestFromSpace(BOX, 'true')).toBeNull();
  }
  expect(await listFolder(inDocuments()).catch(() => [])).toEqual([]);
  host.answers.satLatest = good as never;
  expect(await latestFromSpace(BOX, 'true')).toMatchObject({ uri: inDocuments('space-true-2026-07-08.jpg'), corners });
  await setMeta('space:true', { uri: 5 });
  expect(await latestFromSpace(BOX, 'true')).toMatchObject({ corners });
});
