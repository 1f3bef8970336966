import { Pressable, StyleSheet, View } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { chosen } from './chosen';
import { Text } from './text';

type Props<Key extends string> = {
  /** A `dashed` one leads to more of them. */
  options: readonly { key: Key; label: string; dashed?: boolean }[];
  /** One key, or a list where several can be on. */
  value?: Key | '' | readonly Key[] | null;
  /** Gets the pressed chip's key, on or off: the screen decides what a second press does. */
  onChange: (key: Key) => void;
  /** Announced as check boxes. */
  multi?: boolean;
};

/** A few named options to pick from, on as many lines as they need. */
export const Chips = <Key extends string>({ options, value, onChange, multi }: Props<Key>) => (
  <View style={styles.row}>
    {options.map(({ key, label, dashed }) => {
      const on = Array.isArray(value) ? value.includes(key) : value === key;
      return (
        <Pressable
          key={key}
          role={multi ? 'checkbox' : 'button'}
          {...(multi ? { 'aria-checked': on } : chosen(on))}
          onPress={() => onChange(key)}
          style={({ pressed }) => [styles.chip, dashed && styles.dashed, on && styles.on, pressed && styles.pressed]}
        >
          <Text style={[styles.label, on && styles.onLabel]}>{label}</Text>
        </Pressable>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginVertical: 10 },
  chip: {
    minHeight: touch.min,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 6,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.radius,
  },
  dashed: { borderStyle: 'dashed', borderColor: colors.flint },
  on: { backgroundColor: colors.ink, borderColor: colors.ink },
  pressed: { opacity: 0.7 },
  label: { fontWeight: '600', fontSize: 16, color: colors.inkSoft },
  onLabel: { fontWeight: '700', color: colors.bg },
});
