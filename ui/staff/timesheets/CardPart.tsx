import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GAP } from '@/ui/kit/ListScreen';
import { colors, radius } from '@/ui/theme';

type Props = {
  place: 'first' | 'middle' | 'last';
  /** Without it the part has no edge of its own, as one that is a `Row`. */
  padded?: boolean;
  children: ReactNode;
};

/** A part of a card that is several lines of a list, so that a long one is drawn only near the screen. */
export const CardPart = ({ place, padded, children }: Props) => (
  <View style={[styles.part, padded && styles.padded, styles[place]]}>{children}</View>
);

const styles = StyleSheet.create({
  part: {
    marginTop: -GAP, // takes back the list's gap
    backgroundColor: colors.surface,
    borderColor: colors.edge,
    borderLeftWidth: 1,
    borderRightWidth: 1,
    borderTopWidth: 1,
    borderTopColor: colors.track,
  },
  padded: { padding: 16 },
  first: {
    marginTop: 0,
    borderTopColor: colors.edge,
    borderTopLeftRadius: radius.card,
    borderTopRightRadius: radius.card,
  },
  middle: {},
  last: {
    borderBottomWidth: 1,
    borderBottomLeftRadius: radius.card,
    borderBottomRightRadius: radius.card,
  },
});
