import { isDay } from '@/lib/base/days';
import { isNumber } from '@/lib/base/json';
import { Refused } from '@/lib/link/failures';
import { nowIso } from '@/lib/store/ids';
import type { Row } from '@/lib/store/schema';
import { farmOf, known } from '../asker';
import { first, newKey, type Actions, type Asker, type Host } from '../host';
import { recordsOf, timeOf } from '../play';
import { forget, writeRecords } from '../records';

/**
 * What a worker's phone may ask. It is no phone of the farm, which may well have a farm of its own: of the one that it works
 * for it gets the hours that it booked under its worker's name, and nothing else.
 */
export const staff: Actions<'workerJoin' | 'workerLeave' | 'workerShifts' | 'workerAddShift' | 'workerDeleteShift'> = {
  workerJoin: (host, { workerCode, name }, from) => {
    const phone = known(from.phone);
    const farm = first<{ code: string }>(host.db, 'SELECT code FROM farms WHERE workerCode = ?', String(workerCode));
    if (!farm) throw new Refused(404, { error: 'That code does not match a farm' });
    const typed = String(name).trim().replace(/\s+/g, ' ');
    if (!typed) throw new Refused(400, { error: 'A worker needs a name' });
    const worker = nameOnFarm(host, farm.code, typed);
    host.db.prepare('INSERT OR REPLACE INTO workers VALUES (?, ?, ?)').run(phone, farm.code, worker);
    return { worker, farm: nameOf(host, farm.code) };
  },
  workerLeave: (host, _, from) => {
    workerAt(host, from);
    host.db.prepare('DELETE FROM workers WHERE phone = ?').run(from.phone!);
    return {};
  },
  workerShifts: (host, _, from) => ({
    shifts: bookedBy(workerAt(host, from), host)
      .sort(latestFirst)
      .map(({ id, workedOn, hours, note, approved }) => ({ id, worked_on: workedOn, hours, note, approved })),
  }),
  workerAddShift: (host, { workedOn, hours, note }, from) => {
    const { farm, name, phone } = workerAt(host, from);
    if (!isDay(workedOn) || !isNumber(hours) || hours <= 0 || hours > 24)
      throw new Refused(400, { error: 'Those are no hours of a day' });
    if (workedOn > dayOnFarm(host)) throw new Refused(400, { error: "That day hasn't happened yet" });
    const shift = {
      id: newKey(),
      worker: name,
      workedOn,
      hours,
      rate: lastRate(host, farm, name),
      createdAt: nowIso(),
    };
    const sent = { submittedBy: String(phone), source: 'worker', approved: 0, note: note?.trim() || null };
    writeRecords(host.db, farm, 'shifts', [{ ...shift, ...sent }]);
    return {};
  },
  workerDeleteShift: (host, { id }, from) => {
    const worker = workerAt(host, from);
    const shift = recordsOf(host, worker.farm, 'shifts').find((row) => row.id === id);
    if (!shift) return {}; // it was taken back before, and the answer was lost
    if (!isOf(worker, shift)) throw new Refused(403, { error: 'Those are not your hours' });
    if (shift.approved) throw new Refused(409, { error: 'Those hours are approved' });
    forget(host.db, worker.farm, [{ table: 'shifts', id }]);
    return {};
  },
};

type Worker = { phone: number; farm: string; name: string };
type Shift = Row<'shifts'>;

function workerAt(host: Host, { phone }: Asker) {
  const worker = first<Worker>(host.db, 'SELECT * FROM workers WHERE phone = ?', phone ?? null);
  if (!worker) throw new Refused(403, { error: 'Not a worker' });
  return worker;
}

/** A phone that was handed on shows the next worker nothing of the last one's. */
const isOf = ({ phone, name }: Worker, { submittedBy, worker }: Shift) =>
  submittedBy === String(phone) && worker === name;

const bookedBy = (worker: Worker, host: Host) =>
  recordsOf(host, worker.farm, 'shifts').filter((shift) => isOf(worker, shift));

const latestFirst = (a: Shift, b: Shift) =>
  b.workedOn.localeCompare(a.workedOn) || b.createdAt.localeCompare(a.createdAt);

/** The farm tells its workers apart by the letter, and a thumb on a phone doesn't. */
const nameOnFarm = (host: Host, farm: string, typed: string) =>
  recordsOf(host, farm, 'shifts').find(({ worker }) => worker.toLowerCase() === typed.toLowerCase())?.worker ?? typed;

/** What the worker was paid last: approving the hours asks for no rate. */
const lastRate = (host: Host, farm: string, name: string) =>
  recordsOf(host, farm, 'shifts')
    .filter(({ worker, rate }) => worker === name && rate != null)
    .sort(latestFirst)[0]?.rate ?? null;

const nameOf = (host: Host, farm: string) =>
  first<{ value: string }>(host.db, "SELECT value FROM settings WHERE farm = ? AND key = 'farmName'", farm)?.value ||
  farmOf(host, farm).name;

const calendar = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Europe/London' });

/** The day on the farm, written as days are: in summer it begins an hour before the one that the records go by. */
const dayOnFarm = (host: Host) => calendar.format(timeOf(host));
