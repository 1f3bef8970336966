/*
 * Checks which videos and voice notes are kept for the support team, under what file name, and
 * with which words the others are turned down. Small text files stand in for recordings, because
 * keeping one only copies it and looks at its size, name and reported length.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { inCache, inDocuments, listFolder, readText, writeText } from '@/lib/device/files';
import { keepVideo, keepVoice, mediumOf, SUPPORT_VIDEO_MAX_BYTES as MOST } from './media';

freshFarm();

/**
 * Reports 0 ms and 0 bytes, which pass the first checks, so a test overrides just the value it is
 * about.
 */
const picked = async (name = 'IMG_1.MOV') => {
  const address = inCache(name);
  await writeText(address, 'a film');
  return { address, name, ms: 0, bytes: 0 };
};

// Both limits are inclusive: 61,000 ms and exactly MOST bytes still pass. The missing file gets
// through those checks and fails at the copy.
test.each([
  [{ ms: 61_000, bytes: MOST }, null],
  [{ ms: 61_001 }, 'That video is too long'],
  [{ bytes: MOST + 1 }, 'That video is too big'],
  [{ address: 'file:///gone.mp4' }, "Couldn't add that video"],
])('a video of %o is taken, or it is said why not', async (more, title) => {
  const kept = keepVideo({ ...(await picked()), ...more });
  if (title) await expect(kept).rejects.toMatchObject({ words: [title, expect.any(String)] });
  else expect(await kept).toMatch(/\/support-\d+\.mov$/);
});

// The picker reports 0 bytes here, so the size only shows on the copy, which must then be deleted.
// The file 'other' must survive that. Any name not ending in .mov is kept as .mp4.
test('a video that turns out too big once it is copied leaves nothing behind', async () => {
  await writeText(inDocuments('other'), '');
  const big = await picked('big.webm');
  await writeText(big.address, 'x'.repeat(MOST + 1));
  await expect(keepVideo(big)).rejects.toMatchObject({ words: ['That video is too big', expect.any(String)] });
  expect(await listFolder(inDocuments())).toEqual(['other']);
  expect(await keepVideo(await picked('small.webm'))).toMatch(/\.mp4$/);
});

// The length in the name is rounded to whole seconds, halves upwards: 2500 ms gives 3.
test.each([
  [900, 1],
  [1400, 1],
  [2500, 3],
  [119_990, 120],
])('a voice note of %i ms is kept as one of %i s', async (ms, seconds) => {
  const { address } = await picked('recording.m4a');
  const kept = await keepVoice({ uri: address, ms });
  expect(kept).toMatch(new RegExp(`/support-voice-\\d+-${seconds}s\\.m4a$`));
  expect(await readText(kept)).toBe('a film');
});

// The length is checked before the file. A recording without an address is told in the same words
// as one that can't be copied.
test.each([
  ['file:///recording.m4a', 899, 'Too quick'],
  ['file:///gone.m4a', 900, "Couldn't keep that voice note"],
  [null, 900, "Couldn't keep that voice note"],
])('it is said why a voice note at %s of %i ms isn’t kept', (uri, ms, title) =>
  expect(keepVoice({ uri, ms })).rejects.toMatchObject({ words: [title, expect.any(String)] }),
);

// Voice and video are recognised by either address, so they need no fetched file. Only a picture
// does, and is 'coming' until it has an imageUri.
test.each([
  [{ imageUri: 'file:///support-voice-1-2s.m4a', imagePath: null }, 'voice'],
  [{ imageUri: null, imagePath: 'f/x.m4a' }, 'voice'],
  [{ imageUri: null, imagePath: 'f/x.MOV' }, 'video'],
  [{ imageUri: 'file:///a.jpg', imagePath: 'f/a.jpg' }, 'picture'],
  [{ imageUri: null, imagePath: 'f/a.jpg' }, 'coming'],
])('%o is shown as %s', (media, medium) => expect(mediumOf({ ...media, hasImage: 1 })).toBe(medium));
