import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { disconnectHmrc } from '@/lib/books/hmrc';
import { returnsSent } from '@/lib/books/vat/gone';
import { isAwaited, vatStanding } from '@/lib/books/vat/leftVat';
import { askVat, type VatAtHmrc } from '@/lib/books/vat/returns';
import { SignOutLine } from '@/ui/books/SignOutLine';
import { Unheard } from '@/ui/books/Unheard';
import { useHmrc } from '@/ui/books/useHmrc';
import { SignInForVat } from '@/ui/books/vat/SignInForVat';
import { VatPeriods } from '@/ui/books/vat/VatPeriods';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Screen } from '@/ui/kit/Screen';
import { Body, Small } from '@/ui/kit/text';
import { useWatched } from '@/ui/kit/useWatched';
import { useRecords } from '@/ui/useRecords';

const NO_RETURNS = {
  flat: "On the Agricultural Flat Rate Scheme you don't send VAT returns. Nothing to do here.",
  none: "Farm settings says you're not VAT registered, so there are no VAT returns to send.",
};

/** The periods for which HMRC wants a VAT return, once the farm has signed in there. It begins anew once one has gone. */
export default function VatReturns() {
  return <Periods key={useWatched(returnsSent)} />;
}

function Periods() {
  const { data: standing } = useRecords(vatStanding);
  const { told, say, load, keep } = useHmrc<VatAtHmrc>('vat', askVat);
  const { status, periods } = told;

  const signOut = async () => {
    await disconnectHmrc().catch(() => {}); // the status then says how it stands
    keep({ periods: undefined });
    await load().catch(() => {});
  };

  const content = () => {
    const { scheme, mayHaveLeft } = standing ?? {};
    const isRegistered = !scheme || scheme === 'registered';
    const awaited = isRegistered || (mayHaveLeft && isAwaited(told));
    if (!isRegistered && awaited === false)
      return (
        <Card>
          <Body>{NO_RETURNS[scheme]}</Body>
        </Card>
      );
    if (!status || !awaited) return <Unheard say={say} load={load} />;
    if (!status.vrn)
      return (
        <Card style={styles.card}>
          <Body>First, your VAT number. It goes in Farm settings, under VAT and tax.</Body>
          <BigButton title="Open Farm settings" onPress={() => router.push('/farm-settings')} />
        </Card>
      );
    if (!status.connected) return <SignInForVat hasRunOut={!!status.needsReconnect} load={load} />;
    return (
      <>
        {(say || !periods) && <Unheard warns say={say} load={load} />}
        {periods && <VatPeriods periods={periods} />}
        {isRegistered && <SignOutLine vrn={status.vrn} onPress={signOut} />}
      </>
    );
  };

  return (
    <Screen style={styles.page}>
      {status?.sandbox && <Small>Practice mode: this talks to HMRC's test service. Nothing real is sent.</Small>}
      {content()}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 12 }, card: { gap: 12 } });
