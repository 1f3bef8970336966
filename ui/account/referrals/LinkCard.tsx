import { StyleSheet, View } from 'react-native';
import { cardsHtml } from '@/lib/account/referrals/cards';
import { invitation } from '@/lib/account/referrals/words';
import { shareText } from '@/lib/device/share';
import { viewPdf } from '@/lib/link/documents';
import type { ReferralStatus } from '@/lib/link/farm/referrals';
import { getBusinessDetails } from '@/lib/store/money/business';
import { copyAndTell } from '@/ui/copyAndTell';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { QrCode } from '@/ui/kit/QrCode';
import { Body, Heading, Mono, Small } from '@/ui/kit/text';
import { colors, radius } from '@/ui/theme';
import { useMaking } from '@/ui/useMaking';

/** The farm's link, and the ways to pass it on. */
export function LinkCard({ status }: { status: ReferralStatus }) {
  const { code, link } = status;
  const { busy, make } = useMaking<'cards'>("Couldn't make the cards");
  const print = () =>
    make('cards', async () => {
      const { tradingName } = await getBusinessDetails();
      await viewPdf(cardsHtml(status, tradingName), `referral-cards-${code}`);
    });
  return (
    <Card style={styles.card}>
      <Heading>Show them this</Heading>
      <Body>They point their phone&apos;s camera at it. Or give them the code.</Body>
      <View style={styles.code}>
        <View style={styles.frame}>
          <QrCode value={link} size={220} />
        </View>
        <Mono selectable style={styles.letters}>
          {code}
        </Mono>
        <Body selectable style={styles.link}>
          {link.replace(/^https:\/\//, '')}
        </Body>
      </View>
      <BigButton title="Share my link" onPress={() => shareText(invitation(status)).catch(() => {})} />
      <BigButton title="Copy link" variant="ghost" onPress={() => copyAndTell(link, link)} />
      <BigButton
        title={busy ? 'Making them…' : 'Print referral cards for the mart'}
        variant="ghost"
        disabled={!!busy}
        onPress={print}
      />
      <Small>
        Posting it on Facebook or in a group? Start the post with &quot;Ad&quot; — the law says people should know
        you&apos;d earn from it.
      </Small>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  code: { alignItems: 'center', gap: 8 },
  frame: {
    padding: 6,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
    backgroundColor: '#FFFFFF',
  },
  letters: { fontSize: 28, lineHeight: 38, fontWeight: '700', letterSpacing: 4, color: colors.ink },
  link: { alignSelf: 'stretch', textAlign: 'center' }, // breaks there in large text
});
