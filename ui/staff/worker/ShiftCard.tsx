import { StyleSheet, View } from 'react-native';
import { isSure, tell } from '@/lib/device/dialogs';
import { dayLabel, hoursLine } from '@/lib/staff/myHours';
import { unbookHours, type StaffShift } from '@/lib/staff/worker';
import { Icon } from '@/ui/icons';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Row } from '@/ui/kit/Row';
import { Text } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { takeOut } from '@/ui/trySave';

type Props = { shift: StaffShift; today: string; load: () => Promise<StaffShift[] | null> };

/** Hours that the worker put down: approved, or waiting, when he can take them back. */
export function ShiftCard({ shift, today, load }: Props) {
  const { id, worked_on, hours, note, approved } = shift;
  const line = hoursLine(worked_on, hours, today);

  const unbook = async () => {
    const what = `${hours} hours on ${dayLabel(worked_on, today)}. You can put it in again after.`;
    if (!(await isSure('Take it back?', what, 'Take it back', 'Leave it'))) return;
    await takeOut(async () => {
      const failed = await unbookHours(id).then(
        () => null,
        (error: Error) => error,
      );
      const now = await load();
      if (!failed || now?.every((other) => other.id !== id)) return; // gone, whatever became of the answer
      if (now?.find((other) => other.id === id)?.approved) return tell('Already approved', APPROVED);
      await tell('Needs signal', 'Try again when you have bars.');
    });
  };

  return (
    <Row
      card
      title={line.replace(/— (\S+) /, '—\u00a0$1\u00a0')} // in one piece they get a line of their own in enlarged text
      sub={note}
      value={
        approved ? (
          <View style={styles.approved}>
            <Icon name="tick" size={20} color={colors.pasture} />
            <Text style={styles.word}>Approved</Text>
          </View>
        ) : (
          <LinkLine title="Waiting ✕" label={`Waiting ✕, ${line}`} onPress={unbook} />
        )
      }
    />
  );
}

const APPROVED = 'The farm has approved these hours, so they stay. Have a word with the boss if they are wrong.';

const styles = StyleSheet.create({
  approved: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  word: { fontWeight: '700', fontSize: 16, color: colors.pasture },
});
