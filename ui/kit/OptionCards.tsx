import { Pressable, StyleSheet, View } from 'react-native';
import { colors } from '@/ui/theme';
import { cardLook } from './Card';
import { chosen } from './chosen';
import { Text } from './text';

type Props<Key extends string> = {
  options: readonly { key: Key; title: string; sub?: string }[];
  value?: Key | null;
  onChange: (key: Key) => void;
};

/** Options that each need a line to say what they are; one is chosen. */
export const OptionCards = <Key extends string>({ options, value, onChange }: Props<Key>) => (
  <View style={styles.cards}>
    {options.map(({ key, title, sub }) => (
      <Pressable
        key={key}
        role="button"
        {...chosen(key === value)}
        onPress={() => onChange(key)}
        style={({ pressed }) => [styles.card, key === value && styles.on, pressed && styles.pressed]}
      >
        <Text style={styles.title}>{title}</Text>
        {sub && <Text style={styles.sub}>{sub}</Text>}
      </Pressable>
    ))}
  </View>
);

const styles = StyleSheet.create({
  cards: { gap: 12, marginBottom: 18 },
  card: { ...cardLook, minHeight: 72, justifyContent: 'center', paddingVertical: 14, paddingHorizontal: 16 },
  // The thicker border takes from the padding, so that the words stay where they are.
  on: {
    paddingVertical: 13,
    paddingHorizontal: 15,
    backgroundColor: colors.lime,
    borderWidth: 2,
    borderColor: colors.pasture,
  },
  pressed: { opacity: 0.85 },
  title: { fontWeight: '800', fontSize: 17 },
  sub: { marginTop: 1, fontSize: 13.5, color: colors.inkSoft },
});
