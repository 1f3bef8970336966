import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { dayWords } from '@/lib/books/dateWords';
import type { ItsaCalculation, ItsaStatus, ItsaYear } from '@/lib/books/incomeTax/itsa';
import { estimateLines } from '@/lib/books/incomeTax/taxLines';
import { isDeclared } from '@/lib/books/incomeTax/taxQuarters';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { SendButton } from './SendButton';
import { TaxDue } from './TaxDue';
import type { Running } from './useRunning';

type Props = {
  year: ItsaYear;
  status: ItsaStatus;
  estimate?: ItsaCalculation;
  running: Running;
  today: string;
  onEstimate: (taxYear: string) => Promise<unknown>;
};

/** Whether a tax year has been declared, and the way there or, while it runs, what would be owed. */
export function TaxYearCard({ year, status, estimate, running, today, onEstimate }: Props) {
  const { taxYear, end, due } = year;
  const declared = isDeclared(year);
  const isOver = end < today;
  const inApp = status.finalInApp !== false;
  return (
    <Card style={styles.card}>
      <Heading>{`Tax year ${taxYear}`}</Heading>
      {declared ? (
        <Body style={styles.quiet}>Declared</Body>
      ) : (
        <Body style={styles.warning}>{`Final declaration due ${dayWords(due)}`}</Body>
      )}
      {isOver && !declared && !inApp && (
        <Body>
          Send this year's tax return through your HMRC online account, or ask your accountant. Your year-end pack has
          the figures they'll want.
        </Body>
      )}
      {isOver && inApp && (
        <BigButton
          title={declared ? 'See it, or change it' : 'Year end and tax return'}
          variant={declared ? 'ghost' : 'primary'}
          onPress={() => router.push({ pathname: '/income-tax-year', params: { taxYear } })}
        />
      )}
      {!isOver && !declared && (
        <SendButton
          title="What would I owe so far?"
          busyTitle="HMRC are working it out…"
          name={`calc${taxYear}`}
          running={running}
          onPress={() => onEstimate(taxYear)}
        />
      )}
      {!isOver && estimate && (
        <TaxDue title="So far this year" calculation={estimate} lines={estimateLines(estimate)} />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  quiet: { color: colors.flint },
  warning: { fontWeight: '700', color: colors.twine },
});
