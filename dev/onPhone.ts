import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { forgetDeviceKey } from '@/lib/link/call';
import { leaveDb } from '@/lib/store/db';
import { forgetHostTime } from '@/lib/store/hostClock';

/** Does something on another phone than the test's own: one with its own records and key, kept for the next time. */
export async function onPhone<T>(name: string, work: () => Promise<T>): Promise<T> {
  const own = process.env.TAVREL_HOME!;
  const hold = (home: string) => {
    process.env.TAVREL_HOME = home;
    leaveDb();
    forgetDeviceKey();
    forgetHostTime();
  };
  const other = join(own, name);
  mkdirSync(other, { recursive: true });
  hold(other);
  try {
    return await work();
  } finally {
    hold(own);
  }
}
