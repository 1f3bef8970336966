import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { select, write } from '@/lib/store/db';
import { forgetRow, insert, type NewRow } from '@/lib/store/rows';
import { SYNCED, type Synced, type Table } from '@/lib/store/schema';
import type { PullPayload } from './farmRecords';
import { asText, type AnyRow, type Copy } from './merge';
import { takeIn } from './takeIn';

freshFarm();

const createdAt = '2027-01-01T08:00:00.000Z';
const put = <T extends Table>(table: T, row: NewRow<T>) => write((db) => insert(db, table, row));
const read = (table: Table) => select<AnyRow>(undefined, `SELECT * FROM ${table}`);

/** The phone's rows as a run would read them now. */
async function copyNow(): Promise<Copy> {
  const tables = SYNCED.map(async (table): Promise<[Synced, Map<string, string>]> => [
    table,
    new Map((await read(table)).map((row) => [String(row.id), asText(table, row)])),
  ]);
  return new Map(await Promise.all(tables));
}

const take = (data: object, copy: Copy | null, number?: number) =>
  takeIn(data as PullPayload, copy, number, new AbortController().signal);

test('a phone that joins a farm takes over what became of its cattle there, also from a host that numbers nothing', async () => {
  const calf = { id: 'a', tag: 'UK1', species: 'cattle', status: 'on_farm', createdAt };
  await put('animals', { ...calf, sex: 'male' });
  await take({ animals: [{ ...calf, status: 'dead', createdAt: '2026-12-24T08:00:00.000Z' }] }, null);
  expect(await read('animals')).toMatchObject([{ status: 'dead', sex: 'male' }]);
});

test('from a host that numbers nothing, some columns stay where it has none', async () => {
  const bill = { id: 'b', payee: 'Vet', dueDate: '2027-01-02', confirmed: 1, createdAt };
  await put('bills', { ...bill, paid: 1, paidOn: '2027-01-03', vat: 4, sender: 'x', photoUri: 'file:///a.jpg' });
  await put('animals', { id: 'a', tag: 'UK1', species: 'cattle', status: 'on_farm', purchasePrice: 900, createdAt });
  const copy = await copyNow();
  const animal = { id: 'a', tag: 'UK1', species: 'cattle', status: 'dead', createdAt, groupName: null };
  const theirs = { id: 'b', payee: 'Vet', dueDate: '2027-01-02', createdAt, photoUri: 'other', sender: null };
  await take({ bills: [{ ...theirs, paid: 1, vat: null }], animals: [{ ...animal, purchasePrice: null }] }, copy);
  expect(await read('animals')).toMatchObject([{ status: 'dead', purchasePrice: 900 }]);
  expect(await read('bills')).toMatchObject([
    { paid: 1, paidOn: '2027-01-03', vat: 4, sender: null, photoUri: 'file:///a.jpg' },
  ]);
  await take({ bills: [{ ...theirs, paid: 0, paidOn: '2027-01-03' }] }, await copyNow());
  expect(await read('bills')).toMatchObject([{ paid: 0, paidOn: null, confirmed: 1 }]);
});

test.each([
  ['950.00', 950],
  [true, 1],
  ['x', 4],
  ['', 4],
  ['Infinity', 4],
  [{ sum: 5 }, 4],
  [null, null],
])('%j in a number’s column is %j, where that held 4', async (total, stored) => {
  const receipt = { supplier: 'Vet', spentAt: '2027-01-01', createdAt };
  await put('receipts', { ...receipt, id: 'here', total: 4 });
  await take(
    { receipts: [-1, 'row', ...['here', 'new'].map((id) => ({ ...receipt, id, total }))] },
    await copyNow(),
    1,
  );
  expect((await read('receipts')).map((row) => row.total)).toEqual([stored, stored === 4 ? null : stored]);
});

test.each(['2027-01-01T08:00:00Z', '2027-01-01T08:00:01+00:00'])(
  'from a host that has the time of %s, what another phone emptied stays empty, and a cow brought back lives',
  async (createdAt) => {
    const cow = { id: 'a', tag: 'UK1', species: 'cattle' };
    await put('animals', { ...cow, status: 'dead', groupName: 'Finishers', createdAt: '2027-01-01T08:00:00.512Z' });
    await take({ animals: [{ ...cow, status: 'on_farm', groupName: null, createdAt }] }, await copyNow(), 1);
    expect(await read('animals')).toMatchObject([{ status: 'on_farm', groupName: null }]);
  },
);

test('what was deleted or made here meanwhile stays so; broken rows and strange tables change nothing', async () => {
  const visitor = (id: string, name: string) => ({ id, name, visitedOn: '2027-01-01', createdAt });
  await put('visitors', visitor('gone', 'Vet'));
  await put('visitors', visitor('stays', 'Vet'));
  const copy = await copyNow();
  await write((db) => forgetRow('visitors', 'gone', db));
  await write((db) => forgetRow('visitors', 'new and gone', db));
  await put('visitors', visitor('made', 'Here'));
  const pulled = [
    ...['gone', 'stays', 'new and gone', 'made', 'new'].map((id) => visitor(id, 'There')),
    null,
    { id: 5 },
    { id: 'half', name: null },
  ];
  const tombstones = [
    { table: 'meta', id: 'farmCode' },
    { table: 'visitors; DROP TABLE visitors', id: 'x' },
  ];
  await take({ visitors: pulled, events: 'none', tombstones }, copy, 7);
  const names = (await read('visitors')).map(({ id, name }) => `${id}: ${name}`).sort();
  expect(names).toEqual(['made: Here', 'new: There', 'stays: There']);

  await take({ tombstones: [{ table: 'visitors', id: 'stays' }] }, await copyNow(), 8);
  expect((await read('visitors')).map(({ id }) => id).sort()).toEqual(['made', 'new']);
  expect(await select(undefined, `SELECT value FROM meta WHERE key = 'pullTaken'`)).toEqual([{ value: '8' }]);
});
