import { inside } from '@/lib/device/inside';
import type { Handle, Value } from '@/lib/device/sqlite';

export type Gate = ReturnType<typeof gate>;

/** The phone's one connection lets calls fall into each other's transactions, so each waits for the last. */
export function gate(raw: Handle) {
  let last: Promise<unknown> = Promise.resolve();
  let stuck = false; // a save failed and couldn't be rolled back either

  /** Rolls such a save back before anything else is read or written. */
  const rollBack = async () => {
    await raw.run('ROLLBACK').catch(() => {}); // SQLite may have done it by itself, as with a full disk
    await raw.run('BEGIN'); // an error for as long as that save is there
    await raw.run('ROLLBACK');
    stuck = false;
  };
  const next = <T>(work: () => Promise<T>): Promise<T> => {
    const save = inside?.getStore();
    if (save) throw (save.fault = new Error('Inside a save, use the db that it hands you.'));
    const mine = last.then(async () => {
      if (stuck) await rollBack();
      return work();
    });
    last = mine.catch(() => {});
    return mine;
  };
  return {
    all: <Row>(sql: string, ...values: Value[]) => next(() => raw.all<Row>(sql, ...values)),
    write: <T>(work: (db: Handle) => Promise<T>) =>
      next(async () => {
        const save: { fault?: unknown } = {}; // the first failure ends the save, even where the work catches it
        const step = async <R>(call: () => Promise<R>) => {
          if (save.fault) throw save.fault;
          return call().catch((error) => {
            throw (save.fault = error);
          });
        };
        const db: Handle = {
          all: <Row>(sql: string, ...values: Value[]) => step(() => raw.all<Row>(sql, ...values)),
          run: (sql, ...values) => step(() => raw.run(sql, ...values)),
        };
        await raw.run('BEGIN');
        try {
          const result = await (inside ? inside.run(save, () => work(db)) : work(db));
          if (save.fault) throw save.fault;
          await raw.run('COMMIT');
          return result;
        } catch (error) {
          await raw.run('ROLLBACK').catch(() => void (stuck = true)); // the first error is the one to show
          throw error;
        }
      }),
  };
}
