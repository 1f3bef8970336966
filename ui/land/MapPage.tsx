import { Stack } from 'expo-router';
import { useMemo, type ReactNode } from 'react';
import { ScrollView, StyleSheet, type DimensionValue, type StyleProp, type ViewStyle } from 'react-native';
import { Frame, pageWide, scrolling, useInsets } from '@/ui/kit/Frame';
import { colors } from '@/ui/theme';

type Props = {
  title: string;
  /** A `FarmMap`. It has what room the controls leave. */
  map: ReactNode;
  /** How high the controls may stand before they scroll. */
  most?: DimensionValue;
  /** Laid over the controls' own style. */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** A screen that is a map, with the controls for it beneath. */
export function MapPage({ title, map, most = '54%', style, children }: Props) {
  const { bottom } = useInsets();
  // On a map a finger is drawn from side to side, as a swipe back goes. Each move of it mustn't have the header drawn anew.
  const header = useMemo(() => <Stack.Screen options={{ title, gestureEnabled: false }} />, [title]);
  return (
    <Frame footed>
      {header}
      {map}
      <ScrollView
        {...scrolling}
        automaticallyAdjustKeyboardInsets={false}
        style={[styles.sheet, { maxHeight: most }]}
        contentContainerStyle={[styles.inside, { paddingBottom: 14 + bottom }, style]}
      >
        {children}
      </ScrollView>
    </Frame>
  );
}

const styles = StyleSheet.create({
  sheet: { flexGrow: 0, flexShrink: 1, backgroundColor: colors.bg },
  inside: { ...pageWide, gap: 10, padding: 14 },
});
