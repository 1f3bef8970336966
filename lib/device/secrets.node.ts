import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { home } from './home.node';

const file = (name: string) => join(home(), 'secrets', name);

export const getSecret = (name: string): Promise<string | null> => readFile(file(name), 'utf8').catch(() => null);
export const removeSecret = (name: string) => rm(file(name), { force: true });

export async function setSecret(name: string, value: string) {
  await mkdir(join(home(), 'secrets'), { recursive: true });
  await writeFile(file(name), value);
}
