import { copyFile as copy, mkdir, open, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { encodePath, folderOf } from './filePaths';
import { home } from './home.node';

export const inDocuments = (name = '') => `${pathToFileURL(join(home(), 'documents'))}/${encodePath(name)}`;
export const inCache = (name = '') => `${pathToFileURL(join(home(), 'cache'))}/${encodePath(name)}`;

const makeFolderOf = (address: string) => mkdir(fileURLToPath(folderOf(address)), { recursive: true });

export const readText = (address: string) => readFile(fileURLToPath(address), 'utf8');
export const readBytes = async (address: string): Promise<Uint8Array> => readFile(fileURLToPath(address));

export async function readBase64(address: string, from = 0, length?: number) {
  if (length === undefined) return (await readFile(fileURLToPath(address))).subarray(from).toString('base64');
  const file = await open(fileURLToPath(address));
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, from);
    return buffer.subarray(0, bytesRead).toString('base64');
  } finally {
    await file.close();
  }
}

async function write(address: string, content: string | Uint8Array) {
  await makeFolderOf(address);
  await writeFile(fileURLToPath(address), content);
}

export const writeText = (address: string, text: string) => write(address, text);
export const writeBase64 = (address: string, base64: string) => write(address, Buffer.from(base64, 'base64'));

export async function copyFile(from: string, to: string) {
  await makeFolderOf(to);
  await copy(fileURLToPath(from), fileURLToPath(to));
}

export const deleteFile = (address: string) => rm(fileURLToPath(address), { recursive: true, force: true });

export const fileSize = (address: string): Promise<number | null> =>
  stat(fileURLToPath(address)).then(
    (info) => (info.isFile() ? info.size : null),
    () => null,
  );

/** For tests: the room that is left. */
export const disk = { free: Infinity };
export const hasRoom = async (bytes: number) => disk.free >= bytes;

export const listFolder = (address: string) => readdir(fileURLToPath(address));

export async function download(url: string, address: string, headers?: Record<string, string>) {
  const reply = await fetch(url, { headers });
  if (reply.status === 200) await write(address, new Uint8Array(await reply.arrayBuffer()));
  return reply.status;
}

export const pictureAt = async (address: string) => address;
