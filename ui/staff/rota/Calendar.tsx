import { StyleSheet, View } from 'react-native';
import { allLogged, spokenDay, weeksOf } from '@/lib/staff/rota';
import type { RotaDay } from '@/lib/store/staff/rota';
import { Control } from '@/ui/kit/Control';
import { Text } from '@/ui/kit/text';
import { colors, radius, touch } from '@/ui/theme';

type Props = {
  month: string;
  /** Who is on, by the day. */
  days?: ReadonlyMap<string, readonly RotaDay[]>;
  today: string;
  picked: string | null;
  onPick: (day: string | null) => void;
};

/** A month in weeks from Monday. A mark says who is on, and whether the hours are in. */
export const Calendar = ({ month, days, today, picked, onPick }: Props) => (
  <View>
    <View aria-hidden style={styles.week}>
      {['M', 'T', 'W', 'T', 'F', 'S', 'S'].map((weekday, i) => (
        <Text key={i} maxFontSizeMultiplier={MOST} style={styles.weekday}>
          {weekday}
        </Text>
      ))}
    </View>
    {weeksOf(month).map((week, i) => (
      <View key={i} style={styles.week}>
        {week.map((day, weekday) =>
          day ? (
            <Control
              key={day}
              label={spokenDay(day, days?.get(day))}
              open={day === picked}
              onPress={() => onPick(day === picked ? null : day)}
              style={[styles.day, day === today && styles.today, day === picked && styles.picked]}
            >
              <Text aria-hidden maxFontSizeMultiplier={MOST} style={[styles.date, day === today && styles.bold]}>
                {Number(day.slice(8))}
              </Text>
              <Mark entries={days?.get(day) ?? []} />
            </Control>
          ) : (
            <View key={weekday} style={styles.day} />
          ),
        )}
      </View>
    ))}
  </View>
);

/** Seven columns leave no room for larger figures. */
const MOST = 1.6;

/** A ring while somebody's hours are missing; with more than one on, it holds how many. */
function Mark({ entries }: { entries: readonly RotaDay[] }) {
  if (!entries.length) return <View style={styles.noMark} />;
  const isFull = allLogged(entries);
  return (
    <View aria-hidden style={[styles.mark, isFull && styles.full]}>
      {entries.length > 1 && (
        <Text maxFontSizeMultiplier={MOST} style={[styles.count, isFull && styles.onFull]}>
          {entries.length}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  week: { flexDirection: 'row' },
  weekday: { flex: 1, textAlign: 'center', fontWeight: '700', fontSize: 13, color: colors.flint, marginBottom: 6 },
  day: {
    flex: 1,
    alignItems: 'center',
    minHeight: touch.min,
    paddingVertical: 5,
    gap: 2,
    borderWidth: 1.5,
    borderColor: 'transparent',
    borderRadius: radius.chip,
  },
  today: { borderColor: colors.ink },
  picked: { backgroundColor: colors.lime },
  date: { fontSize: 16 },
  bold: { fontWeight: '800' },
  noMark: { height: 18 },
  mark: {
    minWidth: 18,
    minHeight: 18,
    paddingHorizontal: 3,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.ink,
    borderRadius: 99,
  },
  full: { backgroundColor: colors.ink },
  count: { fontWeight: '800', fontSize: 11, lineHeight: 14 },
  onFull: { color: colors.bg },
});
