import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { daysInMonth, todayHere, YEARS_BACK } from '@/lib/base/days';
import { BigButton } from './BigButton';
import { DateWheels, type Selection } from './DateWheels';
import { Sheet } from './Sheet';
import { useLatest } from './useLatest';

/** Which days may be picked. */
export type Days = {
  /** For what has happened: takes no day that is still to come. */
  past?: boolean;
  /** The first and the last year to choose from. */
  years?: readonly [first: number, last: number];
};

type Picking = Days & {
  /** What the wheels start from, as YYYY-MM-DD; today where there is none. */
  day?: string | null;
  onPick: (day: string) => void;
};

type Props = Picking & {
  title: string;
  open: boolean;
  onClose: () => void;
  /** Words above the wheels. */
  children?: ReactNode;
};

/** Asks for a day on wheels; today is one tap. */
export const DaySheet = ({ title, open, onClose, children, ...picking }: Props) => (
  <Sheet title={title} open={open} onClose={onClose}>
    {children}
    <Wheels key={String(open)} {...picking} />
  </Sheet>
);

function Wheels({ day, onPick, past = false, years }: Picking) {
  const start = split(day ?? todayHere());
  const [selection, select, latest] = useLatest<Selection>(() => start);
  const { fontScale } = useWindowDimensions();
  const isToCome = (selected: Selection) => past && join(selected) > todayHere();
  const toCome = isToCome(selection);
  return (
    <>
      <DateWheels
        selection={selection}
        years={yearsFor(start.year, past, years)}
        onTurn={(change) => select((was) => ({ ...was, ...change }))}
      />
      <View style={styles.buttons}>
        <BigButton
          title="Today"
          variant="ghost"
          onPress={() => onPick(todayHere())}
          style={[styles.today, { minWidth: 75 * fontScale }]}
        />
        <BigButton
          title={toCome ? 'Still to come' : 'Done'}
          variant={toCome ? 'ghost' : 'primary'}
          disabled={toCome}
          onPress={() => isToCome(latest.current) || onPick(join(latest.current))}
          style={styles.done}
        />
      </View>
    </>
  );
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
function yearsFor(opening: number, past: boolean, range?: Days['years']) {
  const now = new Date().getFullYear();
  const [first, last] = range ?? [now - YEARS_BACK, past ? now : now + 2];
  const years = Array.from({ length: Math.max(0, last - first + 1) }, (_, i) => first + i);
  return years.includes(opening) ? years : [...years, opening].sort((a, b) => a - b);
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 10, marginTop: 14 },
  today: { flex: 1 },
  done: { flex: 2 },
});
