import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { home } from './home.node';

const file = (name: string) => join(home(), 'secrets', name);

/** Null only where there is none: a keychain that can't be read is an error, as on a phone. */
export const getSecret = (name: string): Promise<string | null> =>
  readFile(file(name), 'utf8').catch((error) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
export const removeSecret = (name: string) => rm(file(name), { force: true });

export async function setSecret(name: string, value: string) {
  await mkdir(join(home(), 'secrets'), { recursive: true });
  await writeFile(file(name), value);
}
