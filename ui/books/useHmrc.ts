import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { arrivedUnseen, heard, NotKnown, sendToHmrc, whyUnheard, type Tax } from '@/lib/books/sending';
import { tell } from '@/lib/device/dialogs';

/** Asks what a screen shows, and shows each part as soon as it is there. Hand it a named function, or one of `useCallback`. */
type AskHmrc<Told> = (show: (part: Partial<Told>) => void) => Promise<unknown>;

/**
 * What the service host tells of HMRC: asked on each coming to the screen, while what was `told` before stays. `say` is
 * why the last asking failed. `send` sends something, as lib/books/sending.ts says.
 */
export function useHmrc<Told extends object>(tax: Tax, ask: AskHmrc<Told>) {
  const [told, setTold] = useState<Partial<Told>>({});
  const [say, setSay] = useState('');
  const last = useRef<Promise<Partial<Told>>>(undefined);

  const shown = useRef<Partial<Told>>({}); // `told`, for work that began before it changed
  const put = useCallback((now: Partial<Told>) => setTold((shown.current = now)), []);

  const load = useCallback(() => {
    setSay('');
    const now: Partial<Told> = {};
    const isLast = () => last.current === asked; // of askings that overlap, only the last one counts
    const asked: Promise<Partial<Told>> = Promise.resolve()
      .then(() =>
        ask((part) => {
          Object.assign(now, part);
          if (isLast()) put({ ...shown.current, ...part });
        }),
      )
      .then(() => {
        heard(tax);
        return now;
      });
    asked.catch((error: Error) => isLast() && setSay(whyUnheard(tax, error)));
    return (last.current = asked);
  }, [tax, ask, put]);

  useFocusEffect(useCallback(() => void load().catch(() => {}), [load]));

  /** Puts in what an action of the screen's own was told. */
  const keep = (part: Partial<Told>) => put({ ...shown.current, ...part });

  /** What is shown, once that is what was told last: it waits for an asking under way, and repeats one that failed. */
  const latest = async () => {
    await (last.current ?? load()).catch(load);
    return shown.current;
  };

  /** While it isn't known how things stand, nothing is shown that could be sent. */
  const send = async <Reply>(sendIt: () => Promise<Reply>, hasArrived: (now: Partial<Told>) => boolean | undefined) => {
    try {
      return await sendToHmrc(tax, { send: sendIt, load, hasArrived });
    } catch (error) {
      if (error instanceof NotKnown && !error.hasLooked) {
        put({});
        setSay(error.message);
      }
      throw error;
    }
  };

  /** Loads after something went. Where that fails nothing from before it is shown, which could be sent again. */
  const loadAnew = async () => {
    const asked = load();
    await asked.catch(() => {
      if (last.current !== asked) return;
      put({});
      setSay(arrivedUnseen(tax).message);
    });
  };

  return { told, say, load, loadAnew, keep, latest, send };
}

export type AtHmrc<Told extends object> = ReturnType<typeof useHmrc<Told>>;

/** Says why something didn't go to HMRC, or that nobody knows whether it did. */
export const tellNotSent = (error: unknown, title = 'Not sent') =>
  tell(
    error instanceof NotKnown ? 'It may have gone' : title,
    (error instanceof Error && error.message) || 'Nothing was sent to HMRC.',
  );
