import { StyleSheet, View, type TextStyle } from 'react-native';
import { colors, radius, touch } from '@/ui/theme';
import { Label, TextInput, type TextInputProps } from './text';

/** A labelled text box. */
export const Field = ({ label, style, ...rest }: TextInputProps & { label: string }) => (
  <View style={styles.field}>
    <Label style={styles.label}>{label}</Label>
    <TextInput aria-label={label} {...rest} style={[styles.box, rest.multiline && tall, style]} />
  </View>
);

// On the phone such a box grows with its text by itself; a browser has to be told.
const tall = { textAlignVertical: 'top', fieldSizing: 'content' } as TextStyle;

const styles = StyleSheet.create({
  field: { marginBottom: 18 },
  label: { marginBottom: 8 },
  box: {
    minHeight: touch.min,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.control,
    paddingHorizontal: 16,
    fontSize: 17,
  },
});
