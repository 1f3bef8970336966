import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { tell } from '@/lib/device/dialogs';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { getBillAddress } from '@/lib/link/papers/emailedBills';
import { mailStatus } from '@/lib/link/papers/forwarding';
import { choiceFor, type ForwardChoice } from '@/lib/money/mail/forwarding';
import { mailLinks } from '@/lib/money/mail/mailbox';
import { getBusinessDetails } from '@/lib/store/money/business';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Waiting } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';
import { AskSuppliers } from '@/ui/money/mail/AskSuppliers';
import { ConnectEmail } from '@/ui/money/mail/ConnectEmail';
import { ForwardEmail } from '@/ui/money/mail/ForwardEmail';
import { ForwardingCards } from '@/ui/money/mail/ForwardingCard';
import { useMailboxes } from '@/ui/money/mail/useMailboxes';
import { useAsked } from '@/ui/useAsked';
import { useOnReturn } from '@/ui/useRecords';

const readForwarding = () => mailStatus({ recent: true });

/** The ways in which bills reach the farm by e-mail: mailboxes that are looked through, and mail that is sent on. */
export default function BillsEmail() {
  const address = useAsked(getBillAddress);
  const forwarding = useAsked(readForwarding);
  const email = useOnReturn(getBusinessDetails).data?.email;
  const mailboxes = useMailboxes(email);
  const [picked, pick] = useState<ForwardChoice>();
  const [forwards, setForwards] = useState(false);
  const choice = picked ?? choiceFor(email);
  const { offered, works } = mailboxes;
  const isOff = address.answer === null;

  return (
    <Screen style={styles.page}>
      {isOff && <TurnOn onAddress={address.keep} />}
      <ForwardingCards {...forwarding} />
      {!isOff && !(address.tried && mailboxes.asked) && <Waiting />}
      {offered.length > 0 && <ConnectEmail mailboxes={mailboxes} businessEmail={email} choice={choice} />}
      {address.answer && <AskSuppliers address={address.answer} />}
      {address.tried &&
        !isOff &&
        mailboxes.asked &&
        ((works || offered.length > 0) && !forwards ? (
          <LinkLine
            title={works ? 'Forward bills from another email instead ›' : 'Not on Gmail? Forward your email instead ›'}
            onPress={() => setForwards(true)}
          />
        ) : (
          <ForwardEmail
            address={address.answer ?? undefined}
            second={offered.length > 0}
            choice={choice}
            onChoice={pick}
            status={forwarding.answer}
            onStatus={forwarding.keep}
          />
        ))}
    </Screen>
  );
}

/** The bills address belongs to the farm's backup, so this makes one. */
function TurnOn({ onAddress }: { onAddress: (address: string | null) => void }) {
  const [busy, setBusy] = useState(false);
  const turnOn = async () => {
    setBusy(true);
    try {
      const { tradingName } = await getBusinessDetails();
      await createFarmBackup(tradingName || 'My farm');
      onAddress(await getBillAddress());
      await mailLinks();
    } catch {
      await tell('No signal', 'Needs a bit of signal to set up the first time. Try again when you have bars.');
    } finally {
      setBusy(false);
    }
  };
  return (
    <Card style={styles.card}>
      <Heading>Bills by email</Heading>
      <Body>Connect your email and Tavrel finds your bills and files them for you to check.</Body>
      <BigButton title={busy ? 'Setting up…' : 'Turn on bills by email'} disabled={busy} onPress={turnOn} />
    </Card>
  );
}

const styles = StyleSheet.create({ page: { gap: 14 }, card: { gap: 10 } });
