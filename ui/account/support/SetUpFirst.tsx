import { StyleSheet } from 'react-native';
import { CONTACT_EMAIL } from '@/lib/account/support/chat';
import { Icon } from '@/ui/icons';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading } from '@/ui/kit/text';

/** In place of the chat on a phone without a farm. */
export const SetUpFirst = () => (
  <Screen style={styles.page}>
    <Icon name="tovo" size={44} />
    <Heading>Set your farm up first</Heading>
    <Body style={styles.words}>
      Ask us is tied to your farm so we know whose records we're looking at. Make or join a farm in More, then come
      back. In a hurry? Email {CONTACT_EMAIL}.
    </Body>
  </Screen>
);

const styles = StyleSheet.create({
  page: { alignItems: 'center', gap: 12, paddingTop: 60 },
  words: { textAlign: 'center' },
});
