import { Children, type ReactNode } from 'react';
import { Platform, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';

type Props = {
  /** What each field needs at least, from the left. */
  widths?: readonly number[];
  children: ReactNode;
};

/** Two or three fields side by side; in large text one stands over the other. */
export function FieldPair({ widths = [], children }: Props) {
  const { fontScale } = useWindowDimensions();
  return (
    <View style={styles.pair}>
      {Children.map(
        children,
        (field, i) => field && <View style={[styles.half, textWide(widths[i] ?? 130, fontScale)]}>{field}</View>,
      )}
    </View>
  );
}

/** A width that grows with the text. A browser doesn't tell its text size, but it can measure in lines of that text. */
export const textWide = (width: number, fontScale: number): ViewStyle =>
  Platform.OS === 'web'
    ? ({ lineHeight: '10px', flexBasis: `${width / 10}lh` } as object)
    : { flexBasis: width * fontScale };

const styles = StyleSheet.create({
  // Under labels of one line and of two the boxes stand level.
  pair: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', columnGap: 12 },
  half: { flexGrow: 1, flexShrink: 1 },
});
