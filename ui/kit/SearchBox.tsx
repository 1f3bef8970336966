import { Pressable, StyleSheet, View } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { Text, TextInput } from './text';

type Props = { placeholder: string; value: string; onChangeText: (text: string) => void };

/** A box to search a list with, and a button that empties it. */
export const SearchBox = ({ placeholder, value, onChangeText }: Props) => (
  <View style={styles.box}>
    <TextInput
      aria-label={placeholder}
      placeholder={placeholder}
      value={value}
      onChangeText={onChangeText}
      autoCapitalize="characters"
      autoCorrect={false}
      style={styles.text}
    />
    {value ? (
      <Pressable
        role="button"
        aria-label="Clear"
        onPress={() => onChangeText('')}
        style={({ pressed }) => [styles.clear, pressed && styles.pressed]}
      >
        <Text style={styles.cross}>×</Text>
      </Pressable>
    ) : null}
  </View>
);

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    marginBottom: 14,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.radius,
  },
  text: { flex: 1, minWidth: 0, minHeight: touch.min, paddingHorizontal: 16, fontSize: 17 },
  clear: { width: touch.min, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.85 },
  cross: { fontSize: 24, color: colors.flint },
});
