import { router } from 'expo-router';
import { useState, type ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { fmtHours } from '@/lib/staff/figures';
import { askStaffCode } from '@/lib/staff/staffCode';
import { readTimesheets, type Timesheets } from '@/lib/staff/timesheets';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { ListScreen } from '@/ui/kit/ListScreen';
import type { Piece } from '@/ui/kit/pieces';
import { Settling } from '@/ui/kit/Settling';
import { BigNumber, Body, Heading } from '@/ui/kit/text';
import { MonthHead, monthCard } from '@/ui/staff/timesheets/MonthCard';
import { StaffCodeCard } from '@/ui/staff/timesheets/StaffCodeCard';
import { toApprove } from '@/ui/staff/timesheets/toApprove';
import { totalsOf } from '@/ui/staff/timesheets/totals';
import { MONTHS_HEAD, usePickedMonth } from '@/ui/staff/timesheets/usePickedMonth';
import { tellFailure } from '@/ui/tellFailure';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';

/** The hours that were worked on the farm, month by month, and what they come to. */
export default function TimesheetsScreen() {
  const records = useRecords(readTimesheets);
  const { data, coming } = records;
  const [code, setCode] = useState('');
  const [withTotals, showTotals] = useState(false);
  const [editing, edit] = useState<string | null>(null);
  const { list, month, pick, leave, moveUp } = usePickedMonth(data?.months);
  const leaveMonth = () => {
    edit(null);
    leave(shown);
  };
  const fetchCode = () => askStaffCode().then(setCode, (error) => tellFailure('Needs signal', error));

  const pieces = (sheets: Timesheets): Piece[] => [
    ...line('headline', (sheets.toApprove > 0 || sheets.months.length > 0) && <Headline {...sheets} />),
    ...toApprove(sheets.waiting),
    ...line('buttons', <Buttons onCode={() => code || fetchCode()} />),
    ...line('code', !!code && <StaffCodeCard code={code} />),
    ...line(
      'see totals',
      // Also where all have left: one of them may have been marked by mistake.
      (sheets.totals.length > 0 || sheets.gone.length > 0) && (
        <BigButton
          variant="ghost"
          title={withTotals ? 'Hide totals' : 'See totals'}
          aria-expanded={withTotals}
          onPress={() => showTotals(!withTotals)}
        />
      ),
    ),
    ...(withTotals ? totalsOf(sheets) : []),
    ...line(
      MONTHS_HEAD,
      sheets.months.length > 0 && <Heading style={styles.heading}>{month ? 'Showing' : 'Filed by month'}</Heading>,
    ),
    ...(month
      ? monthCard(month, { editing, onEdit: edit, onLow: () => moveUp(editing!, shown) }, leaveMonth)
      : sheets.months.map((each) => ({
          key: each.key,
          draw: () => <MonthHead month={each} onPress={() => pick(each, shown)} />,
        }))),
    ...line(
      'empty',
      !sheets.count && !coming && (
        <Card>
          <Body>No hours yet. Add a day&apos;s work and the wages tot themselves up.</Body>
        </Card>
      ),
    ),
  ];

  const shown = data && pieces(data);

  return (
    // What is approved or binned takes its line away, and the next one comes to lie under the thumb.
    <Settling
      moved={[data?.count, data?.toApprove, data?.gone.length, month?.key, editing].join()}
      style={styles.screen}
    >
      <ListScreen ref={list} records={{ ...records, data: shown }} empty={null}>
        {({ draw }) => draw()}
      </ListScreen>
    </Settling>
  );
}

const line = (key: string, drawn: false | ReactElement): Piece[] => (drawn ? [{ key, draw: () => drawn }] : []);

const Headline = ({ toApprove, months: [latest] }: Timesheets) => (
  <View>
    <BigNumber style={toApprove > 0 && styles.waiting}>{toApprove || fmtHours(latest!.hours)}</BigNumber>
    <Body>{toApprove ? `shift${toApprove === 1 ? '' : 's'} to approve` : `hours in ${latest!.label}`}</Body>
  </View>
);

const Buttons = ({ onCode }: { onCode: () => unknown }) => (
  <View style={styles.buttons}>
    <BigButton title="Add hours" onPress={() => router.push('/new/shift')} />
    <BigButton variant="ghost" title="Rota — who's on when" onPress={() => router.push('/rota')} />
    <BigButton variant="ghost" title="Let your staff put their own hours in" onPress={onCode} />
  </View>
);

const styles = StyleSheet.create({
  screen: { flex: 1 },
  waiting: { color: colors.twine },
  buttons: { gap: 10 },
  heading: { marginTop: 8 },
});
