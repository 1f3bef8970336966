import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { tagKeyOf } from '@/lib/base/compareTags';
import { openFile } from '@/lib/device/sqlite';
import { between } from '@/lib/device/sqlite.node';
import { addEvent } from '@/lib/store/herd/events';
import { getDb, leaveDb, save, select, write } from './db';
import { metaOrNone, setMeta } from './meta';
import { forgetRow } from './rows';
import { INDEXES, TABLE_NAMES } from './schema';

freshFarm();

const note = (details: string) => ({ animalId: null, type: 'note' as const, happenedAt: '2027-01-01', details });
const notes = async () =>
  (await select<{ details: string }>(undefined, 'SELECT details FROM events')).map((e) => e.details);

test('a new farm has every table and index, and callers share one opening', async () => {
  const [one, other] = await Promise.all([getDb(), getDb()]);
  expect(one).toBe(other);
  const names = (await select<{ name: string }>(undefined, 'SELECT name FROM sqlite_master')).map((item) => item.name);
  expect(names).toEqual(expect.arrayContaining([...TABLE_NAMES, ...Object.keys(INDEXES)]));
});

test('an older file gains what it lacks and keeps its rows', async () => {
  const old = await openFile('tavrel.db');
  await old.run(`CREATE TABLE animals (id TEXT PRIMARY KEY, tag TEXT NOT NULL, species TEXT NOT NULL, sex TEXT, dob TEXT,
    breed TEXT, damTag TEXT, status TEXT NOT NULL DEFAULT 'on_farm', passportAppliedAt TEXT, createdAt TEXT NOT NULL, groupName TEXT)`);
  await old.run(
    `INSERT INTO animals (id, tag, species, createdAt, groupName) VALUES ('a', 'UK1', 'cattle', 'x', 'Fatteners')`,
  );
  await old.run('CREATE INDEX idx_animals_tag ON animals (UPPER(tag))');
  await old.run(`CREATE TABLE bills (id TEXT PRIMARY KEY, payee TEXT NOT NULL, amount REAL, dueDate TEXT NOT NULL,
    paid INTEGER NOT NULL DEFAULT 0, createdAt TEXT NOT NULL)`);
  await old.run(
    `INSERT INTO bills (id, payee, amount, paid, dueDate, createdAt) VALUES ('b', 'Vet', 'some', 'yes', '2027-01-01', 'x')`,
  );
  await old.run(`CREATE TABLE invoices (id TEXT PRIMARY KEY, number TEXT NOT NULL, recipient TEXT NOT NULL, customerName TEXT,
    total REAL, sentAt TEXT NOT NULL, paid INTEGER NOT NULL DEFAULT 0, createdAt TEXT NOT NULL, items TEXT)`);
  const items = { lines: '[{"vat":2.5},{"vat":1.25}]', plain: '[{"amount":1},"word"]', broken: '[{' };
  for (const [id, text] of Object.entries(items))
    await old.run(
      `INSERT INTO invoices (id, number, recipient, total, sentAt, createdAt, items) VALUES (?, 'INV-1', 'x', 120, 'x', 'x', ?)`,
      id,
      text,
    );

  expect(await select(undefined, 'SELECT groupName, cameAssured FROM animals')).toEqual([
    { groupName: 'Finishers', cameAssured: null },
  ]);
  expect(await select(undefined, 'SELECT amount, paid, confirmed FROM bills')).toEqual([
    { amount: null, paid: 0, confirmed: 1 },
  ]);
  expect(await select(undefined, 'SELECT id, vat, net FROM invoices ORDER BY rowid')).toEqual([
    { id: 'lines', vat: 3.75, net: 116.25 },
    { id: 'plain', vat: 0, net: 120 },
    { id: 'broken', vat: null, net: 120 },
  ]);
  const search = `EXPLAIN QUERY PLAN SELECT 1 FROM animals WHERE ${tagKeyOf('tag')} = 'UK1'`;
  expect(await select(undefined, search)).toMatchObject([{ detail: expect.stringContaining('idx_animals_tag') }]);
});

test('a file that is no database is an error, and the next call tries again', async () => {
  const file = join(process.env.TAVREL_HOME!, 'tavrel.db');
  writeFileSync(file, 'not a database, '.repeat(100));
  await expect(getDb()).rejects.toThrow(/not a database/);
  writeFileSync(file, '');
  await expect(getDb()).resolves.toBeDefined();
});

test('a save that fails half-way leaves nothing and gives no notice, even when the work goes on', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const half = save(async (db) => {
    await addEvent(db, note('half'));
    await db.run('INSERT INTO nowhere VALUES (1)').catch(() => {});
    await addEvent(db, note('other half'));
  });
  await expect(half).rejects.toThrow(/nowhere/);
  expect(await notes()).toEqual([]);
  expect(notice).not.toHaveBeenCalled();
});

test('a save that can’t be taken back either is seen by nobody, and the next one begins clean', async () => {
  leaveDb();
  const { put } = between;
  let broken = true;
  between.put = (file) => ({
    ...file,
    run: (sql, ...values) =>
      broken && sql === 'ROLLBACK' ? Promise.reject(new Error('busy')) : file.run(sql, ...values),
  });
  await getDb();
  between.put = put;
  const half = save(async (db) => {
    await addEvent(db, note('half'));
    throw new Error('Out of hay');
  });
  await expect(half).rejects.toThrow('Out of hay');
  await expect(notes()).rejects.toThrow(/transaction/);
  broken = false;
  expect(await notes()).toEqual([]);
  await save((db) => addEvent(db, note('whole')));
  expect(await notes()).toEqual(['whole']);
});

test('a save that a full disk ends leaves nothing, and the next one finds room again', async () => {
  const limit = async (pages: number) => (await getDb()).all(`PRAGMA max_page_count = ${pages}`);
  await limit(1); // as many as there are
  await expect(save((db) => addEvent(db, note('hay '.repeat(100_000))))).rejects.toThrow(/full/);
  await limit(1_000_000);
  await save((db) => addEvent(db, note('whole')));
  expect(await notes()).toEqual(['whole']);
});

test('saves join in one, with one notice; a silent write gives none', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const record = (details: string, open?: Parameters<typeof save>[1]) =>
    save((db) => addEvent(db, note(details)), open);
  await save(async (db) => void (await record('one', db), await record('two', db)));
  expect(notice).toHaveBeenCalledTimes(1);
  await setMeta('areaUnit', 'ac');
  expect(notice).toHaveBeenCalledTimes(1);
  expect(await notes()).toEqual(['one', 'two']);
});

test('nobody sees a save before it is done, and a save that forgets its db fails instead of waiting for ever', async () => {
  const saving = save(async (db) => {
    await addEvent(db, note('one'));
    await new Promise((done) => setTimeout(done, 5));
    await addEvent(db, note('two'));
  });
  expect(await notes()).toEqual(['one', 'two']);
  await saving;
  await expect(save(() => notes())).rejects.toThrow(/Inside a save/);
});

test('a deleted row is queued once for the service host, also when it was gone already', async () => {
  await forgetRow('bills', 'b');
  await forgetRow('bills', 'b');
  expect(await select(undefined, 'SELECT * FROM pending_deletes')).toEqual([{ tbl: 'bills', id: 'b' }]);
});

test('a setting that cannot be read counts as absent, but fails a save', async () => {
  await write((db) => db.run('DROP TABLE meta'));
  expect(await metaOrNone('cph')).toBe('');
  await expect(write((db) => metaOrNone('cph', db))).rejects.toThrow(/meta/);
  leaveDb();
  expect(await metaOrNone('cph')).toBe('');
});
