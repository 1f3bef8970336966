import type { Row } from '@/lib/store/schema';
import { answer } from './host/handler';
import type { Host } from './host/host';
import { recordsOf } from './host/play';
import { writeRecords } from './host/records';

/** A farm of somebody else's on the service host, with the code for its staff. */
export function otherFarm(host: Host, name = 'Vale Farm') {
  const ask = (key: string | undefined, body: object) => {
    const { status, reply } = answer(host, '/api/sync', key, { ...body });
    if (status !== 200) throw new Error(JSON.stringify(reply));
    return reply as Record<string, string>;
  };
  const { deviceKey } = ask(undefined, { action: 'register' });
  const { joinCode = '' } = ask(deviceKey, { action: 'create', name });
  const shifts = () => recordsOf(host, joinCode, 'shifts');
  return {
    joinCode,
    workerCode: ask(deviceKey, { action: 'workerCode', joinCode }).workerCode!,
    shifts,
    /** Writes a shift as a phone of the farm would, over the one with the same id. */
    put: (shift: Partial<Row<'shifts'>>) => {
      const was = shifts().find(({ id }) => id === shift.id);
      writeRecords(host.db, joinCode, 'shifts', [{ id: 'shift', createdAt: '', approved: 1, ...was, ...shift }]);
    },
    close: () => ask(deviceKey, { action: 'closeFarm', joinCode }),
  };
}
