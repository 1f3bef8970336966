import type { ReactNode } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { useSettling } from './useSettling';

type Props = { moved: unknown; style?: StyleProp<ViewStyle>; children: ReactNode };

/** A part of a screen that `useSettling` guards. */
export const Settling = ({ moved, style, children }: Props) => (
  <View style={[style, useSettling(moved)]}>{children}</View>
);
