import { Pressable, StyleSheet } from 'react-native';
import { Small, Text } from '@/ui/kit/text';
import { usePress } from '@/ui/kit/usePress';
import { colors, touch } from '@/ui/theme';

/** Which business is signed in to HMRC, and the way out. */
export function SignOutLine({ vrn, onPress }: { vrn: string; onPress: () => Promise<unknown> }) {
  const press = usePress(onPress);
  return (
    <Pressable role="button" onPress={() => press()} style={({ pressed }) => [styles.line, pressed && styles.pressed]}>
      <Small>
        {`VAT number ${vrn} · `}
        <Text style={styles.link}>Sign out of HMRC</Text>
      </Small>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: { minHeight: touch.min, justifyContent: 'center' },
  pressed: { opacity: 0.85 },
  link: { fontWeight: '700', color: colors.pasture, textDecorationLine: 'underline' },
});
