import type { ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { SLIP } from '@/lib/device/drawnDialogs';
import { useAfter } from './useAfter';

type Props = { moved: unknown; style?: StyleProp<ViewStyle>; children: ReactNode };

/**
 * What a press moves or replaces: for a moment after `moved` changes it takes no tap, or the second of two quick ones
 * would press whatever stands there now.
 */
export function Settling({ moved, style, children }: Props) {
  const settled = useAfter(SLIP, moved);
  return <View style={[style, !settled && styles.untouched]}>{children}</View>;
}

const styles = StyleSheet.create({ untouched: { pointerEvents: 'none' } });
