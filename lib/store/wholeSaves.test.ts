import { copyFileSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { farmWithSaves } from '@/dev/saves';
import { todayIso } from '@/lib/base/days';
import type { Handle } from '@/lib/device/sqlite';
import { between } from '@/lib/device/sqlite.node';
import { getDb, leaveDb } from './db';
import { TABLE_NAMES } from './schema';

/** The statement that fails, counted from the next; none at 0. */
const fault = { in: 0, error: new Error('disk full') };
let file!: Handle;

between.put = (opened) => {
  file = opened;
  const step = () => {
    if (fault.in && !--fault.in) throw fault.error;
  };
  return {
    all: async (sql, ...values) => (step(), opened.all(sql, ...values)),
    run: async (sql, ...values) => (step(), opened.run(sql, ...values)),
  };
};

const template = mkdtempSync(join(tmpdir(), 'tavrel-'));
const home = mkdtempSync(join(tmpdir(), 'tavrel-'));
process.env.TAVREL_HOME = template;
const saves = await farmWithSaves({ today: todayIso(), cattle: 10 });
for (const table of ['events', 'treatments', 'shifts', 'grazing', 'medicine_purchases', 'field_events'])
  await file.run(`DELETE FROM ${table} WHERE rowid > 20`); // a small farm is compared sooner
await file.all('PRAGMA wal_checkpoint(TRUNCATE)');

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

/** Everything that the farm's file holds. */
async function contents() {
  const tables = await Promise.all(TABLE_NAMES.map((table) => file.all(`SELECT * FROM ${table}`)));
  return JSON.stringify(tables);
}

test.each(Object.keys(saves))('%s is whole or not at all, whichever statement fails', async (name) => {
  leaveDb();
  process.env.TAVREL_HOME = home;
  for (const old of readdirSync(home)) rmSync(join(home, old));
  copyFileSync(join(template, 'tavrel.db'), join(home, 'tavrel.db'));
  await getDb();
  const before = await contents();
  const notice = (globalThis.__tavrelOnChange = vi.fn());

  for (let statement = 1; ; statement++) {
    fault.in = statement;
    const outcome = await saves[name]!().then(
      () => 'saved',
      (error: unknown) => error,
    );
    const failed = fault.in === 0;
    fault.in = 0;
    if (!failed) {
      expect(outcome).toBe('saved');
      break;
    }
    expect(outcome).toBe(fault.error);
    expect(notice).not.toHaveBeenCalled();
    expect((await contents()) === before).toBe(true);
  }
  expect((await contents()) === before).toBe(false);
  expect(notice.mock.calls.length).toBeLessThanOrEqual(1);
});
