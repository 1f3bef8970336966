import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { costingsOf } from '@/lib/dairy/costings';
import { LAST_12, periodOf, readPeriods } from '@/lib/dairy/periods';
import { Chips } from '@/ui/kit/Chips';
import { Loaded } from '@/ui/kit/Loaded';
import { Heading } from '@/ui/kit/text';
import { useMaking } from '@/ui/useMaking';
import { useRecords } from '@/ui/useRecords';
import { CostingsCard } from './CostingsCard';

/** The key figures of a period, and the way to send them all to the adviser. */
export function Costings() {
  const [chosen, choose] = useState(LAST_12);
  useFocusEffect(useCallback(() => () => choose(LAST_12), [])); // each visit begins with the last twelve months
  const periods = useRecords(readPeriods);
  const pack = useRecords(costingsOf, chosen);
  const making = useMaking<'pdf' | 'csv'>("Couldn't make it"); // here, since a new period's card begins anew
  const [high, setHigh] = useState(0);
  if (pack.coming) return null; // half a farm's figures would mislead
  const isWaiting = !pack.loaded && !pack.failed;
  return (
    <View>
      <Heading style={styles.heading}>Costings pack</Heading>
      {periods.data && <Chips options={periods.data} value={periodOf(periods.data, chosen).key} onChange={choose} />}
      {/* The room of the last figures stays, so that the page doesn't move under the finger. */}
      <View onLayout={({ nativeEvent }) => setHigh(nativeEvent.layout.height)} style={isWaiting && { minHeight: high }}>
        <Loaded records={pack}>{(pack) => <CostingsCard pack={pack} making={making} />}</Loaded>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ heading: { marginTop: 12 } });
