import { StyleSheet } from 'react-native';
import { colors, radius, touch } from '@/ui/theme';
import { TextInput, type TextInputProps } from './text';

/** A box to type in. What it is for must be said: `Field` is the one with a label. */
export const TextBox = ({ style, ...rest }: TextInputProps) => <TextInput {...rest} style={[styles.box, style]} />;

const styles = StyleSheet.create({
  box: {
    minHeight: touch.min,
    paddingHorizontal: 16,
    fontSize: 17,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
  },
});
