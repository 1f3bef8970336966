import { StyleSheet, View } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Body, Heading, Small } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { NotHere } from './NotHere';
import type { Desk } from './useDesk';

/** The computers that are signed in, each with its way out. */
export function Computers(desk: Desk) {
  const { sessions } = desk.lists;
  return (
    <Card style={styles.card}>
      <Heading>Computers signed in</Heading>
      {!sessions ? <NotHere {...desk} /> : sessions.length === 0 && <Body>None yet.</Body>}
      {sessions?.map((session) => {
        const name = session.label || 'Computer';
        return (
          <View key={session.token} style={styles.line}>
            <View style={styles.words}>
              <Body style={styles.name}>{name}</Body>
              <Small>Last used {(session.lastSeen || session.since).slice(0, 10)}</Small>
            </View>
            <LinkLine
              title={desk.busy === session.token ? 'Signing out…' : 'Sign out'}
              label={`Sign out ${name}`}
              warns
              onPress={() => desk.signOut(session)}
            />
          </View>
        );
      })}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 14 },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
  name: { fontWeight: '700', color: colors.ink },
});
