import { StyleSheet, View } from 'react-native';
import { deskAddress } from '@/lib/account/desk';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { CrossButton } from '@/ui/kit/CrossButton';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { colors } from '@/ui/theme';
import { NotHere } from './NotHere';
import type { Desk } from './useDesk';

/** The addresses whose owners may ask for a way in. */
export const Emails = (desk: Desk) => (
  <Card style={styles.card}>
    <Heading>Let someone in by email</Heading>
    <Body>
      Your accountant, say. They type their email at {deskAddress()} and get a sign-in link. Only emails on this list
      get one.
    </Body>
    {!desk.lists.emails && <NotHere {...desk} />}
    {desk.lists.emails?.map((email) => (
      <View key={email} style={styles.line}>
        <Body style={styles.email}>{desk.busy === email ? `Taking ${email} off…` : email}</Body>
        <CrossButton label={`Take ${email} off the list`} onPress={() => desk.removeEmail(email)} />
      </View>
    ))}
    <Live>
      {desk.takenOff && desk.lists.sessions?.length !== 0 ? (
        <Body>
          {desk.takenOff} gets no more links. A computer that they use may still be signed in: sign it out above.
        </Body>
      ) : null}
    </Live>
    <TextBox
      aria-label="Email"
      placeholder="jo@farm.example"
      inputMode="email"
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="send"
      value={desk.email}
      onChangeText={desk.setEmail}
      onSubmitEditing={desk.addEmail}
      style={styles.box}
    />
    <BigButton title={desk.busy === 'add' ? 'Adding…' : 'Add'} variant="ghost" onPress={desk.addEmail} />
  </Card>
);

const styles = StyleSheet.create({
  card: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, paddingRight: 8 },
  email: { flex: 1, minWidth: 0, fontWeight: '700', color: colors.ink },
  box: { backgroundColor: colors.well },
});
