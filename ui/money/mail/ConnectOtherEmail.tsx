import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { openPage } from '@/lib/device/links';
import { connectImap, imapServer, type MailboxLink, type MailServer } from '@/lib/money/mail/mailbox';
import { connectError, isAddress, NOT_SUPPORTED, SERVER_HELP } from '@/lib/money/mail/mailServers';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { usePress } from '@/ui/kit/usePress';
import { colors } from '@/ui/theme';

type Props = {
  initialEmail?: string;
  /** The account of a link whose password was turned down. */
  reconnect?: string;
  onDone: (links: MailboxLink[]) => void;
  onCancel: () => void;
};

/** Links a mailbox by its address and password. Both stay in this form until then, and nowhere else on the phone. */
export function ConnectOtherEmail({ initialEmail = '', reconnect, onDone, onCancel }: Props) {
  const { answers, answer, typed } = useAnswers({ email: reconnect ?? initialEmail, password: '' });
  const email = answers.email.trim();
  const { server, failed, again } = useServerOf(email);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  const connect = usePress(async () => {
    setBusy(true);
    setError('');
    const linked = await connectImap(email, answers.password);
    setBusy(false);
    if (!linked.ok) return setError(connectError(linked.error, server, linked.appPassword));
    answer({ password: '' });
    onDone(linked.links);
  });

  return (
    <Card style={styles.card}>
      <Heading>{reconnect ? 'Connect again' : 'Connect another email'}</Heading>
      <Body>
        BT, Yahoo, iCloud, Virgin Media, TalkTalk, AOL or GMX. Tavrel only reads: it never sends, moves or deletes
        anything, and your password is kept encrypted.
      </Body>
      <Field
        label="Your email address"
        {...typed('email')}
        {...PLAIN}
        keyboardType="email-address"
        autoComplete="email"
        textContentType="emailAddress"
        editable={!reconnect && !busy}
      />
      {server === null && <Body style={styles.warning}>{NOT_SUPPORTED}</Body>}
      {failed && (
        <>
          <Body style={styles.warning}>{connectError('offline')}</Body>
          <LinkLine title="Try again" onPress={again} />
        </>
      )}
      {server && (
        <>
          <ServerHelp server={server} />
          <Field
            label={server.appPassword ? 'App password' : 'Email password'}
            {...typed('password')}
            {...PLAIN}
            secureTextEntry
            autoComplete="current-password"
            textContentType="password"
            editable={!busy}
            onSubmitEditing={() => answers.password && connect()}
          />
        </>
      )}
      <Live>{error ? <Body style={styles.warning}>{error}</Body> : null}</Live>
      {server && (
        <BigButton
          title={busy ? 'Checking…' : `Connect ${server.label}`}
          disabled={busy || !answers.password}
          onPress={() => connect()}
        />
      )}
      {busy && <ActivityIndicator color={colors.ink} />}
      <LinkLine title="Cancel" disabled={busy} onPress={onCancel} />
    </Card>
  );
}

const PLAIN = { autoCapitalize: 'none', autoCorrect: false } as const;

type Found = { email: string; server?: MailServer | null; failed?: boolean };

/** The address's mail server, asked for once the farmer stops typing; null where none is known for it. */
function useServerOf(email: string) {
  const [found, setFound] = useState<Found>();
  const [tries, setTries] = useState(0);
  useEffect(() => {
    if (!isAddress(email)) return;
    let wanted = true;
    const timer = setTimeout(() => {
      imapServer(email).then(
        (server) => wanted && setFound({ email, server }),
        () => wanted && setFound({ email, failed: true }),
      );
    }, 400);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [email, tries]);
  const known: Partial<Found> = found?.email === email ? found : {};
  return { ...known, again: () => setTries(tries + 1) };
}

function ServerHelp({ server: { key, label } }: { server: MailServer }) {
  const help = Object.hasOwn(SERVER_HELP, key) ? SERVER_HELP[key] : undefined;
  if (!help) return null;
  const { steps, page } = help;
  return (
    <>
      {steps.map((step, i) => (
        <Body key={step}>{steps.length > 1 ? `${i + 1}. ${step}` : step}</Body>
      ))}
      {page && <LinkLine title={`${label}'s own help page ›`} onPress={() => openPage(page)} />}
    </>
  );
}

const styles = StyleSheet.create({ card: { gap: 10 }, warning: { color: colors.twine } });
