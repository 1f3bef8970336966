import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = { code: string; busy: boolean; onAdd: (code: string) => Promise<unknown> };

/** Where a farm says who told it. */
export function ClaimCard({ code, busy, onAdd }: Props) {
  const [typed, setTyped] = useState(code);
  const isReady = !busy && !!typed.trim();
  return (
    <Card>
      <Heading>Did someone tell you about Tavrel?</Heading>
      <Body style={styles.words}>
        Put in their code and their farm gets a thank-you. It can only be added in your farm&apos;s first 30 days.
      </Body>
      <Field
        label="Their code"
        placeholder="AB12CD"
        autoCapitalize="characters"
        autoCorrect={false}
        returnKeyType="done"
        value={typed}
        onChangeText={(text) => setTyped(text.toUpperCase())}
        onSubmitEditing={() => isReady && void onAdd(typed)}
        style={styles.box}
      />
      <BigButton title={busy ? 'Adding…' : 'Add their code'} disabled={!isReady} onPress={() => onAdd(typed)} />
    </Card>
  );
}

const styles = StyleSheet.create({
  words: { marginTop: 8, marginBottom: 14 },
  box: { backgroundColor: colors.well },
});
