import { todayHere } from '@/lib/base/days';
import { watched } from '@/lib/base/watched';
import { arrival } from '@/lib/store/arrival';
import { follow } from '@/lib/store/follow';
import { animalsHere } from '@/lib/store/herd/animals';
import { forgetTag, listen } from '@/lib/weighing/scales/scaleLink';
import { takeReading, takeTag } from './fromScales';
import { keepWeights, keptWeights, saveWeights, type Kept } from './keptWeights';
import { newSession, type Herd, type Session } from './session';

async function readHerd(): Promise<Herd> {
  const coming = await arrival(); // first: the last of them may arrive between
  return { animals: await animalsHere(), whole: !coming };
}

/** The session as this phone has kept it, or a new one. */
export async function openSession(): Promise<Session> {
  const [herd, kept] = await Promise.all([readHerd(), keptWeights()]);
  return resumed(newSession(todayHere(), herd), kept);
}

function resumed(session: Session, kept: Kept | null): Session {
  const { day = '', weighed = [], tagsRead = null } = kept ?? {};
  if (!weighed.length) return { ...session, tagsRead };
  return { ...session, started: day === session.day, day, weighed, tagsRead };
}

/** Keeps a session going: what the scales send, and the herd as it changes, go into it, and what was weighed is kept. */
export function runSession(first: Session) {
  let session = first;
  const shown = watched(first);

  const change = (to: (now: Session) => Session) => {
    const was = session;
    session = to(was);
    // Scales send ten readings a second, of which the session's own screen shows nothing.
    if (isSeen(was, session)) shown.set(session);
    const isNews = session.weighed !== was.weighed || session.tagsRead !== was.tagsRead;
    if (isNews && !session.saving) void keep(); // else what is saved by then would be there to save again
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

  return {
    shown,
    change,
    /** Until the function that it gives is called. */
    run() {
      forgetTag();
      const stops = [
        follow(read)(),
        listen({
          onTag: (tag) => change((now) => takeTag(now, tag, Date.now())),
          onReading: (reading) => change((now) => takeReading(now, reading, Date.now())),
        }),
      ];
      return () => stops.forEach((stop) => stop());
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
