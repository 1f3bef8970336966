import { createHash } from 'node:crypto';
import { first, type Host } from './host';

/** Keeps a picture or document of a farm, and gives the path by which it is asked for. */
export function keepFile(host: Host, farm: string, name: string, content: Uint8Array) {
  const folder = createHash('sha256').update(farm).digest('hex').slice(0, 12); // a path must not tell the farm's code
  const path = `${folder}/${name.replace(/[^a-z0-9._-]/gi, '')}`;
  host.db.prepare('INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?)').run(path, farm, typeOf(name), content);
  return path;
}

export const readFile = (host: Host, farm: string, path: string) =>
  first<{ type: string; content: Uint8Array }>(
    host.db,
    'SELECT type, content FROM files WHERE path = ? AND farm = ?',
    path,
    farm,
  );

const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  m4a: 'audio/mp4',
  pdf: 'application/pdf',
};
const typeOf = (name: string) => TYPES[name.split('.').pop()!] ?? 'application/octet-stream';
