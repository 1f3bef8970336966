import { StyleSheet, type StyleProp, type TextStyle } from 'react-native';

/** Names that share a value stay apart: each names a role, and changes alone. */
export const colors = {
  ink: '#111111',
  inkSoft: '#3D3F3A',
  flint: '#6B6E66',
  bg: '#F7F7F4',
  surface: '#FFFFFF',
  well: '#F7F7F4',
  track: '#E4E5E0',
  rule: '#E4E5E0',
  edge: '#E4E5E0',
  /** Good states, money in, links. */
  pasture: '#111111',
  /** Warnings, errors, money out. */
  twine: '#B23A0C',
  twineTint: '#FFE9DF',
  /** The bright signal: badges, the unread dot, the Record tab. */
  twineFixed: '#FF5A1F',
  onTwine: '#111111',
  /** What is picked in a list. */
  lime: '#DADBD5',
  onLime: '#111111',
  stop: '#C62828',
  stopTint: '#FDE7E5',
  wait: '#B26A00',
  waitTint: '#FFF1D6',
  go: '#2E7D32',
  goTint: '#E3F3E4',
  /** Dark grounds (camera, scanner, small map) and what is drawn on them. */
  black: '#111111',
  milkFixed: '#F7F7F4',
  flintD: '#9A9D95',
  black2: '#1A1A18',
  ruleD: '#2E2F2B',
  beefTile: '#FBE1DE',
  dairyTile: '#DFEBFA',
  sheepTile: '#FBF0C9',
} as const;

export const space = { xs: 6, s: 10, m: 16, l: 22, xl: 36 } as const;

/** Every control is at least `min` high: it is pressed with a wet glove. */
export const touch = { min: 54, radius: 14 } as const;

export const radius = { control: 14, card: 18, chip: 8, disc: 12 } as const;

export const sticker = { lift: 0, button: 0, sink: 0 } as const;

/** Font faces, under the names that the root layout loads them by. */
export const type = {
  sans: 'Manrope_500Medium',
  sansBold: 'Manrope_800ExtraBold',
  slab: 'Manrope_800ExtraBold',
  body: 'Manrope_500Medium',
  mono: 'JetBrainsMono_500Medium',
} as const;

/** The corner of a tag-shaped box of this height. */
export const tagShape = (height: number) => ({ borderRadius: Math.min(radius.card, 0.3 * height) });

const SANS: Record<string, string> = {
  '600': 'Manrope_600SemiBold',
  '700': 'Manrope_700Bold',
  bold: 'Manrope_700Bold',
  '800': 'Manrope_800ExtraBold',
  '900': 'Manrope_800ExtraBold',
};
const MONO: Record<string, string> = {
  '700': 'JetBrainsMono_700Bold',
  bold: 'JetBrainsMono_700Bold',
  '800': 'JetBrainsMono_700Bold',
  '900': 'JetBrainsMono_700Bold',
};

/**
 * Gives a text style the loaded face of its weight. Each weight is a font of its own: asked for a bold of the
 * medium face, a phone would smear that or fall back to another font. So styles set weights, never faces.
 */
export function face(style?: StyleProp<TextStyle>): StyleProp<TextStyle> {
  const flat = StyleSheet.flatten(style);
  if (!flat) return style;
  const { fontFamily: family, fontWeight: weight } = flat;
  const mono = family?.startsWith('JetBrainsMono');
  if (family && !mono && !family.startsWith('Manrope')) return style;
  if (weight === undefined) return family ? style : [style, { fontFamily: type.sans }];
  const found = mono ? (MONO[weight] ?? type.mono) : (SANS[weight] ?? type.sans);
  return found === family ? style : [style, { fontFamily: found }];
}
