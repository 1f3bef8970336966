import { router } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { isSure, tell } from '@/lib/device/dialogs';
import { fmtHours } from '@/lib/staff/figures';
import { hoursThisWeek } from '@/lib/staff/myHours';
import { findShifts, keptBooking, LET_GO, notDown } from '@/lib/staff/putDown';
import { isNoWorker, leaveWorker, workerFarm, workerName, type StaffShift } from '@/lib/staff/worker';
import { Card } from '@/ui/kit/Card';
import { Figures } from '@/ui/kit/Figures';
import { LinkLine } from '@/ui/kit/LinkLine';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Live } from '@/ui/kit/Live';
import { Body, Heading } from '@/ui/kit/text';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { useToday } from '@/ui/useToday';
import { HoursCard } from './HoursCard';
import { ShiftCard } from './ShiftCard';
import { useHoursForm } from './useHoursForm';
import { useMyShifts } from './useMyShifts';

const readStaff = async () => [await workerName(), await workerFarm()].filter(Boolean).join(' · ');

/** The one screen of a phone that joined a farm as staff. */
export function MyHours() {
  const today = useToday();
  const who = useRecords(readStaff).data;
  const form = useHoursForm();
  const { shifts, error, look, load } = useMyShifts(form.clear);
  const [refreshing, setRefreshing] = useState(false);
  useOwnBack({ own: true, onBack: stay, leaving: useRef(false) });

  const refresh = async () => {
    setRefreshing(true);
    await load();
    setRefreshing(false);
  };
  const draw = useCallback((shift: StaffShift) => <ShiftCard shift={shift} today={today} load={load} />, [today, load]);
  const unsent = form.saving ? null : form.unsent;

  return (
    <ListScreen
      title="My hours"
      // Where the list can't be had, the notice stands for it.
      records={{
        data: shifts ?? (error ? [] : undefined),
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
          <Notice words={unsent && `${notDown(unsent, today)} Put them down again when you have bars.`} />
          <Totals shifts={shifts} today={today} />
          <Notice words={error ? (isNoWorker(error) ? LET_GO : unsent ? NO_LIST : NO_SIGNAL) : null} />
          <Heading>{"What you've put down"}</Heading>
        </View>
      }
      footer={<LinkLine title="Leave this farm" warns onPress={leave} />}
    >
      {draw}
    </ListScreen>
  );
}

const NO_SIGNAL = 'No signal — your hours are safe, this list will fill in when you have bars.';
const NO_LIST = 'No signal — this list will fill in when you have bars.';

const Notice = ({ words }: { words: string | null }) =>
  words ? (
    <Live role="alert">
      <Card>
        <Body>{words}</Body>
      </Card>
    </Live>
  ) : null;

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

const STAYS = "stay with the farm — this phone just stops showing them. You'd need a new code to come back.";
const NOT_LEFT = 'Leaving has to reach the farm, or this phone stays a staff phone. Try again when you have bars.';

async function leave() {
  const kept = await keptBooking().catch(() => null);
  const what = kept ? `${notDown(kept, todayHere())} Leave now and they are lost. The others` : 'Your hours';
  if (!(await isSure('Leave this farm?', `${what} ${STAYS}`, 'Leave', 'Stay'))) return;
  await findShifts().catch(() => {}); // from outside nobody takes back what a connection booked twice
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
