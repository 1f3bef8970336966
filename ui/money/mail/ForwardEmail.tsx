import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { mailStatus, type ForwardingStatus } from '@/lib/link/papers/forwarding';
import {
  ago,
  FORWARD_CHOICES,
  FORWARD_STEPS,
  isFresh,
  MAIL_OUTCOMES,
  type ForwardChoice,
} from '@/lib/money/mail/forwarding';
import { copyAndTell } from '@/ui/copyAndTell';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Live } from '@/ui/kit/Live';
import { Body, Heading, Mono, Small, Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';
import { NEEDS_SIGNAL } from './useMailboxes';

type Props = {
  /** Missing where the phone had no signal to ask for it. */
  address?: string;
  /** There is a better way than forwarding. */
  second: boolean;
  choice: ForwardChoice;
  onChoice: (choice: ForwardChoice) => void;
  status?: ForwardingStatus;
  onStatus: (status: ForwardingStatus) => void;
};

/** How mail is forwarded to the farm's bills address, and whether any arrives. */
export function ForwardEmail({ address, second, choice, onChoice, status, onStatus }: Props) {
  const [checkedAt, setCheckedAt] = useState<number>();
  const [checking, setChecking] = useState(false);
  const { steps, note } = FORWARD_STEPS[choice];

  const check = async () => {
    setChecking(true);
    try {
      onStatus(await mailStatus({ recent: true }));
      setCheckedAt(Date.now());
    } catch {
      await tell(...NEEDS_SIGNAL);
    } finally {
      setChecking(false);
    }
  };

  return (
    <>
      <Heading>{second ? 'Or forward your email' : 'Your bills address'}</Heading>
      {address ? <AddressBox address={address} /> : <Body>{NEEDS_SIGNAL.join('. ')}</Body>}
      <Body>
        Anything sent here is read. Bills are filed for you to check; everything else is ignored, and only its sender
        and subject are noted.
      </Body>
      <Heading>Forward your email here</Heading>
      <Chips fill="lime" options={FORWARD_CHOICES} value={choice} onChange={onChoice} />
      <Card style={styles.card}>
        {steps.map((step, i) => (
          <Body key={step}>{`${i + 1}. ${step}`}</Body>
        ))}
        {note && <Small>{note}</Small>}
      </Card>
      <Heading>Check it's working</Heading>
      <Body>
        Send a quick email to your own normal address — "test" is fine. If forwarding's on, it turns up here within a
        minute or two.
      </Body>
      <BigButton variant="ghost" title={checking ? 'Checking…' : 'Check'} disabled={checking} onPress={check} />
      {checkedAt && status && <Checked status={status} at={checkedAt} />}
    </>
  );
}

const AddressBox = ({ address }: { address: string }) => (
  <Pressable
    role="button"
    aria-label={`Copy ${address}`}
    onPress={() => copyAndTell(address, `${address} — paste it into your email's forwarding settings.`)}
    style={({ pressed }) => [styles.address, pressed && styles.pressed]}
  >
    <Mono selectable style={styles.addressText}>
      {address}
    </Mono>
    <Text style={styles.copy}>Copy</Text>
  </Pressable>
);

/** What the last check found. */
function Checked({ status: { notices, recent }, at }: { status: ForwardingStatus; at: number }) {
  const last = recent?.[0];
  const works = !!last && isFresh(last.receivedAt, at);
  const came = last
    ? `The last email here came ${ago(last.receivedAt, at)}. `
    : 'Nothing has reached your address yet. ';
  const confirm = notices.length ? ' — confirm the Gmail card at the top first' : '';
  return (
    <Live role="status">
      <Card style={[styles.card, { borderColor: works ? colors.pasture : colors.twine }]}>
        <Heading>{works ? "✓ It's working" : 'Nothing new yet'}</Heading>
        <Body>
          {works
            ? `An email from ${last.from} arrived ${ago(last.receivedAt, at)} — "${last.subject}" — ${MAIL_OUTCOMES[last.outcome] ?? ''}.`
            : `${came}Give it a couple of minutes and check again. If it never comes, forwarding isn't switched on yet${confirm}.`}
        </Body>
      </Card>
    </Live>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  address: {
    minHeight: touch.min,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 16,
    backgroundColor: colors.lime,
    borderRadius: radius.control,
  },
  addressText: { flex: 1, fontSize: 15, color: colors.onLime },
  copy: { fontWeight: '800', fontSize: 15 },
  pressed: { opacity: 0.85 },
});
