import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { setNino } from '@/lib/books/incomeTax/itsa';
import type { ItsaAtHmrc } from '@/lib/books/incomeTax/taxQuarters';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { tellNotSent, type AtHmrc } from '../useHmrc';
import { SendButton } from './SendButton';
import { useRunning } from './useRunning';

/** Asks for the number that HMRC knows the farmer by. */
export function NumberCard({ send, loadAnew }: AtHmrc<ItsaAtHmrc>) {
  const running = useRunning();
  const [typed, setTyped] = useState('');
  const save = () =>
    running.run('nino', async () => {
      try {
        await send(
          () => setNino(typed),
          ({ status }) => !!status?.nino,
        );
        await loadAnew();
        setTyped('');
      } catch (error) {
        await tellNotSent(error, 'Not saved');
      }
    });
  return (
    <Card style={styles.card}>
      <Heading>Your National Insurance number</Heading>
      <Body style={styles.hint}>HMRC know your Income Tax by it. It's on your payslips, P60 or tax letters.</Body>
      <Field
        label="National Insurance number"
        placeholder="QQ 12 34 56 C"
        autoCapitalize="characters"
        autoCorrect={false}
        value={typed}
        onChangeText={setTyped}
      />
      <SendButton
        title="Save"
        busyTitle="Saving…"
        name="nino"
        variant="primary"
        running={running}
        off={!typed.trim()}
        onPress={save}
      />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 8 }, hint: { color: colors.flint, marginBottom: 8 } });
