import { useState } from 'react';
import { isByPassword, signInKinds, type ForwardChoice } from '@/lib/money/mail/forwarding';
import { keepLinks, type MailboxLink } from '@/lib/money/mail/mailbox';
import { BigButton } from '@/ui/kit/BigButton';
import { Body, Heading } from '@/ui/kit/text';
import { ConnectOtherEmail } from './ConnectOtherEmail';
import { MailboxCard } from './MailboxCard';
import { PassedMails } from './PassedMails';
import type { Mailboxes } from './useMailboxes';

type Props = {
  mailboxes: Mailboxes;
  businessEmail?: string;
  /** Whose mail the farm uses: its button stands out. */
  choice: ForwardChoice;
};

/** The farm's mailboxes, and the ways to link another. */
export function ConnectEmail({ mailboxes, businessEmail, choice }: Props) {
  const { links, offered, works, passed, found, filing } = mailboxes;
  const [other, setOther] = useState<{ reconnect?: string }>();
  const otherFirst = offered.includes('imap') && isByPassword(choice);
  const connectAgain = ({ provider, account }: MailboxLink) =>
    provider === 'gmail' || provider === 'outlook' ? mailboxes.connect(provider) : setOther({ reconnect: account });
  const buttons = signInKinds(offered, choice).filter((kind) => !links.some(({ provider }) => provider === kind));

  return (
    <>
      <Heading>Connect your email</Heading>
      {links.map((link) => (
        <MailboxCard
          key={`${link.provider} ${link.account}`}
          link={link}
          onConnect={() => connectAgain(link)}
          onDisconnect={() => mailboxes.disconnect(link)}
        />
      ))}
      {!links.length && (
        <Body>
          Sign in once and Tavrel finds the bills in your email for you — the last two weeks, and every new one after.
          It only reads: it never sends, deletes or changes anything.
        </Body>
      )}
      {works && (
        <BigButton
          title={found === null ? 'Look for bills now' : `Looking… ${found} found`}
          disabled={found !== null}
          onPress={mailboxes.look}
        />
      )}
      {passed.length > 0 && <PassedMails mails={passed} filing={filing} onFile={mailboxes.file} />}
      {other ? (
        <ConnectOtherEmail
          key={other.reconnect}
          initialEmail={otherFirst ? businessEmail : undefined}
          reconnect={other.reconnect}
          onDone={(linked) => {
            setOther(undefined);
            keepLinks(linked);
            void mailboxes.look();
          }}
          onCancel={() => setOther(undefined)}
        />
      ) : (
        <>
          {buttons.map((kind, i) => (
            <BigButton
              key={kind}
              variant={i || links.length || otherFirst ? 'ghost' : 'primary'}
              title={kind === 'gmail' ? 'Connect Gmail' : 'Connect Outlook / Hotmail'}
              onPress={() => mailboxes.connect(kind)}
            />
          ))}
          {offered.includes('imap') && (
            <BigButton
              variant={otherFirst && !links.length ? 'primary' : 'ghost'}
              title="Connect BT, Yahoo, iCloud or other"
              onPress={() => setOther({})}
            />
          )}
        </>
      )}
    </>
  );
}
