import { todayHere } from '@/lib/base/days';
import { watched } from '@/lib/base/watched';
import { arrival } from '@/lib/store/arrival';
import { follow } from '@/lib/store/follow';
import { animalsHere } from '@/lib/store/herd/animals';
import { forgetTag, listen, scaleState } from '@/lib/weighing/scales/scaleLink';
import { passTime, takeReading, takeTag, wake } from './fromScales';
import { keepScales, keepWeights, keptWeights, saveWeights, type Kept } from './keptWeights';
import { EMPTY, emptied, isLoaded, woken } from './onScales';
import { newSession, type Herd, type Session } from './session';

async function readHerd(): Promise<Herd> {
  const coming = await arrival(); // first: the last of them may arrive between
  return { animals: await animalsHere(), whole: !coming };
}

/** No animal is left on the scales for longer, in milliseconds. */
const LONGEST_STAND = 10 * 60_000;

/** The session as this phone has kept it, or a new one. */
export async function openSession(): Promise<Session> {
  const [herd, kept] = await Promise.all([readHerd(), keptWeights()]);
  return resumed(newSession(todayHere(), herd), kept, Date.now());
}

function resumed(session: Session, kept: Kept | null, now: number): Session {
  if (!kept) return session;
  const { day, weighed, scales: was } = kept;
  const stood = now - was.heardAt < LONGEST_STAND ? was : emptied(was);
  // Whoever stood there has to leave before another is weighed.
  const scales = woken({ ...EMPTY, ...stood, settled: true, missed: 0 }, now, scaleState().name);
  if (!weighed.length) return { ...session, scales };
  return { ...session, started: day === session.day, day, weighed, scales };
}

const SECOND = 1000;

/** Keeps a session going: what the scales send, and the herd as it changes, go into it, and what was weighed is kept. */
export function runSession(first: Session) {
  let session = first;
  const shown = watched(first);

  const change = (to: (now: Session) => Session) => {
    const was = session;
    session = to(was);
    // Scales send ten readings a second, of which the session's own screen shows nothing.
    if (isSeen(was, session)) shown.set(session);
    if (session.weighed !== was.weighed) void keep();
    if (session.started && !was.started) forgetTag(); // it was read too early to count
  };
  const keep = async () => {
    const isKept = await keepWeights(session).then(
      () => true,
      () => false,
    );
    change((now) => ({ ...now, isKept }));
  };

  const read = async () => {
    const herd = await readHerd().catch(() => null);
    change((now) => ({ ...now, herd: herd ?? { ...now.herd, whole: false } }));
    return !!herd;
  };
  const wakeUp = (name?: string) => change((now) => wake(now, Date.now(), name));

  let awakeAt = Date.now();
  /** No timer runs in an app that sleeps, and what the scales sent meanwhile may be the first thing that it hears. */
  const stayAwake = () => {
    const slept = Date.now() - awakeAt > 2 * SECOND;
    awakeAt = Date.now();
    if (slept) wakeUp();
    else if (scaleState().status === 'connected') change((now) => passTime(now, Date.now()));
  };

  return {
    shown,
    change,
    /** Until the function that it gives is called. */
    run() {
      forgetTag();
      const clock = setInterval(stayAwake, SECOND);
      const stops = [
        () => clearInterval(clock),
        follow(read)(),
        listen({
          onState: ({ name }) => wakeUp(name),
          onTag(tag) {
            stayAwake();
            change((now) => takeTag(now, tag));
          },
          onReading(reading) {
            stayAwake();
            change((now) => takeReading(now, reading, Date.now()));
          },
        }),
      ];
      return () => {
        stops.forEach((stop) => stop());
        // The animal that stands there may be unweighed: its weight mustn't be the next one's.
        if (isLoaded(session.scales) && !session.saving) keepScales(session).catch(() => {});
      };
    },
    /** Once it is saved nothing more counts: the session is over. */
    async save() {
      change((now) => ({ ...now, saving: true }));
      try {
        await saveWeights(session);
      } catch (error) {
        change((now) => ({ ...now, saving: false }));
        throw error;
      }
    },
  };
}
export type RunningSession = ReturnType<typeof runSession>;

const isSeen = (was: Session, now: Session) =>
  (Object.keys(now) as (keyof Session)[]).some((key) => key !== 'scales' && now[key] !== was[key]);
