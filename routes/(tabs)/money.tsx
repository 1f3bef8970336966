import { router, useFocusEffect } from 'expo-router';
import { Pressable, StyleSheet, View } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { fetchEmailedBills } from '@/lib/link/papers/emailedBills';
import { mailStatus } from '@/lib/link/papers/forwarding';
import {
  billsLine,
  currentProfit,
  invoiceMayHaveGone,
  invoicesLine,
  moneyOverview,
  receiptsLine,
} from '@/lib/money/totals/overview';
import { Icon } from '@/ui/icons';
import { ActionTile } from '@/ui/kit/ActionTile';
import { Chevron } from '@/ui/kit/Chevron';
import { Coming } from '@/ui/kit/Coming';
import { HubRow } from '@/ui/kit/HubRow';
import { useLargeText, wordWide } from '@/ui/kit/largeText';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Text } from '@/ui/kit/text';
import { ForwardingCards } from '@/ui/money/mail/ForwardingCard';
import { colors, radius } from '@/ui/theme';
import { useAsked } from '@/ui/useAsked';
import { useOnReturn, useRecords } from '@/ui/useRecords';

/** The farmer's way into money: three ways to put some in, and what the books come to. */
export default function Money() {
  const overview = useRecords(moneyOverview);
  const books = useRecords(currentProfit);
  const { data: unsure } = useOnReturn(invoiceMayHaveGone);
  const forwarding = useAsked(mailStatus);
  useFocusEffect(fetchBills);

  return (
    <Screen title="Money" style={styles.page}>
      {overview.coming ? (
        <Coming when={overview.coming} />
      ) : (
        <Body style={styles.filed}>{overview.data && receiptsLine(overview.data)}</Body>
      )}
      <ForwardingCards {...forwarding} />
      <PhotographIt />
      <View style={styles.tiles}>
        <ActionTile
          icon="invoice"
          title="Invoice"
          sub={unsure ? 'One may have gone already' : 'Send one, chase one'}
          urgent={unsure}
          onPress={() => router.push('/new/invoice')}
        />
        <ActionTile icon="clock" title="Timesheets" sub="Hours and wages" onPress={() => router.push('/timesheets')} />
      </View>
      <Heading style={styles.heading}>Your books</Heading>
      <HubRow
        icon="ledger"
        title="Profit & loss"
        sub={`What came in, what went out ${books.data?.period ?? 'this tax year'}`}
        value={books.data && !books.coming ? fmtMoney(books.data.profit) : '—'}
        onPress={() => router.push('/books')}
      />
      <Loaded records={overview}>
        {(money) => {
          const known = overview.coming ? null : money;
          const [invoices, bills] = [invoicesLine(known), billsLine(known)];
          return (
            <>
              <HubRow
                icon="invoice"
                title="Invoices out"
                {...invoices}
                onPress={() => open('invoices', invoices.show)}
              />
              <HubRow icon="envelope" title="Bills" {...bills} onPress={() => open('bills', bills.show)} />
            </>
          );
        }}
      </Loaded>
    </Screen>
  );
}

/** New ones show by themselves once they are here. */
const fetchBills = () => void fetchEmailedBills().catch(() => {});

const open = (kind: 'bills' | 'invoices', show?: string) =>
  router.push({ pathname: '/ledger', params: show ? { kind, show } : { kind } });

const PhotographIt = () => (
  <Pressable
    role="button"
    onPress={() => router.push('/new/upload')}
    style={({ pressed }) => [styles.photo, pressed && styles.pressed]}
  >
    <View style={styles.lead}>
      <View style={styles.camera}>
        <Icon name="camera" size={26} color={colors.onTwine} />
      </View>
      <View style={[styles.words, wordWide, useLargeText() && styles.under]}>
        <Text style={styles.title}>Photograph it</Text>
        <Text style={styles.sub}>Receipt, bill or money in</Text>
      </View>
    </View>
    <Chevron color={colors.bg} />
  </Pressable>
);

const styles = StyleSheet.create({
  page: { gap: 12 },
  filed: { marginTop: -4, marginBottom: 6 },
  photo: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 84,
    padding: 16,
    backgroundColor: colors.ink,
    borderRadius: radius.card,
  },
  pressed: { opacity: 0.85 },
  // Enlarged words that have no room beside the camera stand under it.
  lead: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14 },
  camera: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.twineFixed,
    borderRadius: radius.disc,
  },
  words: { flex: 1 },
  under: { flexBasis: '100%' },
  title: { fontWeight: '800', fontSize: 18, color: colors.bg },
  sub: { marginTop: 2, fontSize: 14, color: colors.flintD },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  heading: { marginTop: 14 },
});
