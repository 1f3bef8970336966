import { StyleSheet } from 'react-native';
import { isSure, tell } from '@/lib/device/dialogs';
import { openLink } from '@/lib/device/links';
import { forwardingNotices, type ForwardingNotice, type ForwardingStatus } from '@/lib/link/papers/forwarding';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import type { Asked } from '@/ui/useAsked';

type Props = {
  notice: ForwardingNotice;
  /** Gets the notices that remain once this one was dealt with. */
  onChange: (notices: ForwardingNotice[]) => void;
};

/** A card for each notice. */
export const ForwardingCards = ({ answer, keep }: Asked<ForwardingStatus>) =>
  answer?.notices.map((notice) => (
    <ForwardingCard key={notice.id} notice={notice} onChange={(notices) => keep((was) => was && { ...was, notices })} />
  ));

/** Gmail waits for the farmer's word before it forwards mail to the farm's bills address. */
function ForwardingCard({ notice, onChange }: Props) {
  const settle = () => void forwardingNotices(notice.id).then(onChange, () => {}); // without signal it stays

  const confirm = async () => {
    try {
      await openLink(notice.link);
    } catch {
      return;
    }
    settle();
    await new Promise((shown) => setTimeout(shown, 1500)); // Gmail's page comes first
    await tell(...ONE_MORE, 'Done that');
  };

  const decline = async () => {
    if (await isSure(...NOT_MINE, 'Take it away')) settle();
  };

  return (
    <Card style={styles.card}>
      <Heading>Gmail is waiting for you to confirm forwarding</Heading>
      <Body>
        {`${notice.account || 'Your email'} wants to send ${notice.account ? 'your bills' : 'bills'} here. If that's your email, confirm it and bills come in by themselves.`}
      </Body>
      <BigButton title="Confirm forwarding" onPress={confirm} />
      <LinkLine title="Not my email" onPress={decline} />
    </Card>
  );
}

const ONE_MORE = [
  'One more step in Gmail',
  'Back in Gmail\'s Forwarding settings, choose "Forward a copy of incoming mail to" with your Tavrel address, then Save Changes at the bottom. Without that, nothing gets forwarded.',
] as const;
const NOT_MINE = [
  'Not your email?',
  "Then don't confirm it — we'll take this away and nothing gets forwarded.",
] as const;

const styles = StyleSheet.create({ card: { gap: 10, borderColor: colors.twine } });
