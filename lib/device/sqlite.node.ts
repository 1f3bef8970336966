import { join } from 'node:path';
import { DatabaseSync } from '@photostructure/sqlite';
import { home } from './home.node';
import type { Handle, OpenFile, Value } from './sqlite';

/** What stands between the store and its file: a test makes statements fail here, the bench counts them. */
export const between = { put: (file: Handle): Handle => file };

export async function openFile(name: string): Promise<OpenFile> {
  const file = new DatabaseSync(name === ':memory:' ? name : join(home(), name));
  const handle = between.put({
    all: async <Row>(sql: string, ...values: Value[]) => file.prepare(sql).all(...values) as Row[],
    run: async (sql, ...values) => Number(file.prepare(sql).run(...values).changes),
  });
  return { ...handle, close: async () => file.close() };
}
