import { StyleSheet } from 'react-native';
import { TextInput, type TextInputProps } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';

/** A box for a farm's code, which has capitals only. */
export const CodeBox = (props: TextInputProps) => (
  <TextInput
    accessibilityLabel="Farm code"
    autoCapitalize="characters"
    autoCorrect={false}
    {...props}
    style={styles.box}
  />
);

const styles = StyleSheet.create({
  box: {
    minHeight: touch.min,
    paddingHorizontal: 16,
    fontSize: 17,
    backgroundColor: colors.well,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
});
