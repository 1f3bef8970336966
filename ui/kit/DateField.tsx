import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { isDay } from '@/lib/base/days';
import { fmtDate, toIsoDay } from '@/lib/base/format';
import { dayInFull } from '@/lib/base/when';
import { colors, touch } from '@/ui/theme';
import { Chevron } from './Chevron';
import { DaySheet, type Days } from './DaySheet';
import { Label, Text } from './text';

type Props = Days & {
  label: string;
  /** YYYY-MM-DD, or DD/MM/YYYY with `uk`. A text that is no such day counts as none. */
  value?: string | null;
  onChange: (value: string) => void;
  uk?: boolean;
};

/** Takes a day: a box that shows it in words, and a sheet with wheels to pick it on. */
export function DateField({ label, value, onChange, uk = false, ...days }: Props) {
  const day = read(value, uk);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  const pick = (picked: string) => {
    onChange(uk ? fmtDate(picked) : picked);
    close();
  };

  return (
    <View style={styles.field}>
      <Label style={styles.label}>{label}</Label>
      <Pressable
        role="button"
        aria-label={`${label}: ${day ? dayInFull(day) : PICK}`}
        onPress={() => setOpen(true)}
        style={({ pressed }) => [styles.box, pressed && styles.pressed]}
      >
        <Text style={[styles.day, !day && styles.none]}>{day ? dayInFull(day) : PICK}</Text>
        <Chevron />
      </Pressable>
      <DaySheet {...days} title={label} open={open} day={day} onPick={pick} onClose={close} />
    </View>
  );
}

const PICK = 'Pick a date';

function read(value: string | null | undefined, uk: boolean) {
  if (uk) return /^\d\d?\/\d\d?\/\d{4}$/.test(value ?? '') ? toIsoDay(value) : null;
  return isDay(value) ? value : null;
}

const styles = StyleSheet.create({
  field: { marginBottom: 18 },
  label: { marginBottom: 8 },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: touch.min,
    paddingHorizontal: 16,
    backgroundColor: colors.surface,
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: touch.radius,
  },
  pressed: { opacity: 0.8 },
  day: { flex: 1, fontSize: 17 },
  none: { color: colors.flint },
});
