import { Told } from '@/lib/device/dialogs';
import { isRefusedAs, mayHaveGone } from '@/lib/link/failures';
import { write, type Db } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { bookHours, isNoWorker, myShifts, type StaffShift } from './worker';

/**
 * Hours must get to the farm once: booked twice, they are paid twice. The service host has no other sign of a booking than
 * what stands in it. So one is kept on this phone until it is known to be there, with the ids of those that were there
 * before it was sent; one that has come since and says the same is this one.
 */
export type Booking = { workedOn: string; hours: number; note: string };

/** `before` is there once it was sent, and got no answer so far. */
type Kept = Booking & { before?: string[] };

/** The hours that were entered last and aren't known to be with the farm. */
export const keptBooking = async (open?: Db) => (await meta('booking', open)) as Kept | null;

const keep = (booking: Kept) => setMeta('booking', booking);

const tidy = (note?: string | null) => (note ?? '').trim();

export const isSameBooking = (one: Booking, other: Booking) =>
  one.workedOn === other.workedOn &&
  Math.abs(one.hours - other.hours) < 0.01 && // the service host may keep two decimals
  tidy(one.note) === tidy(other.note);

const hasCome = (kept: Kept | null, shifts: readonly StaffShift[]) =>
  !!kept?.before &&
  shifts.some(
    ({ id, worked_on, hours, note }) =>
      !kept.before!.includes(id) && isSameBooking(kept, { workedOn: worked_on, hours, note: tidy(note) }),
  );

/** The hours that are with the farm, and those among them that had no answer until now. */
export async function findShifts(): Promise<{ shifts: StaffShift[]; arrived?: Booking }> {
  const shifts = await myShifts();
  const arrived = await write(async (db) => {
    const kept = await keptBooking(db);
    if (!hasCome(kept, shifts)) return undefined;
    await removeMeta('booking', db);
    return kept!;
  });
  return { shifts, arrived };
}

/**
 * Books hours, unless some that were sent before turn out to have arrived: then it gives those, and books nothing. It fails
 * with what to tell the worker.
 */
export async function putDown(booking: Booking): Promise<Booking | undefined> {
  const last = await keptBooking();
  if (!last?.before) await keep(booking);
  const { shifts, arrived } = await findShifts().catch((error) => fail(error, !!last?.before));
  if (arrived) return arrived;

  const isTried = !!last?.before && isSameBooking(last, booking);
  await keep({ ...booking, before: shifts.map(({ id }) => id) });
  try {
    await bookHours(booking.workedOn, booking.hours, booking.note);
  } catch (error) {
    const mayBeThere = mayHaveGone(error);
    if (mayBeThere && (await findShifts().catch(() => null))?.arrived) return undefined;
    // That it didn't go this time says nothing of the time before.
    if (!mayBeThere && !isTried) await keep(booking).catch(() => {});
    fail(error, mayBeThere || isTried);
  }
  await removeMeta('booking').catch(() => {}); // else the next look finds it there
  return undefined;
}

export const LET_GO = 'This phone is no longer on the farm. Ask the boss for a new code.';
const NOT_YET = "You can't book hours for a day that hasn't happened yet.";

function fail(error: unknown, mayBeThere: boolean): never {
  if (isNoWorker(error)) throw new Told("Didn't save", LET_GO);
  if (isRefusedAs(error, 'hasn')) throw new Told("Didn't save", NOT_YET);
  if (mayBeThere)
    throw new Told(
      'No answer',
      'Your hours may be down already. Try again when you have bars: Tavrel looks first whether they are.',
    );
  throw new Told("Didn't save", 'Needs signal. Try again when you have bars — nothing was lost.');
}
