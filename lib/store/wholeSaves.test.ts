import { copyFileSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { farmWithSaves } from '@/dev/saves';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { todayIso } from '@/lib/base/days';
import { getDb, leaveDb, write } from './db';

const template = mkdtempSync(join(tmpdir(), 'tavrel-'));
const home = mkdtempSync(join(tmpdir(), 'tavrel-'));
process.env.TAVREL_HOME = template;
const saves = await farmWithSaves({ today: todayIso(), cattle: 10 });
await write(async (db) => {
  for (const table of ['events', 'treatments', 'shifts', 'grazing', 'medicine_purchases', 'field_events'])
    await db.run(`DELETE FROM ${table} WHERE rowid > 20`); // a small farm is compared sooner
});
await (await getDb()).all('PRAGMA wal_checkpoint(TRUNCATE)');

afterAll(() => {
  for (const folder of [template, home]) rmSync(folder, { recursive: true, force: true });
});

/** The store's exported functions that save, by themselves or through another. */
function savingFunctions() {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  const sources = files.filter((file) => file.endsWith('.ts') && !file.includes('.test.'));
  const parts = sources.flatMap((file) =>
    readFileSync(join(import.meta.dirname, file), 'utf8').split(/^(?=(?:export )?(?:async )?(?:const|function) )/m),
  );
  const saving = new Set(['save', 'write']);
  const exported = new Set<string>();
  for (let known = 0; known !== saving.size;) {
    known = saving.size;
    for (const part of parts) {
      const [head, isExported, name] = /^(export )?(?:async )?(?:const|function) (\w+)/.exec(part) ?? [];
      if (!head || !name || !new RegExp(`(?<![.\\w])(${[...saving].join('|')})\\(`).test(part.slice(head.length)))
        continue;
      saving.add(name);
      if (isExported) exported.add(name);
    }
  }
  return [...exported].filter((name) => name !== 'save' && name !== 'write');
}

test('every saving operation of the store is tried here', () => {
  expect(Object.keys(saves).sort()).toEqual(savingFunctions().sort());
});

test.each(Object.keys(saves))('%s is whole or not at all, whichever statement fails', async (name) => {
  leaveDb();
  process.env.TAVREL_HOME = home;
  for (const old of readdirSync(home)) rmSync(join(home, old));
  copyFileSync(join(template, 'tavrel.db'), join(home, 'tavrel.db'));
  await wholeOrNot(saves[name]!);
});
