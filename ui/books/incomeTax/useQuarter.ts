import { useRef, useState } from 'react';
import { dayWords } from '@/lib/books/dateWords';
import { HmrcSay } from '@/lib/books/hmrc';
import { itsaDraft, itsaSubmit, type ItsaQuarter } from '@/lib/books/incomeTax/itsa';
import { hasUpdate, type ItsaAtHmrc } from '@/lib/books/incomeTax/taxQuarters';
import { NotKnown } from '@/lib/books/sending';
import { tell } from '@/lib/device/dialogs';
import { tellFailure } from '@/ui/tellFailure';
import { tellNotSent, type AtHmrc } from '../useHmrc';
import type { Running } from './useRunning';

export type Draft = Awaited<ReturnType<typeof itsaDraft>>;
type Open = { end: string; draft?: Draft };

/** The quarter that stands open, with its figures once they are worked out, and its way to HMRC. */
export function useQuarter({ send, loadAnew }: AtHmrc<ItsaAtHmrc>, { run }: Running) {
  const [open, setOpen] = useState<Open>();
  const last = useRef<Open>(undefined);
  const put = (next?: Open) => setOpen((last.current = next));
  const close = ({ end }: ItsaQuarter) => last.current?.end === end && put();

  /** Only the figures asked for last are shown, and only where they were asked for. */
  const workOut = async ({ taxYear, end }: ItsaQuarter) => {
    const asked = last.current;
    const isOpen = () => last.current === asked;
    try {
      const draft = await itsaDraft(taxYear, end);
      if (isOpen()) put({ end, draft });
    } catch (error) {
      if (!isOpen()) return;
      put();
      throw error;
    }
  };

  const toggle = async (quarter: ItsaQuarter) => {
    if (last.current?.end === quarter.end) return put();
    put({ end: quarter.end });
    await workOut(quarter).catch((error) => tellFailure("Couldn't work it out", error));
  };

  const submit = (quarter: ItsaQuarter, { fingerprint }: Draft) =>
    run(quarter.end, async () => {
      const { taxYear, end } = quarter;
      try {
        const { now } = await send(
          () => itsaSubmit(taxYear, end, fingerprint),
          ({ obligations }) => hasUpdate(quarter, obligations),
        );
        close(quarter);
        await Promise.all([now ?? loadAnew(), tell('Sent to HMRC', `Your update to ${dayWords(end)} has gone.`)]);
      } catch (error) {
        const isOpen = last.current?.end === end;
        if (isOpen && error instanceof HmrcSay && error.code === 'changed') await workOut(quarter).catch(() => {});
        if (error instanceof NotKnown) close(quarter); // it isn't sent again by the next tap
        await tellNotSent(error);
      }
    });

  return { open, toggle, submit };
}
