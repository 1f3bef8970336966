import { router } from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { choose } from '@/lib/device/dialogs';
import type { Scans } from '@/lib/herd/scanned';
import { runSession } from '@/lib/weighing/runSession';
import { scaleState } from '@/lib/weighing/scaleLink';
import { begin, endSession, readTag, type Session } from '@/lib/weighing/session';
import { useManyScanned } from '@/ui/herd/useScanned';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useInFront } from '@/ui/kit/useInFront';
import { useWatchedPart } from '@/ui/kit/useWatched';
import { trySave } from '@/ui/trySave';
import { SetUp, type Ways } from './SetUp';
import { Weighing } from './Weighing';

/** Asks how the animals are weighed, takes their weights, and saves them all at once. */
export function WeighSession({ first }: { first: Session }) {
  const [running] = useState(() => runSession(first));
  const { shown, change, run, save } = running;
  const isStarted = useWatchedPart(shown, ({ started }) => started);
  const day = useWatchedPart(shown, (session) => session.day);
  useEffect(() => run(), [run]);

  const ways = useAnswers<Ways>(() => ({
    weights: scaleState().status === 'connected' ? 'scales' : 'hand',
    tags: 'hand',
  }));
  const takeScans = useCallback(
    ({ tags }: Scans) => {
      const tag = tags.at(-1);
      if (tag) change((now) => readTag(now, tag));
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
    const answer = shown.get().weighed.length ? await ask('Stop this session?', shown.get()) : THROW;
    if (answer === SAVE) await saveAll();
    if (answer === THROW) change(endSession);
  };

  // Weights kept from another day are settled first: those of today would get that day too.
  const settleOldOnes = useEffectEvent(async () => {
    if (first.started || !first.weighed.length) return;
    const answer = await ask(`Weights from ${fmtDate(first.day)}`, first);
    if (answer !== THROW) change(begin);
    if (answer === THROW || (answer === SAVE && (await trySave(save))))
      change((now) => ({ ...endSession(now), day: todayHere() }));
  });
  useEffect(() => void settleOldOnes(), []);

  if (isStarted) return <Weighing running={running} onStop={stop} onSave={saveAll} />;
  return (
    <SetUp
      day={day}
      onDay={(picked) => change((now) => ({ ...now, day: picked }))}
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
