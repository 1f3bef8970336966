import { Children, type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';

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
        (field, i) =>
          field && <View style={[styles.half, { flexBasis: (widths[i] ?? 130) * fontScale }]}>{field}</View>,
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // Under labels of one line and of two the boxes stand level.
  pair: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', columnGap: 12 },
  half: { flexGrow: 1, flexShrink: 1 },
});
