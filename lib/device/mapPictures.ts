import { deleteFile, inCache, inDocuments, listFolder, readBase64, writeBase64 } from './files';

// A phone's map writes its pictures to files, an iPhone's into the documents and Android's into the cache, and leaves
// them there. A browser's gives the picture itself.

const MINE = 'RNMBX-snapshot-';
const isPicture = (name: string) => /^(rnmbx-snapshot|BitmapUtils)/i.test(name);

const START = 'data:image/png;base64,';

/** The picture as a file. */
export async function pictureFile(picture: string) {
  if (!picture.startsWith(START)) return picture;
  const address = inCache(`${MINE}${Date.now()}.png`);
  await writeBase64(address, picture.slice(START.length));
  return address;
}

/** The picture as a data address, which leaves no file behind. */
export async function pictureData(picture: string) {
  if (picture.startsWith(START)) return picture;
  try {
    return START + (await readBase64(picture));
  } finally {
    await deleteFile(picture).catch(() => {});
  }
}

let swept = false;

/** Deletes the pictures of earlier runs of the app, once a run. */
export async function sweepPictures() {
  if (swept) return;
  swept = true;
  for (const place of [inDocuments, inCache]) {
    const names = await listFolder(place()).catch(() => []);
    for (const name of names.filter(isPicture)) await deleteFile(place(name)).catch(() => {});
  }
}
