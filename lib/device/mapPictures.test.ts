import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { fileSize, inCache, inDocuments, listFolder, writeBase64 } from './files';
import { pictureData, pictureFile, sweepPictures } from './mapPictures';

freshFarm();

test('pictures that earlier runs left behind are deleted, once a run', async () => {
  const left = [inDocuments('rnmbx-SNAPSHOT-1.png'), inCache('BitmapUtils2.png')];
  for (const address of [...left, inDocuments('passport.png')]) await writeBase64(address, 'AQID');
  await sweepPictures();
  expect(await listFolder(inDocuments())).toEqual(['passport.png']);
  expect(await listFolder(inCache())).toEqual([]);
  await writeBase64(left[0]!, 'AQID');
  await sweepPictures();
  expect(await fileSize(left[0]!)).toBe(3);
});

test('a picture comes as a file or as a data address, whichever the map made, and the data leaves no file', async () => {
  const data = 'data:image/png;base64,AQID';
  const file = await pictureFile(data);
  expect(await pictureFile(file)).toBe(file);
  expect(await pictureData(data)).toBe(data);
  expect(await pictureData(file)).toBe(data);
  expect(await fileSize(file)).toBeNull();
  await expect(pictureData(file)).rejects.toThrow();
});
