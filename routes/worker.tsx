import { router } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import { isSure, tell } from '@/lib/device/dialogs';
import { fmtHours } from '@/lib/staff/figures';
import { hoursThisWeek } from '@/lib/staff/myHours';
import { leaveWorker, workerFarm, workerName, type StaffShift } from '@/lib/staff/worker';
import { Card } from '@/ui/kit/Card';
import { Figures } from '@/ui/kit/Figures';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Body, Heading } from '@/ui/kit/text';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { HoursCard } from '@/ui/staff/worker/HoursCard';
import { ShiftCard } from '@/ui/staff/worker/ShiftCard';
import { useHoursForm } from '@/ui/staff/worker/useHoursForm';
import { useMyShifts } from '@/ui/staff/worker/useMyShifts';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { useToday } from '@/ui/useToday';

const readStaff = async () => [await workerName(), await workerFarm()].filter(Boolean).join(' · ');

/** The one screen of a phone that joined a farm as staff. */
export default function Worker() {
  const today = useToday();
  const who = useRecords(readStaff).data;
  const form = useHoursForm();
  const { shifts, notice, look, load } = useMyShifts(form.clear);
  const [refreshing, setRefreshing] = useState(false);
  useOwnBack({ own: true, onBack: stay, leaving: useRef(false) });

  const refresh = async () => {
    setRefreshing(true);
    await load();
    setRefreshing(false);
  };
  const draw = useCallback((shift: StaffShift) => <ShiftCard shift={shift} today={today} load={load} />, [today, load]);

  return (
    <ListScreen
      title="My hours"
      // Where there is a notice, it stands for the list that isn't known.
      records={{
        data: shifts ?? (notice ? [] : undefined),
        loaded: !!shifts,
        failed: false,
        reload: async () => !!(await load()),
      }}
      empty={shifts ? "Nothing yet. Put today's hours in above." : <></>}
      refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} tintColor={colors.pasture} />}
      header={
        <View style={styles.head}>
          <Body>{who}</Body>
          <HoursCard form={form} today={today} onSave={() => form.save(look)} />
          <Totals shifts={shifts} today={today} />
          {notice ? (
            <Card role="alert">
              <Body>{notice}</Body>
            </Card>
          ) : null}
          <Heading>{"What you've put down"}</Heading>
        </View>
      }
      footer={<LinkLine title="Leave this farm" warns onPress={leave} />}
    >
      {draw}
    </ListScreen>
  );
}

/** Of a list that isn't known nothing is counted. */
const Totals = ({ shifts, today }: { shifts?: StaffShift[]; today: string }) => {
  const waiting = shifts?.filter(({ approved }) => !approved).length;
  return (
    <Figures
      figures={[
        ['hours this week', shifts ? fmtHours(hoursThisWeek(shifts, today)) : '—'],
        ['waiting on the boss', waiting ?? '—', waiting ? colors.twine : colors.pasture],
      ]}
    />
  );
};

const LEAVE = "Your hours stay with the farm — this phone just stops showing them. You'd need a new code to come back.";
const NOT_LEFT = 'Leaving has to reach the farm, or this phone stays a staff phone. Try again when you have bars.';

async function leave() {
  if (!(await isSure('Leave this farm?', LEAVE, 'Leave', 'Stay'))) return;
  try {
    await leaveWorker();
  } catch {
    return tell('Needs signal for this', NOT_LEFT);
  }
  router.replace('/');
}

/** The rest of the app opens again once the worker has left the farm. */
const stay = () => {};

const styles = StyleSheet.create({ head: { gap: 16, marginBottom: 12 } });
