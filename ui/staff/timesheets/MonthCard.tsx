import { StyleSheet, View, type TextStyle } from 'react-native';
import { shareText } from '@/lib/device/share';
import { fmtWages, wageOf } from '@/lib/staff/figures';
import { monthLine, statement, wagesLine, type MonthSheet } from '@/lib/staff/months';
import type { ShiftRecord } from '@/lib/store/staff/shifts';
import { BigButton } from '@/ui/kit/BigButton';
import type { Piece } from '@/ui/kit/pieces';
import { Row } from '@/ui/kit/Row';
import { Hint, Mono, Text } from '@/ui/kit/text';
import { useMaking } from '@/ui/useMaking';
import { CardPart } from './CardPart';
import { EditShift } from './EditShift';

type Head = { month: MonthSheet; open?: boolean; onPress: () => void };

export const MonthHead = ({ month, open = false, onPress }: Head) => (
  <Row card={!open} title={month.label} sub={monthLine(month)} value={wagesLine(month)} open={open} onPress={onPress} />
);

type Editing = {
  /** The day that is being changed, by its id. */
  editing: string | null;
  onEdit: (id: string | null) => void;
  /** What opened for it reaches below the screen. */
  onLow: () => void;
};

/** The days of the month that was picked, under its head. */
export const monthCard = (month: MonthSheet, { editing, onEdit, onLow }: Editing, onClose: () => void): Piece[] => [
  {
    key: `picked ${month.key}`,
    draw: () => (
      <CardPart place="first">
        <MonthHead open month={month} onPress={onClose} />
        <Hint style={styles.hint}>Tap a day to change or delete it.</Hint>
      </CardPart>
    ),
  },
  ...month.rows.map((shift) => ({
    key: shift.id,
    draw: () => (
      <CardPart place="middle">
        {editing === shift.id ? (
          <EditShift shift={shift} onLow={onLow} onDone={() => onEdit(null)} />
        ) : (
          <ShiftRow shift={shift} onPress={() => onEdit(shift.id)} />
        )}
      </CardPart>
    ),
  })),
  { key: `foot ${month.key}`, draw: () => <Foot month={month} onClose={onClose} /> },
];

function ShiftRow({ shift, onPress }: { shift: ShiftRecord; onPress: () => void }) {
  const wage = wageOf(shift);
  return (
    <Row
      title={
        <>
          <Text style={styles.worker}>{shift.worker}</Text>
          <Mono style={styles.day}>{shift.workedOn}</Mono>
        </>
      }
      value={`${shift.hours}h${wage === null ? '' : ` · ${fmtWages(wage)}`}`}
      onPress={onPress}
    />
  );
}

function Foot({ month, onClose }: { month: MonthSheet; onClose: () => void }) {
  const { busy, make } = useMaking('Couldn’t send the wages');
  return (
    <CardPart padded place="last">
      <View style={styles.buttons}>
        <BigButton
          title="Send this month's wages"
          disabled={!!busy}
          onPress={() => make('wages', () => shareText(statement(month), `Wages — ${month.label}`))}
        />
        <BigButton variant="ghost" title="Pick a different month" onPress={onClose} />
      </View>
    </CardPart>
  );
}

const styles = StyleSheet.create({
  hint: { marginTop: 0, paddingHorizontal: 16, paddingBottom: 12 },
  worker: { fontWeight: '700', fontSize: 16 },
  day: { whiteSpace: 'nowrap' } as TextStyle, // a browser would break it at its hyphens
  buttons: { gap: 10 },
});
