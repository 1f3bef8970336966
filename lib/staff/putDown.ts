import { Told } from '@/lib/device/dialogs';
import { isRefusedAs, mayHaveGone, Refused } from '@/lib/link/failures';
import { oneByOne } from '@/lib/link/oneByOne';
import { write } from '@/lib/store/db';
import { meta, removeMeta, setMeta } from '@/lib/store/meta';
import { hoursLine } from './myHours';
import { bookHours, isNoWorker, myShifts, unbookHours, type StaffShift } from './worker';

/**
 * Hours must get to the farm once: booked twice, they are paid twice. When the answer to a booking gets lost, nothing but the
 * farm's list tells whether it arrived, and there it has an id that this phone doesn't know. So the phone keeps each booking
 * until it is known to be there, with the ids that were listed before it was sent: what came since and says the same is it.
 */
export type Booking = { workedOn: string; hours: number; note: string };

/** `before` is missing while it was never sent. */
export type Kept = Booking & { before?: string[] };

const keep = (booking: Kept) => setMeta('booking', booking);

/** The hours that were put down last, while they aren't known to be with the farm. */
export const keptBooking = async () => (await meta('booking')) as Kept | null;

/** Yesterday — 9 hours aren't with the farm yet. */
export const notDown = ({ workedOn, hours, before }: Kept, today: string) =>
  `${hoursLine(workedOn, hours, today)} ${before ? 'may not be' : "aren't"} with the farm yet.`;

/** The farm has them, or may have, and maybe more than once: that shows when its list is next read. Others take their place. */
const setAside = (sent: Kept, others?: Booking) =>
  write(async (db) => {
    await setMeta('booked', sent, db);
    await (others ? setMeta('booking', others, db) : removeMeta('booking', db));
  });

/** Lets go of a booking, unless another has taken its place meanwhile. */
const letGo = (key: 'booking' | 'booked', gone: Kept) =>
  write(async (db) => {
    if (JSON.stringify(await meta(key, db)) === JSON.stringify(gone)) await removeMeta(key, db);
  });

export const isSameBooking = (one: Booking, other: Booking) =>
  one.workedOn === other.workedOn &&
  Math.abs(one.hours - other.hours) < 0.01 && // the service host may keep two decimals
  one.note.trim() === other.note.trim();

/**
 * Those that came since the booking was sent and say the same, but for the hours or the day, which the farm may have set right
 * meanwhile. What the farm has touched comes first, and what it approved before all.
 */
function comeSince({ before, ...booking }: Kept, shifts: readonly StaffShift[]) {
  const asBooked = ({ worked_on: workedOn, hours, note }: StaffShift) => ({ workedOn, hours, note: note ?? '' });
  const isIt = (shift: StaffShift) => {
    const { workedOn, hours, note } = asBooked(shift);
    return (
      isSameBooking(booking, { ...booking, workedOn, note }) || isSameBooking(booking, { ...booking, hours, note })
    );
  };
  const touched = (shift: StaffShift) => Number(!isSameBooking(booking, asBooked(shift))) + (shift.approved ? 2 : 0);
  return shifts
    .filter((shift) => before && !before.includes(shift.id) && isIt(shift))
    .sort((a, b) => touched(b) - touched(a));
}

type Found = { shifts: StaffShift[]; arrived?: Booking };
export type Look = () => Promise<Found>;

/**
 * Reads the farm's list, and lets go of the kept booking if it has arrived. Where a connection breaks, phones and browsers
 * send a request again by themselves: what that booked more than once is unbooked. One look waits for another, or it
 * would take new hours for a double of those that the other has just found.
 */
export const findShifts = oneByOne(async (): Promise<Found> => {
  const kept = await keptBooking();
  const booked = (await meta('booked')) as Kept | null;
  const shifts = await myShifts(); // asked for last: it tells of what was sent by now
  const sent = booked ?? kept;
  const [one, ...doubles] = sent ? comeSince(sent, shifts) : [];
  const unbooked: StaffShift[] = [];
  for (const double of doubles)
    await unbookHours(double.id).then(
      () => unbooked.push(double),
      (error) => {
        if (!(error instanceof Refused)) throw error; // the next look goes on with it
      },
    );
  const found = { shifts: shifts.filter((shift) => !unbooked.includes(shift)) };
  if (booked) await letGo('booked', booked);
  if (booked || !kept || !one) return found;
  await letGo('booking', kept);
  return { ...found, arrived: kept };
});

/**
 * Books hours. If the ones before turn out to have arrived after all, it gives those and books nothing: they may be the same.
 * It fails with what to tell the worker. `look` is `findShifts`, or shows what that finds as well.
 */
export async function putDown(booking: Booking, look: Look = findShifts): Promise<Booking | undefined> {
  const last = await keptBooking();
  const isFound = async () => !!last?.before && !(await keptBooking()); // just now, by this look or by another
  if (!last?.before) await keep(booking);
  try {
    const { shifts } = await look().catch(async (error) => {
      if (last?.before && last.workedOn !== booking.workedOn) await setAside(last, booking); // nothing else holds these
      throw error;
    });
    if (await isFound()) return last!;
    const sent = { ...booking, before: shifts.map(({ id }) => id) };
    await keep(sent);
    await send(sent, look);
  } catch (error) {
    if (await isFound()) return last!;
    throw toTell(error, !!(await keptBooking())?.before);
  }
}

async function send({ before, ...booking }: Kept, look: Look) {
  const { workedOn, hours, note } = booking;
  const error = await bookHours(workedOn, hours, note).then(
    () => null,
    (reason: Error) => reason,
  );
  if (!error) await setAside({ ...booking, before });
  else if (!mayHaveGone(error)) {
    await keep(booking);
    throw error;
  }
  await look().catch(() => {});
  if (error && (await keptBooking())) throw error;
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
