import { fmtMoney } from '@/lib/base/format';
import { itsaYeLosses, type LossChoice } from '@/lib/books/incomeTax/itsa';
import { areLossesDone, isNew, isUnsent, lossesToSend } from '@/lib/books/incomeTax/yearEndSteps';
import { Chips } from '@/ui/kit/Chips';
import { Body } from '@/ui/kit/text';
import { AmountField } from './AmountField';
import { SendButton } from './SendButton';
import { StepCard } from './StepCard';
import type { StepProps } from './useYearEnd';

const CHOICES: readonly { key: LossChoice; label: string; note?: string }[] = [
  { key: 'forward', label: 'Against future farm profits' },
  {
    key: 'sideways',
    label: 'Against other income this year',
    note: "Farm losses can't be set against other income after five losing years in a row. Ask your accountant if that's you.",
  },
  {
    key: 'back',
    label: 'Against last year',
    note: "Carrying a loss back reduces last year's tax. Your accountant or HMRC work out by how much — put their figures here.",
  },
];

/** Losses from earlier years, and what is to happen to this year's. */
export function LossesStep({ year, yearEnd }: StepProps) {
  const { taxYear, running, changed, answers, answer, sendStep } = yearEnd;
  const { at, stale, thisYear = 0 } = year.losses ?? {};
  const isOpen = !!year.adjustments?.sentAt;
  const note = CHOICES.find(({ key }) => key === answers.choice)?.note;
  const send = () =>
    sendStep(
      'losses',
      async () => itsaYeLosses(taxYear, lossesToSend(answers, thisYear)),
      (now) => isNew(now.losses?.at, at),
    );
  return (
    <StepCard number={5} title="Losses" done={areLossesDone(year) && !isUnsent('losses', year, changed)}>
      {!isOpen && <Body>Once the adjustments have gone, HMRC say whether the year made a loss.</Body>}
      {isOpen && (
        <>
          <AmountField field="broughtForward" placeholder="£0 — it's on last year's tax return" yearEnd={yearEnd} />
          {thisYear > 0 && (
            <>
              <Body>{`This year made a loss of ${fmtMoney(thisYear)}. What should happen to it?`}</Body>
              <Chips options={CHOICES} value={answers.choice} onChange={(choice) => answer({ choice })} />
              {note && <Body>{note}</Body>}
              {answers.choice === 'back' && (
                <>
                  <AmountField field="carryBackIncomeTax" placeholder="£" yearEnd={yearEnd} />
                  <AmountField field="carryBackClass4" placeholder="£" yearEnd={yearEnd} />
                </>
              )}
            </>
          )}
          <SendButton
            title={at && !stale ? 'Send again' : 'Send to HMRC'}
            name="losses"
            running={running}
            onPress={send}
          />
        </>
      )}
    </StepCard>
  );
}
