import { Redirect, useLocalSearchParams } from 'expo-router';
import { StyleSheet } from 'react-native';
import { dayWords } from '@/lib/books/dateWords';
import { BooksSteps } from '@/ui/books/incomeTax/BooksSteps';
import { OtherIncomeStep, RefundStep } from '@/ui/books/incomeTax/LastSteps';
import { LossesStep } from '@/ui/books/incomeTax/LossesStep';
import { useYearEnd } from '@/ui/books/incomeTax/useYearEnd';
import { YourTax } from '@/ui/books/incomeTax/YourTax';
import { LacksNewest } from '@/ui/books/LacksNewest';
import { Unheard } from '@/ui/books/Unheard';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';

/** The end of a tax year: what HMRC ask after its last quarter, their sum of the tax, and the return. */
export default function IncomeTaxYear() {
  const { taxYear } = useLocalSearchParams<{ taxYear?: string }>();
  if (!taxYear) return <Redirect href="/income-tax" />;
  return <YearEnd key={taxYear} taxYear={taxYear} />; // another year begins with its own answers
}

function YearEnd({ taxYear }: { taxYear: string }) {
  const yearEnd = useYearEnd(taxYear);
  const { told, say, load } = yearEnd;
  const { year, hasNewest } = told;
  if (!year)
    return (
      <Screen>
        <Unheard warns say={say} load={load} />
      </Screen>
    );
  const step = { year, yearEnd };
  return (
    <Screen style={styles.page}>
      <Heading>{`Tax year ${taxYear}`}</Heading>
      <Body>
        {year.declaredAt
          ? `Sent ${dayWords(year.declaredAt.slice(0, 10))}. You can change it until 12 months after the 31 January deadline: change what's wrong below, then send it again.`
          : 'A few things to send after the last quarter, then HMRC work out the tax and you send your return.'}
      </Body>
      {say !== '' && <Unheard warns say={say} load={load} />}
      {!hasNewest && <LacksNewest />}
      <BooksSteps {...step} />
      <LossesStep {...step} />
      <OtherIncomeStep {...step} />
      <RefundStep {...step} />
      <YourTax {...step} />
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 } });
