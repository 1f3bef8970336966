import { StyleSheet, View } from 'react-native';
import { share, TIER_LABELS, wayToAffiliate } from '@/lib/account/referrals/words';
import type { ReferralStatus } from '@/lib/link/farm/referrals';
import { Card } from '@/ui/kit/Card';
import { Body, Label, Slab } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** The farm's tier and share, and how far the next one is. */
export function Standing({ status }: { status: ReferralStatus }) {
  const { tier, rate, disabled } = status;
  const { label, a } = TIER_LABELS[tier] ?? { label: tier, a: 'a' };
  const { full, words } = wayToAffiliate(status);
  return (
    <Card style={styles.card}>
      <View>
        <Label>You&apos;re {a}</Label>
        <Slab>{label}</Slab>
      </View>
      <Body>You get {share(rate)} of everything they pay Tavrel, for as long as they&apos;re with us.</Body>
      {tier === 'referrer' && (
        <>
          <View style={styles.track}>
            <View style={[styles.full, { width: `${100 * full}%` }]} />
          </View>
          <Body>{words}</Body>
        </>
      )}
      {disabled && (
        <Body style={styles.warning}>Your link is switched off. Ask us if you think that&apos;s wrong.</Body>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  track: { height: 10, borderRadius: 5, overflow: 'hidden', backgroundColor: colors.track },
  full: { height: 10, backgroundColor: colors.pasture },
  warning: { color: colors.twine },
});
