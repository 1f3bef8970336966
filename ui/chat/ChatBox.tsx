import { StyleSheet, type TextStyle } from 'react-native';
import { TextInput } from '@/ui/kit/text';
import { colors, touch } from '@/ui/theme';

type Props = { label: string; value: string; onChangeText: (text: string) => void };

/** The box that a message is typed in. */
export const ChatBox = ({ label, ...rest }: Props) => (
  <TextInput multiline aria-label={label} placeholder={label} style={[styles.box, growing]} {...rest} />
);

// On the phone the box grows with its text by itself; a browser has to be told.
const growing = { fieldSizing: 'content' } as unknown as TextStyle;

const styles = StyleSheet.create({
  box: {
    flex: 1,
    minHeight: touch.min,
    maxHeight: 140,
    paddingHorizontal: 16,
    paddingVertical: 15,
    fontSize: 17,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.min / 2,
  },
});
