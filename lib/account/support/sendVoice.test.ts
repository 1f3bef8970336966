/*
 * Makes the first attempt to store a voice note fail and follows both answers to the dialog.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { withFault } from '@/dev/wholeOrNot';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inCache, inDocuments, listFolder, writeText } from '@/lib/device/files';
import { listSupportMessages } from '@/lib/store/talk/support';
import { sendVoice } from './sendVoice';

freshFarm();

test.each([
  ['Try again', 1],
  ['Delete it', 0],
])('a voice note that couldn’t be stored is offered once more: %s', async (answer, notes) => {
  const uri = inCache('recording.m4a');
  await writeText(uri, 'a voice');
  await listSupportMessages();
  // Queued beforehand, since sendVoice asks in the middle of its own run.
  answers.push(answer);
  expect(await withFault(1, () => sendVoice({ uri, ms: 2000 }))).toMatchObject({ failed: true, outcome: {} });
  expect(asked.pop()?.title).toBe("Your voice note isn't sent");
  // One number serves messages and files alike: a retry sends the file already kept, without a
  // second copy, and deleting removes it.
  expect(await listSupportMessages()).toHaveLength(notes);
  expect(await listFolder(inDocuments())).toHaveLength(notes);
});
