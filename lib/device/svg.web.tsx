import type { SVGProps } from 'react';
import { StyleSheet } from 'react-native';
import type { SvgProps } from 'react-native-svg';
import type * as phone from './svg';

// A browser draws by itself. The phone's package would only hand the shapes on to it, and weighs more than all our icons.

const Drawing = ({ style, accessibilityLabel, ...rest }: SvgProps) => (
  <svg
    {...({ ...rest, style: StyleSheet.flatten(style) } as SVGProps<SVGSVGElement>)}
    aria-label={accessibilityLabel}
  />
);

export const Svg = Drawing as unknown as typeof phone.Svg;
export const Circle = 'circle' as unknown as typeof phone.Circle;
export const Path = 'path' as unknown as typeof phone.Path;
export const Rect = 'rect' as unknown as typeof phone.Rect;
