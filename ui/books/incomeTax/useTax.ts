import { useRef, useState } from 'react';
import { itsaCalc, itsaFinal, type ItsaCalculation } from '@/lib/books/incomeTax/itsa';
import { hasReturn, type YearEndAtHmrc } from '@/lib/books/incomeTax/yearEndSteps';
import { NotKnown } from '@/lib/books/sending';
import { tell } from '@/lib/device/dialogs';
import { tellFailure } from '@/ui/tellFailure';
import { tellNotSent, type AtHmrc } from '../useHmrc';
import type { Running } from './useRunning';

/** HMRC's calculation of a tax year, the farmer's declaration that it is right, and the return. */
export function useTax(taxYear: string, { told, load, loadAnew, send }: AtHmrc<YearEndAtHmrc>, { run }: Running) {
  const [calculation, setCalculation] = useState<ItsaCalculation>();
  const [declared, declare] = useState<string>(); // the very words that were ticked
  const { year, declaration } = told;
  const changes = useRef(0);

  /** A tick is for the figures that it was set under. */
  const show = (next?: ItsaCalculation) => {
    setCalculation(next);
    declare(undefined);
  };

  /** Something is sent that changes the tax: the one shown doesn't hold any more, nor one that is being worked out. */
  const drop = () => {
    changes.current++;
    show();
  };

  const workOut = () =>
    run('calc', async () => {
      declare(undefined);
      const before = changes.current;
      try {
        const { calculation: worked, say } = await itsaCalc(taxYear, true);
        if (changes.current !== before) return;
        if (worked) show(worked);
        else await tell('Not ready yet', say || 'Look again in a minute.');
      } catch (error) {
        await tellFailure("HMRC couldn't work it out", error);
      }
    });

  const submit = (calculationId: string) =>
    run('send', async () => {
      const before = year?.declaredAt;
      try {
        const { reply, now } = await send(
          () => itsaFinal(taxYear, calculationId, !!before),
          (told) => hasReturn(told.year, before),
        );
        drop();
        const isChange = reply ? reply.amended : !!before;
        await Promise.all([
          now ?? loadAnew(),
          isChange
            ? tell('Changed', `Your ${taxYear} tax return has been changed at HMRC.`)
            : tell('Sent', `Your ${taxYear} tax return has gone to HMRC.`),
        ]);
      } catch (error) {
        // The next tap mustn't send what may have gone; where it didn't, another phone may have sent a return.
        if (error instanceof NotKnown) drop();
        else void load().catch(() => {});
        await tellNotSent(error);
      }
    });

  const isTicked = !!declaration && declared === declaration;
  const tick = (on: boolean) => declare(on ? declaration : undefined);
  return { calculation, drop, workOut, submit, isTicked, tick };
}
