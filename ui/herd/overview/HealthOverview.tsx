import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { healthCount, type HerdHealth } from '@/lib/herd/overview/health';
import { HEALTH_TITLES, healthTiles } from '@/lib/herd/overview/healthLists';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK, openHerd } from '@/ui/herd/herdLook';
import { BigButton } from '@/ui/kit/BigButton';
import { HubRow } from '@/ui/kit/HubRow';
import { HerdBanner } from './HerdBanner';

/** How much in a herd needs the farmer soon, and the way to each list of it. */
export function HealthOverview({ herd, health }: { herd: Herd; health: HerdHealth }) {
  const count = healthCount(herd, health);
  const words = !count ? 'nothing needs you' : `${count === 1 ? 'needs' : 'need'} an eye this week`;
  return (
    <View style={styles.tiles}>
      <HerdBanner herd={herd} count={count} words={words} />
      <BigButton title="Record a treatment" onPress={() => router.push('/new/treatment')} />
      {healthTiles(herd, health).map(({ key, ...tile }) => (
        <HubRow
          key={key}
          {...tile}
          title={HEALTH_TITLES[key]}
          onPress={() => openHerd(herd, { view: 'health', list: key })}
          style={{ backgroundColor: HERD_LOOK[herd].tint }}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ tiles: { gap: 12 } });
