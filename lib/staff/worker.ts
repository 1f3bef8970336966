import { isDay } from '@/lib/base/days';
import { isNumber, isObject } from '@/lib/base/json';
import { textIn } from '@/lib/base/shape';
import { watched } from '@/lib/base/watched';
import type { Action, Ask } from '@/lib/link/actions';
import { call } from '@/lib/link/call';
import { isRefusedAs, NoAnswer } from '@/lib/link/failures';
import type { Limits } from '@/lib/link/request';
import { remindAnew } from '@/lib/link/sync/sync';
import { write, type Db } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';

declare module '@/lib/link/actions' {
  interface SyncActions {
    workerJoin: { ask: { workerCode: string; name: string }; reply: { worker?: string; farm?: string } };
    workerLeave: { ask: object; reply: object };
    workerShifts: { ask: object; reply: { shifts?: StaffShift[] } };
    workerAddShift: { ask: { workedOn: string; hours: number; note?: string }; reply: object };
    workerDeleteShift: { ask: { id: string }; reply: object };
  }
}

/** Hours that this phone booked, as the service host lists them. */
export type StaffShift = { id: string; worked_on: string; hours: number; note?: string | null; approved?: unknown };

/** Whether this phone joined a farm as staff: it puts down hours and holds no records. */
export const isWorkerPhone = async () => (await meta('role')) === 'worker';

/** The same for the app's layout, which draws the worker's screen alone on such a phone. */
export const staffPhone = watched(false);
export const loadRole = async () => staffPhone.set(await isWorkerPhone());

export const workerName = () => meta('workerName');
export const workerFarm = () => meta('workerFarm');

/**
 * The service host knows a worker by the phone's key alone. A request without one would be answered "Not a worker", as if
 * the farm had let the phone go, so none leaves without.
 */
const staffCall = <A extends Action>(action: A, fields?: Ask<A>, limits?: Limits) =>
  call({ action, ...fields } as unknown as { action: A } & Ask<A>, { keyless: false, ...limits });

/** Whether the farm no longer has this phone among its staff. */
export const isNoWorker = (error: unknown) => isRefusedAs(error, 'Not a worker');

/** Makes this phone a worker's on the farm with that staff code. */
export async function joinAsWorker(code: string, name: string): Promise<{ farm: string }> {
  const workerCode = code.trim().toUpperCase();
  const reply = await staffCall('workerJoin', { workerCode, name: name.trim() });
  const [worker, farm = ''] = [textIn(reply.worker), textIn(reply.farm)];
  await write(async (db) => {
    await forgetWork(db);
    await setMeta('role', 'worker', db);
    await setMeta('workerName', worker ?? name.trim(), db);
    await setMeta('workerFarm', farm, db);
  });
  changeRole(true);
  return { farm };
}

/** Makes it an ordinary phone again. One that the farm has let go meanwhile has nobody left to tell. */
export async function leaveWorker(): Promise<void> {
  await staffCall('workerLeave').catch((error) => {
    if (!isNoWorker(error)) throw error;
  });
  await write(forgetWork);
  changeRole(false);
}

function changeRole(isStaff: boolean) {
  staffPhone.set(isStaff);
  remindAnew();
}

async function forgetWork(db: Db) {
  for (const key of ['role', 'workerName', 'workerFarm', 'booking', 'booked'] as const) await removeMeta(key, db);
}

/** All hours that this phone booked, in the order that the service host gives. */
export async function myShifts(): Promise<StaffShift[]> {
  const { shifts = [] } = await staffCall('workerShifts', {}, { seconds: 20 }); // hours to put down wait for it
  if (!Array.isArray(shifts)) throw new NoAnswer(); // no list is no sign that there are none
  return shifts.filter(isShift);
}

const isShift = (entry: Partial<StaffShift>) =>
  isObject(entry) && typeof entry.id === 'string' && isDay(entry.worked_on) && isNumber(entry.hours);

/** Books hours. One that got no answer may be there all the same: `putDown` looks first. */
export async function bookHours(workedOn: string, hours: number, note = ''): Promise<void> {
  const written = note.trim();
  await staffCall('workerAddShift', { workedOn, hours, ...(written && { note: written }) });
}

/** Takes back hours that the farm hasn't approved yet. */
export const unbookHours = async (id: string): Promise<void> => void (await staffCall('workerDeleteShift', { id }));
