import { StyleSheet } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';

type Props = { pending: string | null; busy: boolean; onBackUp: () => unknown };

/** A farm's link comes with its backup, so that is offered first. */
export const NotBackedUp = ({ pending, busy, onBackUp }: Props) => (
  <Card style={styles.card}>
    <Heading>Your link comes with your backup</Heading>
    <Body>
      Your referral link and QR code belong to your farm, so it needs to be backed up first. It takes a few seconds, and
      your records are safe if you lose your phone.
    </Body>
    {pending && <Body>We&apos;ve kept the code {pending} — it goes in when you back up.</Body>}
    <BigButton title={busy ? 'Backing up…' : 'Back up and get my link'} disabled={busy} onPress={onBackUp} />
  </Card>
);

const styles = StyleSheet.create({ card: { gap: 12 } });
