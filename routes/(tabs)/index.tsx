import { StyleSheet, View } from 'react-native';
import { Coming } from '@/ui/kit/Coming';
import { Screen } from '@/ui/kit/Screen';
import { AttentionCard } from '@/ui/today/AttentionCard';
import { HomeHead } from '@/ui/today/HomeHead';
import { MapCard } from '@/ui/today/MapCard';
import { Squares } from '@/ui/today/Squares';
import { useAttention } from '@/ui/today/useAttention';

export default function Home() {
  const attention = useAttention();
  return (
    <Screen title={<HomeHead isReadable={!attention.incomplete} />}>
      <View style={styles.cards}>
        {attention.coming && <Coming when={attention.coming} />}
        <AttentionCard {...attention} />
        <Squares unread={attention.unread} />
        <MapCard ready={attention.loaded} />
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({ cards: { gap: 14 } });
