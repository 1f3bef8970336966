import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { addMessage } from '@/dev/host/actions/support';
import { keepFile } from '@/dev/host/files';
import { inDocuments, readText, writeText } from '@/lib/device/files';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { setMeta } from '@/lib/store/meta';
import { listSupportMessages } from '@/lib/store/talk/support';
import { markSupportSeen, pullSupport, unreadSupportCount } from './support';
import { flushSupport, resendSupport, sendSupport } from './supportQueue';
import { unreadReplies } from './unread';

freshFarm();
const host = freshHost();

/** A farm whose first run has asked for replies too, and so takes none in behind the test's back. */
async function newFarm() {
  const reply = holdAnswer(host, 'supportPull');
  const farm = await createFarmBackup('Hill Farm');
  await reply.asked;
  reply.answer();
  return farm;
}

const held = () =>
  host.db.prepare('SELECT body, mediaPath FROM messages ORDER BY createdAt').all() as {
    body: string;
    mediaPath: string | null;
  }[];

const fileOf = (path: string | null) =>
  Buffer.from(
    (host.db.prepare('SELECT content FROM files WHERE path = ?').get(path) as { content: Uint8Array }).content,
  );

/** Sends, and waits until that went well or not. */
const send = async (...message: Parameters<typeof sendSupport>) => {
  await sendSupport(...message);
  await flushSupport();
};
const talk = async () => (await listSupportMessages()).map(({ body, sent }) => [body, sent]);

test('messages wait without a farm code and go in their order, each once, though replies get lost', async () => {
  await send('  one ');
  await send('   ');
  expect(await pullSupport()).toBe(0);
  await newFarm();
  await expect.poll(held).toMatchObject([{ body: 'one' }]);

  let lost = 0;
  host.fault = (_, action) => (action === 'supportSend' && lost++ === 1 ? 'reply lost' : undefined);
  await send('two');
  await send('three'); // the host has it, but the phone doesn't know
  await send('four');
  await Promise.all([pullSupport(), pullSupport()]);
  expect(held().map(({ body }) => body)).toEqual(['one', 'two', 'three', 'four']);
  expect(await talk()).toEqual(['one', 'two', 'three', 'four'].map((body) => [body, 1]));
});

test('a refused message stays in the talk, holds up nobody, and goes only when it is sent again', async () => {
  await newFarm();
  let asked = 0;
  host.answers.supportSend = ({ body }, usual) => {
    if (body !== 'too long') return usual();
    asked++;
    throw new Refused(413);
  };
  await sendSupport('too long');
  await send('next');
  await flushSupport();
  expect([await talk(), asked]).toEqual([
    [
      ['too long', -1],
      ['next', 1],
    ],
    1,
  ]);
  delete host.answers.supportSend;
  await resendSupport((await listSupportMessages())[0]!.id);
  await expect.poll(held).toHaveLength(2);
});

test('a message that the service host fails on holds up nobody, and goes once that is over', async () => {
  await newFarm();
  host.answers.supportSend = ({ body }, usual) => {
    if (body === 'two') return {}; // without an id
    if (body === 'one') throw new Refused(500);
    return usual();
  };
  for (const body of ['one', 'two', 'three']) await send(body);
  expect(held()).toMatchObject([{ body: 'three' }]);
  expect((await talk()).map(([body, sent]) => `${body} ${sent}`).sort()).toEqual(['one 0', 'three 1', 'two 0']);
  delete host.answers.supportSend;
  expect(await flushSupport()).toBe(2);
});

test('a message whose answer was lost stands once in the talk, with its picture, when a pull brings it back', async () => {
  await newFarm();
  const photo = inDocuments('support-1.jpg');
  await writeText(photo, 'a tag');
  host.fault = (_, action) => (action === 'supportSend' ? 'reply lost' : undefined);
  await send('Which one?', photo);
  await pullSupport();
  expect(await listSupportMessages()).toMatchObject([{ body: 'Which one?', sent: 1, imageUri: photo }]);
});

test('pictures that are gone from the service host keep no older one from coming', async () => {
  const farm = await newFarm();
  addMessage(host, farm, 'team', 'here', keepFile(host, farm, 'tag.jpg', Buffer.from('a picture')));
  for (let i = 0; i < 20; i++) addMessage(host, farm, 'team', 'gone', `gone${i}.jpg`);
  await pullSupport();
  expect((await listSupportMessages()).filter(({ imageUri }) => imageUri)).toMatchObject([{ body: 'here' }]);
});

test('a video that lost its signal goes on from the part that was lost, while replies come in', async () => {
  const farm = await newFarm();
  const video = inDocuments('support-1.mp4');
  await writeText(video, 'x'.repeat(6_000_000));
  const parts: number[] = [];
  host.answers.supportVideoPart = ({ index }, usual) => {
    parts.push(index);
    return usual();
  };
  host.fault = (_, action) => (action === 'supportVideoPart' && parts.length === 1 ? 'lost' : undefined);
  await send('Look', video);
  addMessage(host, farm, 'team', 'Hello');
  expect(await pullSupport()).toBe(1);
  expect([parts, held().length]).toEqual([[0], 1]);
  host.fault = () => undefined;
  await flushSupport();
  expect([parts, fileOf(held()[1]!.mediaPath).length]).toEqual([[0, 1, 2], 6_000_000]);
});

test('a video goes in parts that join to the same bytes; a message whose file is gone holds nobody up', async () => {
  await newFarm();
  const video = inDocuments('support-1.MOV');
  await writeText(video, 'x'.repeat(4_999_999) + 'yz'); // one byte more than two parts
  await send('', inDocuments('support-voice-1-12s.m4a')); // gone
  await send('Look at her', inDocuments('support-2.jpg')); // gone too, but there are words
  await send('', video);
  const [words, film] = held();
  expect([words, held().length]).toEqual([{ body: 'Look at her', mediaPath: null }, 2]);
  expect(film?.mediaPath).toMatch(/\.mov$/);
  expect(fileOf(film!.mediaPath).equals(Buffer.from(await readText(video)))).toBe(true);
});

test('no reply is passed over because the farm wrote after it; its picture comes to the phone', async () => {
  const farm = await newFarm();
  const picture = keepFile(host, farm, 'tag.jpg', Buffer.from('a picture'));
  addMessage(host, farm, 'team', 'Which tag?', picture);
  await send('Are you there?'); // stored here with a later time than the reply
  expect(await unreadSupportCount()).toBe(0);
  expect(await pullSupport(false)).toBe(1);
  expect(await pullSupport(false)).toBe(0);

  const reply = (await listSupportMessages()).find(({ role }) => role === 'team');
  expect(reply).toMatchObject({ body: 'Which tag?', imagePath: picture });
  expect(await readText(reply!.imageUri!)).toBe('a picture');
  expect([await unreadSupportCount(), unreadReplies.get()]).toEqual([1, 1]);
  await markSupportSeen();
  expect([await unreadSupportCount(), unreadReplies.get()]).toEqual([0, 0]);
});

test('what was asked for a farm is not stored once the phone has left it', async () => {
  const farm = await newFarm();
  addMessage(host, farm, 'team', 'Hello');
  const reply = holdAnswer(host, 'supportPull');
  const pull = pullSupport();
  await reply.asked;
  await setMeta('farmCode', 'OTHER');
  reply.answer();
  await pull.catch(() => {});
  expect(await listSupportMessages()).toEqual([]);
});
