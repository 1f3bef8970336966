import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { changeMessage, GREETING, readChat, say } from './chat';

freshFarm();

test('the last forty messages are kept, each known from every other', async () => {
  expect(await readChat()).toEqual([GREETING]);
  await Promise.all(Array.from({ length: 40 }, (_, i) => say(`${i}`)));
  const chat = await readChat();
  expect(chat.map(({ text }) => text)).toEqual(Array.from({ length: 40 }, (_, i) => `${i}`));
  expect(new Set(chat.map(({ id }) => id)).size).toBe(40);
  await changeMessage(chat[7]!.id, (message) => ({ ...message, draftDone: true }));
  expect((await readChat()).filter(({ draftDone }) => draftDone)).toEqual([{ ...chat[7], draftDone: true }]);
});
