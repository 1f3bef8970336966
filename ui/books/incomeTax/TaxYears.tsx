import { useState } from 'react';
import { itsaCalc, type ItsaCalculation, type ItsaStatus, type ItsaYear } from '@/lib/books/incomeTax/itsa';
import { tell } from '@/lib/device/dialogs';
import { Body } from '@/ui/kit/text';
import { tellFailure } from '@/ui/tellFailure';
import { TaxYearCard } from './TaxYearCard';
import type { Running } from './useRunning';

type Props = { years: readonly ItsaYear[]; status: ItsaStatus; running: Running; today: string };

/** The tax years, and what HMRC make of the one that runs. */
export function TaxYears({ years, running, ...props }: Props) {
  const [estimates, setEstimates] = useState<Record<string, ItsaCalculation>>({});
  const workOut = (taxYear: string) =>
    running.run(`calc${taxYear}`, async () => {
      try {
        const { calculation, say } = await itsaCalc(taxYear, false);
        if (calculation) setEstimates((was) => ({ ...was, [taxYear]: calculation }));
        else await tell('Not ready yet', say || 'Look again in a minute.');
      } catch (error) {
        await tellFailure("HMRC couldn't work it out", error);
      }
    });
  if (!years.length) return <Body>No final declaration due yet.</Body>;
  return years.map((year) => (
    <TaxYearCard
      key={year.taxYear}
      year={year}
      estimate={estimates[year.taxYear]}
      running={running}
      onEstimate={workOut}
      {...props}
    />
  ));
}
