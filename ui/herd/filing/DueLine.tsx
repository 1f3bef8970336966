import { StyleSheet } from 'react-native';
import { overdueFor, when } from '@/lib/base/when';
import { Body } from '@/ui/kit/text';
import { colors } from '@/ui/theme';

type Props = {
  /** What stands before the day: "Due". */
  todo: string;
  daysLeft: number;
  dueDate: string;
};

/** The day by which something must be with the cattle register, or how long that is past. */
export const DueLine = ({ todo, daysLeft, dueDate }: Props) =>
  daysLeft < 0 ? (
    <Body style={[styles.line, styles.late]}>{overdueFor(daysLeft)}</Body>
  ) : (
    <Body style={styles.line}>{`${todo} ${when(daysLeft, dueDate)}`}</Body>
  );

const styles = StyleSheet.create({
  line: { fontWeight: '700', color: colors.ink },
  late: { color: colors.twine },
});
