import { Pressable, StyleSheet, type PressableProps } from 'react-native';
import { colors, touch } from '@/ui/theme';
import { Text } from './text';

export type ChipFill = 'ink' | 'lime';

type Props = Omit<PressableProps, 'style' | 'children'> & {
  label: string;
  on: boolean;
  /** One that is on is filled with ink, as an answer; or with lime, as what a list is narrowed by. */
  fill?: ChipFill;
  dashed?: boolean;
};

/** A small button, for a few that stand side by side. */
export const Chip = ({ label, on, fill = 'ink', dashed, ...rest }: Props) => (
  <Pressable
    role="button"
    {...rest}
    style={({ pressed }) => [styles.chip, dashed && styles.dashed, on && styles[fill], pressed && styles.pressed]}
  >
    <Text style={[styles.label, on && { fontWeight: '700', color: WORDS_ON[fill] }]}>{label}</Text>
  </Pressable>
);

const WORDS_ON = { ink: colors.bg, lime: colors.onLime };

const styles = StyleSheet.create({
  chip: {
    minHeight: touch.min,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 6,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.radius,
  },
  dashed: { borderStyle: 'dashed', borderColor: colors.flint },
  ink: { backgroundColor: colors.ink, borderColor: colors.ink },
  lime: { backgroundColor: colors.lime, borderColor: colors.lime },
  pressed: { opacity: 0.7 },
  label: { fontWeight: '600', fontSize: 16, color: colors.inkSoft },
});
