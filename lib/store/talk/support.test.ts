import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { revision } from '@/lib/store/db';
import {
  isSupportVideo,
  lastSupportAt,
  listSupportMessages,
  markSupportSent,
  pendingSupportMessages,
  queueSupportMessage,
  saveSupportMessages,
  setSupportImageUri,
  supportPhotosToFetch,
  voiceSeconds,
  type SupportWireMessage,
} from './support';

freshFarm();

const wire = (id: string, minute: number, more: Partial<SupportWireMessage> = {}): SupportWireMessage => ({
  id,
  role: 'team',
  body: id,
  created_at: new Date(Date.UTC(2027, 0, 1, 0, minute)).toISOString(),
  has_image: false,
  ...more,
});

test('a message waits for signal, then stands once under its new id, also when it came back before', async () => {
  const queued = await queueSupportMessage('', 'file:///photo.jpg');
  expect(await pendingSupportMessages()).toMatchObject([{ id: queued.id, body: '', hasImage: 1 }]);
  const back = wire('s1', 1, { role: 'farm', body: '', has_image: true, image_path: 'f/1.jpg' });
  await saveSupportMessages([back]);
  await markSupportSent(queued.id, 's1', '', back.created_at, 'file:///photo.jpg', 'f/1.jpg');
  const before = revision.get();
  await saveSupportMessages([back]);
  expect(revision.get()).toBe(before); // the open screens have nothing to read anew
  expect(await listSupportMessages()).toMatchObject([{ id: 's1', sent: 1, imageUri: 'file:///photo.jpg' }]);
  expect(await lastSupportAt()).toBeNull(); // only the support team's messages tell what is still to be fetched
});

test('the newest 300 are listed, oldest first, and broken messages are passed over', async () => {
  const many = Array.from({ length: 301 }, (_, minute) => wire(`m${minute}`, minute));
  await saveSupportMessages([null as never, { ...wire('x', 0), created_at: null as never }, ...many]);
  const shown = await listSupportMessages();
  expect([shown.length, shown[0]?.id, shown[299]?.id]).toEqual([300, 'm1', 'm300']);
});

test('only pictures that are not on the phone are fetched', async () => {
  const paths = ['a.jpg', 'b.MOV', 'c.m4a', 'd.jpg', null];
  await saveSupportMessages(paths.map((image_path, i) => wire(`p${i}`, i, { has_image: true, image_path })));
  await setSupportImageUri('p0', 'file:///a.jpg');
  expect(await supportPhotosToFetch()).toEqual([{ id: 'p3', imagePath: 'd.jpg' }]);
});

test("a file's name tells what it holds", () => {
  expect([
    voiceSeconds('support-voice-1700000000000-42s.m4a'),
    voiceSeconds('x-42s.mp4'),
    voiceSeconds('x-0s.m4a'),
  ]).toEqual([42, null, null]);
  expect([isSupportVideo('IMG.MOV'), isSupportVideo('a.jpg'), isSupportVideo(null)]).toEqual([true, false, false]);
});
