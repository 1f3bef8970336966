/*
 * Keeps photos as files and reads the folder back, to show which of them outlive the next question
 * and a cleared chat. The text given to `photo` comes back from the file, so each picture can be
 * told by a letter.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { inDocuments, listFolder, readText } from '@/lib/device/files';
import { clearTovoChat } from '@/lib/store/talk/tovoChat';
import { addMessage } from './chat';
import { dropPhotos, keepPhotos } from './photos';

freshFarm();

const photo = (content: string) => ({ uri: 'blob:gone', base64: btoa(content) });
const kept = async () => {
  const names = await listFolder(inDocuments('tovo/'));
  return Promise.all(names.sort().map((name) => readText(inDocuments(`tovo/${name}`))));
};

test('photos are kept for as long as the chat shows them', async () => {
  const images = (await keepPhotos([photo('a'), photo('b')])).map(({ uri }) => uri);
  await addMessage({ role: 'user', text: '', images });
  // No message shows this one, so the next `keepPhotos` drops it before it writes its own, while a
  // and b stay.
  await keepPhotos([photo('not sent')]);
  await keepPhotos([photo('c')]);
  expect(await kept()).toEqual(['a', 'b', 'c']);
  await clearTovoChat();
  await dropPhotos();
  expect(await kept()).toEqual([]);
});
