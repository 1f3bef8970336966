import { Told } from '@/lib/device/dialogs';
import { isRefusedAs, mayHaveGone, Refused } from '@/lib/link/failures';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { bookHours, isNoWorker, myShifts, unbookHours, type StaffShift } from './worker';

/**
 * Hours must get to the farm once: booked twice, they are paid twice. When the answer to a booking gets lost, nothing but the
 * farm's list tells whether it arrived, and there it has an id that this phone doesn't know. So the phone keeps each booking
 * until it is known to be there, with the ids that were listed before it was sent: what came since and says the same is it.
 */
export type Booking = { workedOn: string; hours: number; note: string };

/** `before` is missing while it was never sent. */
type Kept = Booking & { before?: string[] };

const keep = (booking: Kept) => setMeta('booking', booking);

/** The hours that were entered last, while they aren't known to be with the farm. */
export const keptBooking = async () => (await meta('booking')) as Kept | null;

export const isSameBooking = (one: Booking, other: Booking) =>
  one.workedOn === other.workedOn &&
  Math.abs(one.hours - other.hours) < 0.01 && // the service host may keep two decimals
  one.note.trim() === other.note.trim();

/** Those that came since the booking was sent and say the same; one that the farm approved comes first. */
const comeSince = ({ before, ...booking }: Kept, shifts: readonly StaffShift[]) =>
  shifts
    .filter(({ id }) => before && !before.includes(id))
    .filter(({ worked_on, hours, note }) => isSameBooking(booking, { workedOn: worked_on, hours, note: note ?? '' }))
    .sort((a, b) => Number(!!b.approved) - Number(!!a.approved));

type Found = { shifts: StaffShift[]; arrived?: Booking };
export type Look = () => Promise<Found>;

/**
 * Reads the farm's list, and lets go of the kept booking if it has arrived. Where a connection breaks, phones and browsers
 * send a request again by themselves: what that booked more than once is taken back.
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
  await removeMeta('booking');
  return { shifts: shifts.filter((shift) => !doubles.includes(shift)), arrived: kept };
}

/**
 * Books hours. If the ones before turn out to have arrived after all, it gives those and books nothing: they may be the same.
 * It fails with what to tell the worker. `look` is `findShifts`, or shows what that finds as well.
 */
export async function putDown(booking: Booking, look: Look = findShifts): Promise<Booking | undefined> {
  const last = await keptBooking();
  if (!last?.before) await keep(booking);
  try {
    const { shifts } = await look();
    if (last?.before && !(await keptBooking())) return last; // found just now, by this look or by another
    await keep({ ...booking, before: shifts.map(({ id }) => id) });
    await send(booking, look);
  } catch (error) {
    throw toTell(error, !!(await keptBooking())?.before);
  }
}

async function send(booking: Booking, look: Look) {
  const { workedOn, hours, note } = booking;
  const error = await bookHours(workedOn, hours, note).then(
    () => null,
    (reason: Error) => reason,
  );
  if (error && !mayHaveGone(error)) {
    await keep(booking);
    throw error;
  }
  await look().catch(() => {});
  if (error && (await keptBooking())) throw error;
  await removeMeta('booking');
}

export const LET_GO = 'This phone is no longer on the farm. Ask the boss for a new code.';
const NOT_YET = "You can't book hours for a day that hasn't happened yet.";

function toTell(error: unknown, mayBeThere: boolean) {
  if (isNoWorker(error)) return new Told("Didn't save", LET_GO);
  if (isRefusedAs(error, 'hasn')) return new Told("Didn't save", NOT_YET);
  if (mayBeThere)
    return new Told(
      'No answer',
      'Your hours may be down already. Try again when you have bars: Tavrel looks first whether they are.',
    );
  return new Told("Didn't save", 'Needs signal. Try again when you have bars — nothing was lost.');
}
