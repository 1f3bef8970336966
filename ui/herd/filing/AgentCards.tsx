import { StyleSheet, View } from 'react-native';
import { choose } from '@/lib/device/dialogs';
import { AGENT_ID } from '@/lib/herd/filing/agent';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import type { IconName } from '@/ui/icons';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { IconDisc } from '@/ui/kit/IconDisc';
import { Body, Heading } from '@/ui/kit/text';
import { trySave } from '@/ui/trySave';
import { RingBcms } from './RingBcms';

/** How the appointment stands, once the form has gone. */

export const IsAgent = () => (
  <View style={styles.all}>
    <Standing icon="gate" title="Tavrel is your agent">
      BCMS have linked your holding to us. Tap File it and we file it.
    </Standing>
    <BigButton
      variant="ghost"
      title="Undo — I've removed Tavrel"
      onPress={() => trySave(() => setFilingManagedByUs(false))}
    />
  </View>
);

export const WaitingForBcms = ({ sentOn }: { sentOn: string }) => (
  <View style={styles.all}>
    <Standing icon="clock" title="Waiting for BCMS">
      {`Your signed form went to them on ${sentOn}. They link your holding to us — usually a few days. If it's been more than a week, ring them and quote agent ID ${AGENT_ID}.`}
    </Standing>
    <RingBcms />
    <BigButton variant="ghost" title="BCMS have confirmed it — mark done" onPress={markDone} />
  </View>
);

async function markDone() {
  const answer = await choose('Linked?', ONLY_IF, [{ label: 'Not yet', style: 'cancel' }, 'Yes, confirmed']);
  if (answer === 'Yes, confirmed') await trySave(() => setFilingManagedByUs(true));
}

const ONLY_IF =
  "Only if BCMS have confirmed the link, or Tavrel shows in your CTS Online agents. Otherwise you'd stop being reminded about deadlines you're still on the hook for.";

const Standing = ({ icon, title, children }: { icon: IconName; title: string; children: string }) => (
  <Card style={styles.card}>
    <IconDisc name={icon} />
    <View style={styles.words}>
      <Heading>{title}</Heading>
      <Body>{children}</Body>
    </View>
  </Card>
);

const styles = StyleSheet.create({
  all: { gap: 12 },
  card: { flexDirection: 'row', gap: 14 },
  words: { flex: 1, gap: 4 },
});
