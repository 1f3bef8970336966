import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach } from 'vitest';
import { leaveDb } from '@/lib/store/db';
import { forgetHostTime } from '@/lib/store/hostClock';

/** Gives each test of a file its own empty farm: a new folder, and in it a new database. */
export function freshFarm() {
  const folders: string[] = [];
  beforeEach(() => {
    leaveDb();
    forgetHostTime();
    globalThis.__tavrelOnChange = undefined;
    folders.push((process.env.TAVREL_HOME = mkdtempSync(join(tmpdir(), 'tavrel-'))));
  });
  afterAll(() => folders.forEach((folder) => rmSync(folder, { recursive: true, force: true })));
}
