import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { earnings, payoutRules } from '@/lib/account/referrals/words';
import type { ReferralStatus } from '@/lib/link/farm/referrals';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** What the farm earned by the others, and when it is paid out. */
export function Earnings({ status }: { status: ReferralStatus }) {
  const { sums, ready, payable, others } = earnings(status);
  const prefill = `I've got ${ready} ready from referrals. Where do you need my bank details?`;
  return (
    <Card style={styles.card}>
      <Heading>What you&apos;ve earned</Heading>
      {sums.map(([name, sum]) => (
        <View key={name} style={styles.line}>
          <Body>{name}</Body>
          <Body style={styles.sum}>{sum}</Body>
        </View>
      ))}
      <View style={[styles.line, styles.last]}>
        <Body style={styles.bold}>Ready for next payout</Body>
        <Text style={styles.ready}>{ready}</Text>
      </View>
      {others.map((words) => (
        <Body key={words}>{words}</Body>
      ))}
      <Body>{payoutRules(status)}</Body>
      {payable && (
        <BigButton
          title="Ask about my payout"
          variant="ghost"
          onPress={() => router.push({ pathname: '/support', params: { prefill } })}
        />
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    alignItems: 'baseline',
    columnGap: 12,
  },
  last: { paddingTop: 10, borderTopWidth: 1, borderTopColor: colors.track },
  sum: { color: colors.ink },
  bold: { fontWeight: '800', color: colors.ink },
  ready: { fontSize: 22, fontWeight: '800' },
});
