import { StyleSheet, type TextProps, type TextStyle } from 'react-native';
import { Small } from '@/ui/kit/text';

/** Words that explain the map: enlarged, they would cover it. */
export const Caption = ({ style, ...props }: TextProps) => (
  <Small maxFontSizeMultiplier={1.3} {...props} style={[styles.caption, style]} />
);

const styles = StyleSheet.create({
  // A browser can't cap their size, so there they stay as they are.
  caption: { flexShrink: 1, fontSize: 13, lineHeight: 20, textSizeAdjust: '100%' } as TextStyle,
});
