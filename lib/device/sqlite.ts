import { openDatabaseAsync } from 'expo-sqlite';

export type Value = string | number | null;

/** A connection to one SQLite file. */
export type Handle = {
  all: <Row>(sql: string, ...values: Value[]) => Promise<Row[]>;
  /** Runs one statement and says how many rows it changed. */
  run: (sql: string, ...values: Value[]) => Promise<number>;
};

/** An open file. One that is closed can be opened anew. */
export type OpenFile = Handle & { close: () => Promise<void> };

export async function openFile(name: string): Promise<OpenFile> {
  const file = await openDatabaseAsync(name);
  return {
    all: (sql, ...values) => file.getAllAsync(sql, values),
    run: async (sql, ...values) => (await file.runAsync(sql, values)).changes,
    close: () => file.closeAsync(),
  };
}
