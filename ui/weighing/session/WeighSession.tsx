import { router } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { todayHere } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { choose } from '@/lib/device/dialogs';
import type { Scans } from '@/lib/herd/tags/scanned';
import { scaleState } from '@/lib/weighing/scales/scaleLink';
import { runSession, type RunningSession } from '@/lib/weighing/session/runSession';
import { begin, endSession, readTag, type Session } from '@/lib/weighing/session/session';
import { useManyScanned } from '@/ui/herd/tags/useScanned';
import { useAnswers } from '@/ui/kit/useAnswers';
import { useInFront } from '@/ui/kit/useInFront';
import { useWatchedPart } from '@/ui/kit/useWatched';
import { trySave } from '@/ui/trySave';
import { useFollowed } from '@/ui/useRecords';
import { SetUp, type Ways } from './SetUp';
import { Weighing } from './Weighing';

/** Asks how the animals are weighed, takes their weights, and saves them all at once. */
export function WeighSession({ first }: { first: Session }) {
  const [running] = useState(() => runSession(first));
  const { shown, change, run, save } = running;
  const isStarted = useWatchedPart(shown, ({ started }) => started);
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

  const today = useRef(first.day);
  const beginDay = useCallback(async () => {
    const ended = today.current;
    today.current = todayHere();
    if (today.current !== ended) void settle(running, ended);
    return true;
  }, [running]);
  useFollowed(beginDay);

  if (isStarted) return <Weighing running={running} onStop={stop} onSave={saveAll} />;
  return <SetUp running={running} ways={ways} onStart={() => change(begin)} />;
}

/** Weights of a day that has ended are settled first: those of today would get that day too. */
async function settle({ shown, change, save }: RunningSession, ended: string) {
  const { day, weighed, started } = shown.get();
  if (day !== ended) return; // the farmer picked another
  if (!weighed.length) return change((now) => ({ ...now, day: todayHere() }));
  const answer = await ask(`Weights from ${fmtDate(day)}`, shown.get());
  if (answer !== THROW && !started) change(begin);
  if (answer === THROW || (answer === SAVE && (await trySave(save))))
    change((now) => ({ ...endSession(now), day: todayHere() }));
}

const SAVE = 'Save them';
const THROW = 'Throw them away';

const ask = (title: string, { weighed }: Session) =>
  choose(title, `${weighed.length} weighed and not saved yet.`, [
    { label: 'Keep weighing', style: 'cancel' },
    SAVE,
    { label: THROW, style: 'destructive' },
  ]);
