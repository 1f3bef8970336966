import type { Ref } from 'react';
import {
  StyleSheet,
  Text as NativeText,
  TextInput as NativeTextInput,
  type StyleProp,
  type TextInputProps as NativeTextInputProps,
  type TextProps,
  type TextStyle,
} from 'react-native';
import { colors, face, type } from '@/ui/theme';

/**
 * The style as the platform gets it. Each face is a font of its own weight: beside it a weight would send Android
 * to the system's font and make a browser smear the letters bolder.
 */
function drawn(style: StyleProp<TextStyle>): TextStyle {
  const { fontWeight, ...rest } = StyleSheet.flatten(face(style));
  return rest.fontFamily?.match(/^(Manrope|JetBrainsMono)/) ? rest : { ...rest, fontWeight };
}

const draw = (base: TextStyle, { style, ...rest }: TextProps) => <NativeText {...rest} style={drawn([base, style])} />;

export const Text = (props: TextProps) => draw(styles.text, props);
export const Body = (props: TextProps) => draw(styles.body, props);
/** What explains what stands above it, in grey. */
export const Hint = (props: TextProps) => draw(styles.hint, props);
/** Small print, in grey too. */
export const Small = (props: TextProps) => draw(styles.small, props);
export const Label = (props: TextProps) => draw(styles.label, props);
export const Mono = (props: TextProps) => draw(styles.mono, props);
/** Under the screen's own title. */
export const Heading = (props: TextProps) => draw(styles.heading, { ...second, ...props });
// Figures this large stop growing with the phone's text size before they would break in two.
export const Slab = (props: TextProps) => draw(styles.slab, { maxFontSizeMultiplier: 1.6, ...props });
export const BigNumber = (props: TextProps) => draw(styles.bigNumber, { maxFontSizeMultiplier: 1.4, ...props });

// The level is a browser's alone, and no type of React Native's knows it.
const second: TextProps & { 'aria-level': number } = { role: 'heading', 'aria-level': 2 };

export type TextInputProps = NativeTextInputProps & { ref?: Ref<NativeTextInput> };

/** A bare box for text; `Field` is the one with a label. */
export const TextInput = ({ style, ...rest }: TextInputProps) => (
  <NativeTextInput placeholderTextColor={colors.flint} {...rest} style={drawn([styles.text, style])} />
);

const styles = StyleSheet.create({
  text: { fontFamily: type.sans, color: colors.ink },
  body: { fontFamily: type.sans, fontSize: 16, lineHeight: 23, color: colors.inkSoft },
  hint: { fontFamily: type.sans, fontSize: 16, lineHeight: 23, color: colors.flint, marginTop: 8 },
  small: { fontFamily: type.sans, fontSize: 14, lineHeight: 20, color: colors.flint },
  label: { fontFamily: type.sansBold, fontWeight: '700', fontSize: 13, letterSpacing: 0, color: colors.flint },
  mono: { fontFamily: type.mono, fontSize: 13, color: colors.inkSoft },
  heading: { fontFamily: type.sansBold, fontWeight: '800', fontSize: 17, color: colors.ink },
  slab: { fontFamily: type.sansBold, fontSize: 30, lineHeight: 34, letterSpacing: -1, color: colors.ink },
  bigNumber: { fontFamily: type.sansBold, fontSize: 52, lineHeight: 56, letterSpacing: -2, color: colors.ink },
});
