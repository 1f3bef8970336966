import { useMemo, useState } from 'react';
import type { YearEndStatus } from '@/lib/books/incomeTax/itsa';
import {
  answersTold,
  askYearEnd,
  changesLeft,
  type StepAnswers,
  type StepName,
  unsentAnswers,
  type YearEndAtHmrc,
} from '@/lib/books/incomeTax/yearEndSteps';
import { NotKnown } from '@/lib/books/sending';
import { tell, Told } from '@/lib/device/dialogs';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { tellNotSent, useHmrc } from '../useHmrc';
import { useRunning } from './useRunning';
import { useTax } from './useTax';

/** A tax year's end: how far it has come, the farmer's answers, the steps, and the tax that follows from them. */
export function useYearEnd(taxYear: string) {
  const hmrc = useHmrc<YearEndAtHmrc>(
    'income tax',
    useMemo(() => askYearEnd(taxYear), [taxYear]),
  );
  const running = useRunning();
  const tax = useTax(taxYear, hmrc, running);
  const { told, load, loadAnew, send } = hmrc;

  // What was typed or picked and hasn't gone yet stays, whatever comes from HMRC.
  const [changed, setChanged] = useState<Partial<StepAnswers>>({});
  const answers = { ...answersTold(told.year ?? {}), ...changed };
  const answer = (more: Partial<StepAnswers>) => setChanged((was) => ({ ...was, ...more }));
  useAskToLeave(unsentAnswers(told.year ?? {}, changed).length > 0);

  /** Sends a step. `hasArrived` sees from how the year stands whether HMRC has it. */
  const sendStep = (step: StepName, sendIt: () => Promise<unknown>, hasArrived: (now: YearEndStatus) => boolean) =>
    running.run(step, async () => {
      tax.drop();
      try {
        const { now } = await send(sendIt, ({ year }) => year && hasArrived(year));
        if (!now) await loadAnew();
        setChanged((was) => changesLeft(was, step, answers));
      } catch (error) {
        if (error instanceof Told) return tell(...error.words); // an answer that can't be sent
        await Promise.all([error instanceof NotKnown || load().catch(() => {}), tellNotSent(error)]);
      }
    });

  return { taxYear, ...hmrc, running, tax, changed, answers, answer, sendStep };
}

export type YearEnd = ReturnType<typeof useYearEnd>;

/** For what is drawn once the year is known. */
export type StepProps = { yearEnd: YearEnd; year: YearEndStatus };
