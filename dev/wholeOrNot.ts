import { expect, vi } from 'vitest';
import { between } from '@/lib/device/sqlite.node';
import { select } from '@/lib/store/db';
import { TABLE_NAMES } from '@/lib/store/schema';

/** The statement that fails, counted from the next; none at 0. */
const fault = { in: 0, error: new Error('disk full') };

const step = () => {
  if (fault.in && !--fault.in) throw fault.error;
};

between.put = ({ all, run }) => ({
  all: async (sql, ...values) => (step(), all(sql, ...values)),
  run: async (sql, ...values) => (step(), run(sql, ...values)),
});

/** Does something of which one statement fails, and says whether it had that many. */
export async function withFault<T>(statement: number, work: () => Promise<T>) {
  fault.in = statement;
  const outcome = await work().then(
    (result) => ({ result }),
    (error: unknown) => ({ error }),
  );
  const failed = fault.in === 0;
  fault.in = 0;
  return { outcome, failed };
}

/** Everything that the farm's file holds. */
const contents = async () =>
  JSON.stringify(await Promise.all(TABLE_NAMES.map((table) => select(undefined, `SELECT * FROM ${table}`))));

/**
 * Tries a save again and again, and each time another of its statements fails: that must be said, leave the farm as it
 * was and bring no notice. At last all go through; what the farm then holds is for the test to look at.
 */
export async function wholeOrNot<T>(save: () => Promise<T>): Promise<T> {
  const before = await contents();
  const announced = globalThis.__tavrelOnChange;
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  try {
    for (let statement = 1; ; statement++) {
      const { outcome, failed } = await withFault(statement, save);
      const changed = (await contents()) !== before;
      if (failed) {
        expect({ statement, outcome, changed, notices: notice.mock.calls.length }).toEqual({
          statement,
          outcome: { error: fault.error },
          changed: false,
          notices: 0,
        });
      } else {
        if ('error' in outcome) throw outcome.error;
        expect(changed).toBe(true);
        expect(notice.mock.calls.length).toBeLessThanOrEqual(1);
        return outcome.result;
      }
    }
  } finally {
    globalThis.__tavrelOnChange = announced;
  }
}
