import { StyleSheet, View } from 'react-native';
import { Chip, type ChipFill } from './Chip';
import { chosen } from './chosen';

type Props<Key extends string> = {
  /** A `dashed` one leads to more of them. */
  options: readonly { key: Key; label: string; dashed?: boolean }[];
  /** One key, or a list where several can be on. */
  value?: Key | '' | readonly Key[] | null;
  /** Gets the pressed chip's key, on or off: the screen decides what a second press does. */
  onChange: (key: Key) => void;
  /** Announced as check boxes. */
  multi?: boolean;
  fill?: ChipFill;
};

/** A few named options to pick from, on as many lines as they need. */
export const Chips = <Key extends string>({ options, value, onChange, multi, fill }: Props<Key>) => (
  <View style={styles.row}>
    {options.map(({ key, label, dashed }) => {
      const on = Array.isArray(value) ? value.includes(key) : value === key;
      return (
        <Chip
          key={key}
          label={label}
          on={on}
          fill={fill}
          dashed={dashed}
          onPress={() => onChange(key)}
          {...(multi ? { role: 'checkbox', 'aria-checked': on } : chosen(on))}
        />
      );
    })}
  </View>
);

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginVertical: 10 } });
