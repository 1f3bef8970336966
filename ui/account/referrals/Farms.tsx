import { StyleSheet, View } from 'react-native';
import { coins } from '@/lib/account/referrals/words';
import { dayAndYear } from '@/lib/base/when';
import type { ReferralStatus } from '@/lib/link/farm/referrals';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

/** The farms that this one brought in. */
export const Farms = ({ farms }: Pick<ReferralStatus, 'farms'>) => (
  <Card style={styles.card}>
    <Heading>Farms you&apos;ve brought in</Heading>
    {farms.length === 0 && <Body>None yet. Show your QR code at the mart.</Body>}
    {farms.map(({ joinedAt, paying, earned }, i) => (
      <View key={i} style={styles.line}>
        <View>
          <Body style={styles.bold}>Joined {dayAndYear(joinedAt.slice(0, 10))}</Body>
          <Small>{paying ? 'Paying' : 'Not paying yet'}</Small>
        </View>
        <Body style={styles.bold}>{coins(earned)}</Body>
      </View>
    ))}
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 12 },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    alignItems: 'center',
    columnGap: 12,
  },
  bold: { fontWeight: '700', color: colors.ink },
});
