import { useState } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { daysInMonth, isDay, todayHere, YEARS_BACK } from '@/lib/base/days';
import { fmtDate, toIsoDay } from '@/lib/base/format';
import { dayInFull } from '@/lib/base/when';
import { colors, touch } from '@/ui/theme';
import { BigButton } from './BigButton';
import { Chevron } from './Chevron';
import { DateWheels, type Selection } from './DateWheels';
import { Sheet } from './Sheet';
import { Label, Text } from './text';
import { useLatest } from './useLatest';

type Props = {
  label: string;
  /** YYYY-MM-DD, or DD/MM/YYYY with `uk`. A text that is no such day counts as none. */
  value?: string | null;
  onChange: (value: string) => void;
  uk?: boolean;
  /** For what has happened: takes no day that is still to come. */
  past?: boolean;
  /** The first and the last year to choose from. */
  years?: readonly [first: number, last: number];
};

/** Takes a day: a box that shows it in words, and a sheet with wheels to pick it on. */
export function DateField({ label, value, onChange, uk = false, past = false, years }: Props) {
  const day = read(value, uk);
  const [open, setOpen] = useState(false);
  const [selection, select, latest] = useLatest<Selection>(() => split(day ?? todayHere()));
  const { fontScale } = useWindowDimensions();
  const isToCome = (selected: Selection) => past && join(selected) > todayHere();
  const toCome = isToCome(selection);

  const show = () => {
    select(split(day ?? todayHere()));
    setOpen(true);
  };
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
        onPress={show}
        style={({ pressed }) => [styles.box, pressed && styles.pressed]}
      >
        <Text style={[styles.day, !day && styles.none]}>{day ? dayInFull(day) : PICK}</Text>
        <Chevron />
      </Pressable>
      <Sheet title={label} open={open} onClose={close}>
        <DateWheels
          selection={selection}
          years={yearsFor(split(day ?? todayHere()).year, past, years)}
          onTurn={(change) => select((was) => ({ ...was, ...change }))}
        />
        <View style={styles.buttons}>
          <BigButton
            title="Today"
            variant="ghost"
            onPress={() => pick(todayHere())}
            style={[styles.today, { minWidth: 75 * fontScale }]}
          />
          <BigButton
            title={toCome ? 'Still to come' : 'Done'}
            variant={toCome ? 'ghost' : 'primary'}
            disabled={toCome}
            onPress={() => isToCome(latest.current) || pick(join(latest.current))}
            style={styles.done}
          />
        </View>
      </Sheet>
    </View>
  );
}

const PICK = 'Pick a date';

function read(value: string | null | undefined, uk: boolean) {
  if (uk) return /^\d\d?\/\d\d?\/\d{4}$/.test(value ?? '') ? toIsoDay(value) : null;
  return isDay(value) ? value : null;
}

const split = (day: string): Selection => ({
  year: Number(day.slice(0, 4)),
  month: Number(day.slice(5, 7)),
  day: Number(day.slice(8, 10)),
});

function join({ year, month, day }: Selection) {
  const last = daysInMonth(year, month);
  return [String(year).padStart(4, '0'), pad(month), pad(Math.min(day, last))].join('-');
}
const pad = (n: number) => String(n).padStart(2, '0');

/** The year that the sheet opens on is always among them, so that the wheels never show another day than "Done" gives. */
function yearsFor(opening: number, past: boolean, range?: Props['years']) {
  const now = new Date().getFullYear();
  const [first, last] = range ?? [now - YEARS_BACK, past ? now : now + 2];
  const years = Array.from({ length: Math.max(0, last - first + 1) }, (_, i) => first + i);
  return years.includes(opening) ? years : [...years, opening].sort((a, b) => a - b);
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
  buttons: { flexDirection: 'row', gap: 10, marginTop: 14 },
  today: { flex: 1 },
  done: { flex: 2 },
});
