import { ScrollView, StyleSheet, View } from 'react-native';
import { Chip } from './Chip';
import { chosen } from './chosen';
import { Body, Label } from './text';
import { usePress } from './usePress';

type Props<Key extends string> = {
  label: string;
  /** Stands between the label and the buttons. */
  why?: string;
  /** A `dashed` one leads to more of them. */
  options: readonly { key: Key; label: string; dashed?: boolean }[];
  /** The chosen option; left out where a press acts at once. */
  value?: Key | null;
  /** While the work of a press runs, further presses do nothing. */
  onPress: (key: Key) => unknown;
  /** On one line that scrolls sideways. */
  scroll?: boolean;
};

/** A line of small buttons under its label: a filter's options, or what to do with the picked animals. */
export function ChipRow<Key extends string>({ label, why, options, value, onPress, scroll }: Props<Key>) {
  const press = usePress(onPress);
  const chips = options.map((option) => {
    const on = option.key === value;
    return (
      <Chip
        key={option.key}
        fill="lime"
        label={option.label}
        on={on}
        dashed={option.dashed}
        onPress={() => press(option.key)}
        {...(value !== undefined && chosen(on))}
      />
    );
  });
  return (
    <View role="group" aria-label={label} style={styles.block}>
      <Label>{label}</Label>
      {why && <Body>{why}</Body>}
      {scroll ? (
        <ScrollView
          horizontal
          keyboardShouldPersistTaps="handled"
          showsHorizontalScrollIndicator={false}
          style={styles.outside}
          contentContainerStyle={[styles.row, styles.inside]}
        >
          {chips}
        </ScrollView>
      ) : (
        <View style={[styles.row, styles.wrap]}>{chips}</View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: 6 },
  row: { flexDirection: 'row', gap: 8 },
  wrap: { flexWrap: 'wrap' },
  // A chip cut off by the screen's edge shows that there are more.
  outside: { marginHorizontal: -20 },
  inside: { paddingHorizontal: 20 },
});
