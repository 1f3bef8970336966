import { StyleSheet, View, type TextStyle } from 'react-native';
import { Label, type TextInputProps } from './text';
import { TextBox } from './TextBox';

/** A labelled text box. */
export const Field = ({ label, style, ...rest }: TextInputProps & { label: string }) => (
  <View style={styles.field}>
    <Label style={styles.label}>{label}</Label>
    <TextBox aria-label={label} {...rest} style={[rest.multiline && tall, style]} />
  </View>
);

// On the phone such a box grows with its text by itself; a browser has to be told.
const tall = { textAlignVertical: 'top', fieldSizing: 'content', paddingVertical: 14 } as TextStyle;

const styles = StyleSheet.create({
  field: { marginBottom: 18 },
  label: { marginBottom: 8 },
});
