import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { copyText } from '@/lib/device/clipboard';
import { choose } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { BCMS_LINE, CTS_ONLINE } from '@/lib/herd/filing/bcms';
import { calfForBcms, type PassportState } from '@/lib/herd/register/animalPage';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { animal: AnimalRecord; passport: PassportState; onApplied: () => Promise<unknown> };

/** A calf's passport, until it has been applied for. */
export function PassportCard({ animal, passport, onApplied }: Props) {
  if (passport.by === 'agent') {
    return (
      <Card style={!passport.underWay && styles.owed}>
        <Heading style={!passport.underWay && styles.warning}>{passport.heading}</Heading>
        <Body>{passport.words}</Body>
        <LinkLine title="Registered it yourself? Mark passport applied ›" onPress={onApplied} />
      </Card>
    );
  }
  return (
    <Card style={[styles.card, styles.owed]}>
      <Heading style={styles.warning}>Passport to sort</Heading>
      <Body>
        Register the birth with BCMS within 27 days. Tell BCMS copies the calf&apos;s details and opens CTS Online,
        ready to paste. Then mark it done here.
      </Body>
      <BigButton title="Tell BCMS" onPress={() => tellBcms(animal)} />
      <BigButton title="Mark passport applied" variant="ghost" onPress={onApplied} />
      {passport.canAppoint && (
        <LinkLine title="Make Tavrel your BCMS agent ›" onPress={() => router.push('/appoint-agent')} />
      )}
    </Card>
  );
}

async function tellBcms(animal: AnimalRecord) {
  const details = calfForBcms(animal);
  const copied = await copyText(details).then(
    () => true,
    () => false,
  );
  const next = copied
    ? 'CTS Online opens next. Paste the details in, then come back and mark it done.'
    : 'CTS Online opens next. Type the details in, then come back and mark it done.';
  const way = await choose(copied ? 'Copied' : "Couldn't copy it", `${details}\n\n${next}`, [
    { label: 'Not now', style: 'cancel' },
    'Ring BCMS instead',
    'Open CTS Online',
  ]);
  if (way !== 'Not now') await openLink(way === 'Open CTS Online' ? CTS_ONLINE : BCMS_LINE);
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  owed: { borderColor: colors.twine },
  warning: { color: colors.twine },
});
