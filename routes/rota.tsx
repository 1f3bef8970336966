import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { todayHere } from '@/lib/base/days';
import { monthInFull } from '@/lib/base/when';
import { shareText } from '@/lib/device/share';
import { readRota, rotaMessage } from '@/lib/staff/rota';
import { BigButton } from '@/ui/kit/BigButton';
import { Missing } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body, Small } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { Calendar } from '@/ui/staff/rota/Calendar';
import { MonthBar } from '@/ui/staff/rota/MonthBar';
import { RotaDayCard, type Putting } from '@/ui/staff/rota/RotaDayCard';
import { useBroughtIntoView } from '@/ui/staff/rota/useBroughtIntoView';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';

/** Who works when. It stays on this phone. */
export default function Rota() {
  const [month, setMonth] = useState(() => todayHere().slice(0, 7));
  const [picked, pick] = useState<string | null>(null);
  const records = useRecords(readRota, month);
  const form = useAnswers<Putting>({ worker: '', job: '' });
  const { busy, make } = useMaking('Couldn’t send the rota');
  const { page, onLayout } = useBroughtIntoView();
  const { data } = records;

  const turnTo = (next: string) => {
    setMonth(next);
    pick(null);
  };
  const send = () => make('rota', () => shareText(rotaMessage(data!.entries, month), `Rota — ${monthInFull(month)}`));

  return (
    <Screen {...page} style={styles.page}>
      <MonthBar month={month} onMonth={turnTo} />
      <BigButton variant="ghost" title="Send this month's rota" disabled={!data || !!busy} onPress={send} />
      <Calendar month={month} days={data?.days} today={todayHere()} picked={picked} onPick={pick} />
      <Small>Hollow mark = on the rota, hours not in yet. Filled = hours logged.</Small>
      {records.failed && !data ? (
        <Missing {...records} />
      ) : picked && data ? (
        <View key={picked} onLayout={onLayout}>
          <RotaDayCard day={picked} entries={data.days.get(picked) ?? []} workers={data.workers} form={form} />
        </View>
      ) : (
        <Body>
          Tap a day to set who&apos;s on. Once they&apos;ve worked it, add the hours and it goes straight to the
          timesheet.
        </Body>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { gap: 16 } });
