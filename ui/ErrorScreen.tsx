import { useEffect } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { reportCrash } from '@/lib/link/phone/crash';
import { Text } from './kit/text';
import { colors } from './theme';

type Props = { error: Error; retry: () => unknown };

/** Takes the place of a screen that failed to draw. */
export function ErrorScreen({ error, retry }: Props) {
  useEffect(() => void reportCrash(error, 'render').catch(() => {}), [error]);
  return (
    <View style={styles.screen}>
      <Text role="heading" style={styles.title}>
        That screen fell over
      </Text>
      <Text style={styles.words}>
        It&apos;s been sent to us and your records are safe on the phone. Try it again, or go back.
      </Text>
      <Pressable role="button" onPress={() => void retry()} style={styles.button}>
        <Text style={styles.label}>Try again</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: 28, backgroundColor: colors.bg },
  title: { fontSize: 24, fontWeight: '800' },
  words: { marginTop: 10, fontSize: 16, lineHeight: 23, color: colors.flint },
  button: {
    marginTop: 22,
    minHeight: 56,
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: colors.ink,
  },
  label: { fontSize: 17, fontWeight: '800', textAlign: 'center', color: colors.bg },
});
