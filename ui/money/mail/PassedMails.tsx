import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { PASSED_WHY, type PassedMail } from '@/lib/money/mail/mailbox';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading, Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { mails: PassedMail[]; filing?: PassedMail; onFile: (mail: PassedMail) => unknown };

/** The mails that were looked at and not filed, behind a line that opens them. */
export function PassedMails({ mails, filing, onFile }: Props) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <LinkLine
        title={`${open ? 'Hide' : 'Looked at, not filed'} (${mails.length}) ${open ? '‹' : '›'}`}
        open={open}
        onPress={() => setOpen(!open)}
      />
      {open &&
        mails.map((mail) => {
          const { provider, account, id, sender, subject, reason } = mail;
          return (
            <Card key={`${provider} ${account} ${id}`} style={styles.card}>
              <Heading numberOfLines={1}>{sender.replace(/\s*<[^>]*>/, '').trim() || sender}</Heading>
              <Body numberOfLines={2}>{subject}</Body>
              <Text style={styles.why}>{(Object.hasOwn(PASSED_WHY, reason) && PASSED_WHY[reason]) || reason}</Text>
              {reason !== 'duplicate' && reason !== 'gone' && (
                <LinkLine
                  title={filing === mail ? 'Filing…' : "That's a bill — file it"}
                  disabled={filing === mail}
                  onPress={() => onFile(mail)}
                />
              )}
            </Card>
          );
        })}
    </>
  );
}

const styles = StyleSheet.create({ card: { gap: 4 }, why: { fontSize: 14, color: colors.flint } });
