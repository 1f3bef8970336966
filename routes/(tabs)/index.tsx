import { StyleSheet, View } from 'react-native';
import { testFarmCame } from '@/lib/today/launch';
import { Screen } from '@/ui/kit/Screen';
import { useWatched } from '@/ui/kit/useWatched';
import { AttentionCard } from '@/ui/today/AttentionCard';
import { HomeHead } from '@/ui/today/HomeHead';
import { MapCard } from '@/ui/today/MapCard';
import { Squares } from '@/ui/today/Squares';
import { useAttention } from '@/ui/today/useAttention';

/** Drawn anew once a new phone's test farm has come. */
export default function Home() {
  return <Today key={String(useWatched(testFarmCame))} />;
}

function Today() {
  const attention = useAttention();
  return (
    <Screen title={<HomeHead />}>
      <View style={styles.cards}>
        <AttentionCard {...attention} />
        <Squares unread={attention.unread} />
        <MapCard />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({ cards: { gap: 14 } });
