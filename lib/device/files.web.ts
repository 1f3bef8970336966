import { encodePath } from './filePaths';

// The files lie in the browser's storage for this site. Their addresses look like a phone's, and what the browser's own
// pickers hand over ("blob:", "data:") can be read and copied too.

export const inDocuments = (name = '') => `file:///documents/${encodePath(name)}`;
export const inCache = (name = '') => `file:///cache/${encodePath(name)}`;

const partsOf = (address: string) => address.replace('file:///', '').split('/').filter(Boolean).map(decodeURIComponent);

async function folderAt(parts: string[], create: boolean) {
  let folder = await navigator.storage.getDirectory();
  for (const part of parts) folder = await folder.getDirectoryHandle(part, { create });
  return folder;
}

/** The folder that a file is in, and its name there. */
async function placeOf(address: string, create = false) {
  const parts = partsOf(address);
  const name = parts.pop() ?? '';
  return { folder: await folderAt(parts, create), name };
}

async function blobAt(address: string): Promise<Blob> {
  if (!address.startsWith('file:')) return (await fetch(address)).blob();
  const { folder, name } = await placeOf(address);
  return (await folder.getFileHandle(name)).getFile();
}

export const readText = async (address: string) => (await blobAt(address)).text();

export async function readBase64(address: string, from = 0, length?: number): Promise<string> {
  const whole = await blobAt(address);
  const part = whole.slice(from, length === undefined ? undefined : from + length);
  const reader = new FileReader();
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(part);
  });
}

export const readBytes = async (address: string) => new Uint8Array(await (await blobAt(address)).arrayBuffer());

async function write(address: string, content: FileSystemWriteChunkType) {
  const { folder, name } = await placeOf(address, true);
  const file = await folder.getFileHandle(name, { create: true });
  const writer = await file.createWritable(); // replaces the file only once it is closed
  await writer.write(content);
  await writer.close();
}

export const writeText = (address: string, text: string) => write(address, text);
export const writeBase64 = (address: string, base64: string) =>
  write(
    address,
    Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0)),
  );

export const copyFile = async (from: string, to: string) => write(to, await blobAt(from));

export async function deleteFile(address: string) {
  await placeOf(address)
    .then(({ folder, name }) => folder.removeEntry(name, { recursive: true }))
    .catch(unlessMissing);
}

export const fileSize = async (address: string): Promise<number | null> =>
  blobAt(address).then((file) => file.size, unlessMissing);

/** A busy browser may break off a file that has no room without a word about that. */
const FULL = ['QuotaExceededError', 'AbortError'];

/** Tried out, since browsers don't tell a site how much room there really is. */
export async function hasRoom(bytes: number) {
  const address = inCache('room');
  try {
    await write(address, new Uint8Array(bytes));
    return true;
  } catch (error) {
    return !(error instanceof DOMException && FULL.includes(error.name));
  } finally {
    await deleteFile(address);
  }
}

export async function listFolder(address: string) {
  const names: string[] = [];
  for await (const name of (await folderAt(partsOf(address), false)).keys()) names.push(name);
  return names;
}

export async function download(url: string, address: string, headers?: Record<string, string>) {
  const reply = await fetch(url, { headers });
  if (reply.status === 200) await write(address, await reply.blob());
  return reply.status;
}

export const pictureAt = async (address: string) =>
  address.startsWith('file:') ? URL.createObjectURL(await blobAt(address)) : address;

/** A folder where a file was asked for counts as no file. */
function unlessMissing(error: unknown) {
  if (error instanceof DOMException && /^(NotFound|TypeMismatch)Error$/.test(error.name)) return null;
  throw error;
}
