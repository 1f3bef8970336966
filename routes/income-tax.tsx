import { StyleSheet } from 'react-native';
import { askIncomeTax, isSetUp, type ItsaAtHmrc } from '@/lib/books/incomeTax/taxQuarters';
import { NotSoleTrader } from '@/ui/books/incomeTax/NotSoleTrader';
import { NumberCard } from '@/ui/books/incomeTax/NumberCard';
import { Quarters } from '@/ui/books/incomeTax/Quarters';
import { SignInForTax } from '@/ui/books/incomeTax/SignInForTax';
import { TaxYears } from '@/ui/books/incomeTax/TaxYears';
import { useRunning } from '@/ui/books/incomeTax/useRunning';
import { Unheard } from '@/ui/books/Unheard';
import { useHmrc } from '@/ui/books/useHmrc';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Small } from '@/ui/kit/text';
import { useToday } from '@/ui/useToday';

/** A sole trader's quarterly updates and tax years, once HMRC knows who it is. */
export default function IncomeTax() {
  const hmrc = useHmrc<ItsaAtHmrc>('income tax', askIncomeTax);
  const running = useRunning();
  const { told, say, load } = hmrc;
  const { status, obligations } = told;
  const today = useToday();

  if (!status)
    return (
      <Screen>
        <Unheard warns say={say} load={load} />
      </Screen>
    );
  const { soleTrader, businessType, nino, connected, hasScope, sandbox } = status;
  if (!soleTrader)
    return (
      <Screen style={styles.page}>
        <NotSoleTrader isKnown={!!businessType} />
      </Screen>
    );
  return (
    <Screen style={styles.page}>
      {sandbox && <Small>HMRC practice system — nothing here is real.</Small>}
      {nino ? <Body>{`National Insurance number ${nino}`}</Body> : <NumberCard {...hmrc} />}
      {!!nino && !(connected && hasScope) && <SignInForTax lacksPermission={!!connected} load={load} />}
      {(say || (isSetUp(status) && !obligations)) && <Unheard warns say={say} load={load} />}
      {obligations && (
        <>
          <Heading>Quarterly updates</Heading>
          <Quarters quarters={obligations.quarters} hmrc={hmrc} running={running} today={today} />
          <Heading>Tax years</Heading>
          <TaxYears years={obligations.years} status={status} running={running} today={today} />
          <Small>
            Other income — a job, a pension, rent, savings — goes on the same return. Add it on your HMRC online account
            before you send it.
          </Small>
        </>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 } });
