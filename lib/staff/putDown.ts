import { isSame } from '@/lib/base/same';
import { Told } from '@/lib/device/dialogs';
import { isRefusedAs, mayHaveGone, Refused } from '@/lib/link/failures';
import { write, type Db } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { bookHours, isNoWorker, myShifts, unbookHours, type StaffShift } from './worker';

/**
 * Hours must get to the farm once: booked twice, they are paid twice. The service host has no other sign of a booking than
 * what stands in it. So one is kept on this phone until it is known to be there, with the ids of those that were there
 * before it was sent; one that has come since and says the same is this one.
 */
export type Booking = { workedOn: string; hours: number; note: string };

/** `before` is there once it was sent. One that is `booked` got its answer, and may only be there more than once. */
type Kept = Booking & { before?: string[]; booked?: true };

const keptBooking = async (open?: Db) => (await meta('booking', open)) as Kept | null;

/** The hours that were entered last, while they aren't known to be with the farm. */
export async function openBooking() {
  const kept = await keptBooking();
  return kept?.booked ? null : kept;
}

const keep = (booking: Kept) => setMeta('booking', booking);

const tidy = (note?: string | null) => (note ?? '').trim();

export const isSameBooking = (one: Booking, other: Booking) =>
  one.workedOn === other.workedOn &&
  Math.abs(one.hours - other.hours) < 0.01 && // the service host may keep two decimals
  tidy(one.note) === tidy(other.note);

/** Those that came since the hours were sent and say the same; one that is approved comes first. */
const comeSince = ({ before, ...kept }: Kept, shifts: readonly StaffShift[]) =>
  shifts
    .filter(({ id }) => before && !before.includes(id))
    .filter(({ worked_on, hours, note }) => isSameBooking(kept, { workedOn: worked_on, hours, note: tidy(note) }))
    .sort((a, b) => Number(!!b.approved) - Number(!!a.approved));

type Found = { shifts: StaffShift[]; arrived?: Booking };
export type Look = () => Promise<Found>;

/**
 * The hours that are with the farm, and those among them of which it wasn't known until now. Where the connection breaks, a
 * browser sends a request again by itself: what it booked more than once is taken back.
 */
export async function findShifts(): Promise<Found> {
  const shifts = await myShifts();
  const kept = await keptBooking();
  const [one, ...doubles] = kept ? comeSince(kept, shifts) : [];
  if (!kept || !one) return { shifts };
  for (const { id } of doubles)
    await unbookHours(id).catch((error) => {
      if (!(error instanceof Refused)) throw error; // the next look goes on with it
    });
  await drop(kept);
  return { shifts: shifts.filter((shift) => !doubles.includes(shift)), arrived: kept.booked ? undefined : kept };
}

/** Lets go of hours that are with the farm, unless others were entered meanwhile. */
const drop = (booking: Kept) =>
  write(async (db) => {
    if (isSame(await keptBooking(db), booking)) await removeMeta('booking', db);
  });

/**
 * Books hours, unless some that were sent before turn out to have arrived: then it gives those, and books nothing. It looks
 * before and after, by a function that may show what it finds, and fails with what to tell the worker.
 */
export async function putDown(booking: Booking, look: Look = findShifts): Promise<Booking | undefined> {
  const last = await keptBooking();
  const isOpen = !!last?.before && !last.booked;
  if (!last?.before) await keep(booking);
  const { shifts } = await look().catch(async (error) => {
    if (!isOpen) await keep(booking);
    return fail(error, isOpen);
  });
  if (isOpen && !(await openBooking())) return last; // found just now, by this look or by another

  const isTried = isOpen && isSameBooking(last, booking);
  const sent = { ...booking, before: shifts.map(({ id }) => id) };
  await keep(sent);
  try {
    await bookHours(booking.workedOn, booking.hours, booking.note);
  } catch (error) {
    const mayBeThere = mayHaveGone(error);
    if (mayBeThere) await look().catch(() => {});
    if (!(await openBooking())) return undefined;
    // That it didn't go this time says nothing of the time before.
    if (!mayBeThere && !isTried) await keep(booking).catch(() => {});
    fail(error, mayBeThere || isTried);
  }
  await look().catch(() => keep({ ...sent, booked: true }).catch(() => {})); // the next look sees to doubles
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
