import { StyleSheet, View } from 'react-native';
import { Body } from '@/ui/kit/text';
import { useSeemsDone } from '@/ui/kit/useSeemsDone';
import { colors, touch } from '@/ui/theme';

type Props = { since: number };

/** Stands in the box's place while the assistant is at work. */
export const HavingALook = ({ since }: Props) => (
  <View style={styles.line}>
    <Body>Tovo's having a look… {useSeemsDone(since)}%</Body>
  </View>
);

/** The same as a part of what stands around it. */
export const Fill = ({ since }: Props) => <View style={[styles.fill, { width: `${useSeemsDone(since)}%` }]} />;

const styles = StyleSheet.create({
  line: { flex: 1, minHeight: touch.min, justifyContent: 'center', paddingHorizontal: 10 },
  fill: { position: 'absolute', top: 0, bottom: 0, left: 0, backgroundColor: colors.track },
});
