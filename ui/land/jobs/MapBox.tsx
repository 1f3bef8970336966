import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { radius } from '@/ui/theme';

type Props = {
  /** A finger that lands on it scrolls the page. */
  still?: boolean;
  children: ReactNode;
};

/** Nearly half the screen for a map: what lies on neighbouring fields can be told apart, and the page still be scrolled. */
export function MapBox({ still = false, children }: Props) {
  const { height } = useWindowDimensions();
  return <View style={[styles.map, { height: Math.max(220, height * 0.45) }, still && styles.still]}>{children}</View>;
}

const styles = StyleSheet.create({
  map: { borderRadius: radius.card, overflow: 'hidden' },
  still: { pointerEvents: 'none' },
});
