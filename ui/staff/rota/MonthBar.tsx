import { Pressable, StyleSheet, View } from 'react-native';
import { monthInFull } from '@/lib/base/when';
import { monthAfter } from '@/lib/staff/rota';
import { cardLook } from '@/ui/kit/Card';
import { Live } from '@/ui/kit/Live';
import { Heading, Text } from '@/ui/kit/text';
import { touch } from '@/ui/theme';

type Props = { month: string; onMonth: (month: string) => void };

/** The month that is shown, between those before and after it. */
export const MonthBar = ({ month, onMonth }: Props) => (
  <View style={styles.bar}>
    <Arrow sign="‹" label="Previous month" onPress={() => onMonth(monthAfter(month, -1))} />
    <Live style={styles.month}>
      <Heading style={styles.words}>{monthInFull(month)}</Heading>
    </Live>
    <Arrow sign="›" label="Next month" onPress={() => onMonth(monthAfter(month, 1))} />
  </View>
);

const Arrow = ({ sign, label, onPress }: { sign: string; label: string; onPress: () => void }) => (
  <Pressable
    role="button"
    aria-label={label}
    onPress={onPress}
    style={({ pressed }) => [styles.arrow, pressed && styles.pressed]}
  >
    <Text style={styles.sign}>{sign}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  month: { flex: 1 },
  words: { textAlign: 'center' },
  arrow: { ...cardLook, width: touch.min, minHeight: touch.min, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.85 },
  sign: { fontWeight: '700', fontSize: 26, lineHeight: 30 },
});
