import { File } from 'expo-file-system';
// The newer interface can neither read a range as base64 nor tell a download's status.
import * as disk from 'expo-file-system/legacy';
import { encodePath, folderOf } from './filePaths';

/** The address of a file, or of the folder itself, that the app keeps until it deletes it. */
export const inDocuments = (name = '') => `${disk.documentDirectory}${encodePath(name)}`;

/** The address of a file that the phone may delete when it runs out of room. */
export const inCache = (name = '') => `${disk.cacheDirectory}${encodePath(name)}`;

/** An iPhone moves the app's folder with each update, so an address kept since then is read from where that is now. */
function now(address: string) {
  const kept = /^file:.*\/Application\/[^/]+\/Documents\/(.*)$/.exec(address);
  return kept ? `${disk.documentDirectory}${kept[1]}` : address;
}

export const readText = (address: string) => disk.readAsStringAsync(now(address));

/** The file as base64: all of it, or up to `length` bytes from byte `from` on. */
export const readBase64 = (address: string, from?: number, length?: number) =>
  disk.readAsStringAsync(now(address), { encoding: 'base64', position: from, length });

export const readBytes = (address: string): Promise<Uint8Array> => new File(now(address)).bytes();

/** Writes replace the whole file and make the folder it is in. */
export const writeText = (address: string, text: string) => write(address, text, 'utf8');
export const writeBase64 = (address: string, base64: string) => write(address, base64, 'base64');

async function write(address: string, content: string, encoding: 'utf8' | 'base64') {
  await makeFolderOf(address);
  await disk.writeAsStringAsync(address, content, { encoding });
}

export async function copyFile(from: string, to: string) {
  await makeFolderOf(to);
  await disk.copyAsync({ from: now(from), to });
}

/** Deletes a file, or a folder with all that is in it. One that isn't there is no error. */
export const deleteFile = (address: string) => disk.deleteAsync(now(address), { idempotent: true });

/** The file's size in bytes, or null when there is none. */
export async function fileSize(address: string) {
  const info = await disk.getInfoAsync(now(address));
  return info.exists && !info.isDirectory ? info.size : null;
}

/** Whether the phone has room for so many bytes more. */
export const hasRoom = async (bytes: number) => (await disk.getFreeDiskStorageAsync()) >= bytes;

/** The names of what lies in a folder. */
export const listFolder = (address: string) => disk.readDirectoryAsync(now(address));

/** Gets a file from the network and gives the reply's status. Only a reply of 200 leaves a file behind. */
export async function download(url: string, address: string, headers?: Record<string, string>) {
  await makeFolderOf(address);
  const { status } = await disk.downloadAsync(url, address, { headers });
  if (status !== 200) await deleteFile(address);
  return status;
}

/** Where a picture component finds the file. */
export const pictureAt = async (address: string) => now(address);

const makeFolderOf = (address: string) => disk.makeDirectoryAsync(folderOf(address), { intermediates: true });
