import { router } from 'expo-router';
import { dayWords } from '@/lib/books/dateWords';
import { itsaYeAccounting, itsaYeAdjust, itsaYePeriods } from '@/lib/books/incomeTax/itsa';
import { isNew } from '@/lib/books/incomeTax/yearEndSteps';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { FigureLines } from './FigureLines';
import { SendButton } from './SendButton';
import { StepCard } from './StepCard';
import type { StepProps } from './useYearEnd';

/** The steps that follow from the books. */
export const BooksSteps = (props: StepProps) => (
  <>
    <LastUpdate {...props} />
    <Accounting {...props} />
    <AccountsYear {...props} />
    <Adjustments {...props} />
  </>
);

const LastUpdate = ({ year: { lastUpdate } }: StepProps) => (
  <StepCard number={1} title="Last quarterly update" done={!!lastUpdate}>
    <Body>
      {lastUpdate
        ? `Sent ${dayWords(lastUpdate.slice(0, 10))}.`
        : 'Send the update to 5 April first, from the Income Tax screen.'}
    </Body>
  </StepCard>
);

function Accounting({ year: { accounting = {} }, yearEnd: { taxYear, running, sendStep } }: StepProps) {
  const { confirmedAt, held } = accounting;
  const send = () =>
    sendStep(
      'accounting',
      () => itsaYeAccounting(taxYear),
      (now) => isNew(now.accounting?.confirmedAt, confirmedAt),
    );
  return (
    <StepCard number={2} title="How you keep your accounts" done={!!confirmedAt}>
      <Body>
        Tavrel keeps traditional accounts: a bill counts on its date, not when it's paid.
        {held === 'CASH' && ' HMRC have you down for cash basis — confirming changes that to traditional.'}
      </Body>
      {!confirmedAt && (
        <SendButton title="Confirm traditional accounts" name="accounting" running={running} onPress={send} />
      )}
    </StepCard>
  );
}

function AccountsYear({ year: { periods = {} }, yearEnd: { taxYear, running, sendStep } }: StepProps) {
  const { words, aligned, sentAt } = periods;
  const send = () =>
    sendStep(
      'periods',
      () => itsaYePeriods(taxYear),
      (now) => isNew(now.periods?.sentAt, sentAt),
    );
  return (
    <StepCard number={3} title="Your accounts year" done={!!sentAt}>
      <Body>{words}</Body>
      {aligned === true && !sentAt && (
        <SendButton title="Send to HMRC" name="periods" running={running} onPress={send} />
      )}
      {aligned === false && (
        <Body style={warning}>
          A year end that isn't 31 March or 5 April needs a basis adjustment worked out outside Making Tax Digital. Your
          accountant does that and sends this year's return. Wrong year end? Change it in Farm settings › VAT and tax.
        </Body>
      )}
    </StepCard>
  );
}

function Adjustments({ year, yearEnd: { taxYear, running, sendStep } }: StepProps) {
  const { lines = [], sentAt, stale, summary, fingerprint } = year.adjustments ?? {};
  const strong = true;
  const send = () =>
    sendStep(
      'adjustments',
      () => itsaYeAdjust(taxYear, fingerprint),
      (now) => isNew(now.adjustments?.sentAt, sentAt),
    );
  return (
    <StepCard number={4} title="Year-end adjustments" done={!!sentAt}>
      <Body>From your year-end pack: stock, the private share of costs, and the allowance on machines and kit.</Body>
      {lines.length ? <FigureLines lines={lines} /> : <Body>Nothing to adjust.</Body>}
      {stale && (
        <Body style={warning}>Your books or year-end pack have changed since these went. Send them again.</Body>
      )}
      {summary && (
        <FigureLines
          lines={[
            { label: 'Taxable profit, as HMRC have it', amount: summary.taxableProfit ?? 0, strong },
            ...(summary.loss ? [{ label: 'Loss for the year', amount: summary.loss, strong } as const] : []),
          ]}
        />
      )}
      <LinkLine title="Open the year-end pack ›" onPress={() => router.push('/year-end')} />
      {(!sentAt || stale) && (
        <SendButton title="Send to HMRC" name="adjustments" running={running} off={!year.lastUpdate} onPress={send} />
      )}
    </StepCard>
  );
}

const warning = { color: colors.twine };
