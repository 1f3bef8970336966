import { router } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { choose } from '@/lib/device/dialogs';
import type { Scans } from '@/lib/herd/scanned';
import { runSession } from '@/lib/weighing/runSession';
import { scaleState } from '@/lib/weighing/scaleLink';
import { begin, endSession, find, type Session } from '@/lib/weighing/session';
import { useManyScanned } from '@/ui/herd/useScanned';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useInFront } from '@/ui/kit/useInFront';
import { useWatched } from '@/ui/kit/useWatched';
import { trySave } from '@/ui/trySave';
import { SetUp, type Ways } from './SetUp';
import { Weighing } from './Weighing';

/** Asks how the animals are weighed, takes their weights, and saves them all at once. */
export function WeighSession({ first }: { first: Session }) {
  const [{ shown, change, run, save }] = useState(() => runSession(first));
  const session = useWatched(shown);
  useEffect(() => run(), [run]);

  const ways = useAnswers<Ways>(() => ({
    weights: scaleState().status === 'connected' ? 'scales' : 'hand',
    tags: 'hand',
  }));
  const takeScans = useCallback(
    ({ tags }: Scans) => {
      const tag = tags.at(-1);
      if (tag) change((now) => find(now, tag));
    },
    [change],
  );
  useManyScanned('weigh-session', takeScans);

  const inFront = useInFront();
  const saveAll = async () => {
    if (!(await trySave(save))) return;
    await inFront();
    router.back();
  };

  const stop = async () => {
    const answer = session.weighed.length ? await ask('Stop this session?', session) : THROW;
    if (answer === SAVE) await saveAll();
    if (answer === THROW) change(endSession);
  };

  // Weights kept from another day are settled first: those of today would get that day too.
  const settleOldOnes = useEffectEvent(async () => {
    if (session.started || !session.weighed.length) return;
    const answer = await ask(`Weights from ${fmtDate(session.day)}`, session);
    if (answer !== THROW) change(begin);
    if (answer === THROW || (answer === SAVE && (await trySave(save))))
      change((now) => ({ ...endSession(now), day: todayHere() }));
  });
  useEffect(() => void settleOldOnes(), []);

  if (session.started) return <Weighing session={session} change={change} onStop={stop} onSave={saveAll} />;
  return (
    <SetUp
      day={session.day}
      onDay={(day) => change((now) => ({ ...now, day }))}
      ways={ways}
      onStart={() => change(begin)}
    />
  );
}

const SAVE = 'Save them';
const THROW = 'Throw them away';

const ask = (title: string, { weighed }: Session) =>
  choose(title, `${weighed.length} weighed and not saved yet.`, [
    { label: 'Keep weighing', style: 'cancel' },
    SAVE,
    { label: THROW, style: 'destructive' },
  ]);
