import { StyleSheet, View, type ViewProps } from 'react-native';
import { colors, radius } from '@/ui/theme';

/** What every card looks like, for those that are also buttons. */
export const cardLook = {
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: colors.edge,
  borderRadius: radius.card,
} as const;

/** Cards lie flat: a `lifted` one looks like any other. */
export const Card = ({ lifted, style, ...rest }: ViewProps & { lifted?: boolean }) => (
  <View {...rest} style={[styles.card, style]} />
);

const styles = StyleSheet.create({
  card: { ...cardLook, padding: 18 },
});
