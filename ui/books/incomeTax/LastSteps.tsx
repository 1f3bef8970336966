import { itsaYeOther, itsaYeRefunded, type OtherIncome } from '@/lib/books/incomeTax/itsa';
import { amountOf, isUnsent } from '@/lib/books/incomeTax/yearEndSteps';
import { Chips } from '@/ui/kit/Chips';
import { Live } from '@/ui/kit/Live';
import { Body, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { AmountField } from './AmountField';
import { SendButton } from './SendButton';
import { StepCard } from './StepCard';
import type { StepProps } from './useYearEnd';

/** HMRC's own page, where the farmer adds what Tavrel doesn't know of. */
const TAX_ACCOUNT = 'www.gov.uk/personal-tax-account';

const ADDED = 'Added on HMRC online';
const ANSWERS: readonly { key: OtherIncome; label: string }[] = [
  { key: 'none', label: 'Only the farm' },
  { key: 'added', label: ADDED },
  { key: 'not_added', label: 'Not added yet' },
];

/** A tap sends the answer at once, also while another step is on its way. */
export function OtherIncomeStep({ year: { otherIncome }, yearEnd: { taxYear, running, sendStep } }: StepProps) {
  const send = (answer: OtherIncome) => {
    if (running.isRunning('send')) return; // the return that is going says what the tax was worked out from
    void sendStep(
      'otherIncome',
      () => itsaYeOther(taxYear, answer),
      (now) => now.otherIncome === answer,
    );
  };
  return (
    <StepCard number={6} title="Other income" done={otherIncome === 'none' || otherIncome === 'added'}>
      <Body>A job, a pension, rent, savings or dividends go on the same return. Tavrel only has the farm.</Body>
      <Chips options={ANSWERS} value={otherIncome} onChange={send} />
      <Live>{running.isRunning('otherIncome') && <Small>Sending…</Small>}</Live>
      {otherIncome === 'not_added' && (
        <Body style={{ color: colors.twine }}>
          {`Add it in your HMRC online account (${TAX_ACCOUNT}) first, then come back and tick "${ADDED}".`}
        </Body>
      )}
    </StepCard>
  );
}

export function RefundStep({ year, yearEnd }: StepProps) {
  const { taxYear, running, changed, answers, sendStep } = yearEnd;
  const { refunded } = year;
  const send = () => {
    const amount = () => amountOf(answers, 'refunded');
    return sendStep(
      'refunded',
      async () => itsaYeRefunded(taxYear, amount()),
      ({ refunded: now }) => !!now && (now.amount ?? 0) === amount(),
    );
  };
  return (
    <StepCard number={7} title="Tax refunded or set off" done={!!refunded && !isUnsent('refunded', year, changed)}>
      <Body>
        Did HMRC or Jobcentre Plus pay you back any Income Tax during the year? Most farmers: no, leave it at £0.
      </Body>
      <AmountField field="refunded" placeholder="£0" yearEnd={yearEnd} />
      <SendButton title={refunded ? 'Send again' : 'Send to HMRC'} name="refunded" running={running} onPress={send} />
    </StepCard>
  );
}
