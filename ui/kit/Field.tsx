import { StyleSheet, View } from 'react-native';
import { colors, radius, touch } from '@/ui/theme';
import { Label, TextInput, type TextInputProps } from './text';

/** A labelled text box. */
export const Field = ({ label, style, ...rest }: TextInputProps & { label: string }) => (
  <View style={styles.field}>
    <Label style={styles.label}>{label}</Label>
    <TextInput accessibilityLabel={label} {...rest} style={[styles.box, rest.multiline && styles.tall, style]} />
  </View>
);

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
  tall: { textAlignVertical: 'top' },
});
