import { expect, test } from 'vitest';
import { asked } from '@/lib/device/dialogBox.node';
import { disk } from '@/lib/device/files.node';
import { trySave } from './trySave';

test.each([
  [Infinity, 'Try again in a minute.'],
  [100_000, expect.stringContaining('Your phone is full')],
])('a save that failed with %d bytes free', async (free, message) => {
  disk.free = free;
  expect(await trySave(() => Promise.reject(new Error('disk I/O error')))).toBeNull();
  expect(asked.pop()).toMatchObject({ title: "Didn't save", message });
});
