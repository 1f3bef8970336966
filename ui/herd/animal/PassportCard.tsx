import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { isWithBcms, type RegionPack } from '@/lib/base/regions';
import { copyText } from '@/lib/device/clipboard';
import { choose, tell } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { BCMS_LINE, CTS_ONLINE } from '@/lib/herd/filing/bcms';
import { calfForBcms, type PassportState } from '@/lib/herd/register/animalPage';
import { registration } from '@/lib/herd/register/registration';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { usePack } from '@/ui/useRegion';
import { MissingDetails } from './MissingDetails';

type Props = { animal: AnimalRecord; passport: PassportState; onApplied: () => Promise<unknown> };

/** A calf's passport, or the registration of its birth, until it has been applied for; of others whether theirs is here. */
export function PassportCard({ animal, passport, onApplied }: Props) {
  const region = usePack();
  const { heading, todo, done } = registration(region);
  const missing = passport.missing && <MissingDetails animal={animal} missing={passport.missing} />;
  if (passport.by === 'agent') {
    return (
      <Card style={!passport.underWay && styles.owed}>
        <Heading style={!passport.underWay && styles.warning}>{passport.heading}</Heading>
        <Body>{passport.words}</Body>
        {passport.refused && <Body>If you’ve put that right since, it goes again in the morning.</Body>}
        {missing}
        <LinkLine title="Registered it yourself? Mark passport applied ›" onPress={onApplied} />
      </Card>
    );
  }
  const isItHere = `If its passport is here, mark that. If not, ask ${region.livestock.cattleRegister} for one.`;
  return (
    <Card style={[styles.card, styles.owed]}>
      <Heading style={styles.warning}>{heading}</Heading>
      <Body>{passport.isBirth ? todo : isItHere}</Body>
      {missing}
      <BigButton
        title={isWithBcms(region) ? 'Tell BCMS' : 'Copy its details'}
        onPress={() => tellRegister(animal, region)}
      />
      <BigButton title={done} variant="ghost" onPress={onApplied} />
      {passport.isBirth && region.features.appointAgent && (
        <LinkLine title="Make Tavrel your BCMS agent ›" onPress={() => router.push('/appoint-agent')} />
      )}
    </Card>
  );
}

async function tellRegister(animal: AnimalRecord, region: RegionPack) {
  const details = calfForBcms(animal);
  const copied = await copyText(details).then(
    () => true,
    () => false,
  );
  const title = copied ? 'Copied' : "Couldn't copy it";
  const how = `${copied ? 'Paste' : 'Type'} the details in, then come back and mark it done.`;
  if (!isWithBcms(region)) return tell(title, `${details}\n\n${how}`);
  const way = await choose(title, `${details}\n\nCTS Online opens next. ${how}`, [
    { label: 'Not now', style: 'cancel' },
    'Ring BCMS instead',
    'Open CTS Online',
  ]);
  if (way !== 'Not now') await openLink(way === 'Open CTS Online' ? CTS_ONLINE : BCMS_LINE).catch(() => {});
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  owed: { borderColor: colors.twine },
  warning: { color: colors.twine },
});
