import { Pressable, StyleSheet, View } from 'react-native';
import { colors, radius, touch } from '@/ui/theme';
import { chosen } from './chosen';
import { useLargeText, wordWide } from './largeText';
import { Text } from './text';

type Props<Key extends string> = {
  options: readonly { key: Key; label: string }[];
  value?: Key | null;
  onChange: (key: Key) => void;
};

/** A row of two or three buttons, one of which is chosen. Four stand two by two, so that their words stay on a line. */
export function Choice<Key extends string>({ options, value, onChange }: Props<Key>) {
  const large = useLargeText();
  const pairs = options.length > 3;
  return (
    <View style={[styles.row, large && styles.column]}>
      {options.map(({ key, label }) => {
        const on = key === value;
        return (
          <Pressable
            key={key}
            role="button"
            {...chosen(on)}
            onPress={() => onChange(key)}
            style={[styles.option, wordWide, pairs && styles.half, large && styles.line, on && styles.on]}
          >
            <Text style={[styles.label, on && styles.onLabel]}>{label}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 18 },
  column: { flexDirection: 'column', flexWrap: 'nowrap' },
  half: { flexBasis: '40%' },
  line: { flex: 0, flexBasis: 'auto' },
  option: {
    flex: 1,
    minHeight: touch.min,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 6,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
  on: { backgroundColor: colors.ink, borderColor: colors.ink },
  label: { fontWeight: '600', fontSize: 16, textAlign: 'center', color: colors.inkSoft },
  onLabel: { fontWeight: '700', color: colors.bg },
});
