import { StyleSheet } from 'react-native';
import type { TextInputProps } from '@/ui/kit/text';
import { TextBox } from '@/ui/kit/TextBox';
import { colors } from '@/ui/theme';

/** A box for a farm's code, which has capitals only. */
export const CodeBox = (props: TextInputProps) => (
  <TextBox
    accessibilityLabel="Farm code"
    autoCapitalize="characters"
    autoCorrect={false}
    {...props}
    style={styles.box}
  />
);

const styles = StyleSheet.create({ box: { backgroundColor: colors.well } });
