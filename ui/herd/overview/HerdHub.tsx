import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { healthCount } from '@/lib/herd/overview/health';
import { filled, NO_GROUP } from '@/lib/herd/overview/herdGroups';
import { averageKg, type HerdView } from '@/lib/herd/overview/readHerd';
import type { Herd } from '@/lib/store/herd/kinds';
import { HERD_LOOK, openHerd } from '@/ui/herd/herdLook';
import { HubRow } from '@/ui/kit/HubRow';
import { useRecords } from '@/ui/useRecords';
import { HerdBanner } from './HerdBanner';

const LINES = {
  beef: {
    groups: 'Calves to finishers…',
    health: 'TB, withdrawals, deadlines',
    breeding: 'Served, scanned, due to calve',
  },
  dairy: {
    groups: 'Lactating, dry, heifers…',
    health: 'Withdrawals',
    breeding: 'Served, scanned, dry off, due',
  },
  sheep: {
    groups: 'Lambs, hoggs, ewes, rams…',
    health: 'Withdrawals',
    breeding: 'Tupping, scanning, lambing dates',
  },
};

/** One herd seen as a whole, and the ways on from there. */
export function HerdHub({ herd, view }: { herd: Herd; view: HerdView }) {
  const { unit, tint } = HERD_LOOK[herd];
  const { total, groups, health } = view;
  const tile = { backgroundColor: tint };
  return (
    <View style={styles.tiles}>
      <HerdBanner herd={herd} count={total} words={`${unit} on the farm`} />
      <HubRow
        icon="pen"
        title="Groups"
        sub={LINES[herd].groups}
        value={String(filled(groups).filter(({ group }) => group !== NO_GROUP).length)}
        onPress={() => openHerd(herd, { view: 'groups' })}
        style={tile}
      />
      {herd === 'dairy' ? (
        <HubRow
          icon="milk"
          title="Milk statistics"
          sub="Statements, price a litre, costings pack"
          onPress={() => router.push('/milk')}
          style={tile}
        />
      ) : (
        <Weights herd={herd} />
      )}
      <HubRow
        icon="syringe"
        title="Health"
        sub={herd === 'beef' && !health.tb ? 'Withdrawals, deadlines' : LINES[herd].health}
        value={String(healthCount(herd, health))}
        onPress={() => openHerd(herd, { view: 'health' })}
        style={tile}
      />
      <HubRow
        icon="calendar"
        title="Breeding records"
        sub={LINES[herd].breeding}
        onPress={() => router.push({ pathname: '/breeding', params: { herd } })}
        style={tile}
      />
    </View>
  );
}

/** Reads by itself: all the farm's weighings take as long as the rest of the herd together. */
function Weights({ herd }: { herd: Herd }) {
  const { data: kg, loaded } = useRecords(averageKg, herd);
  return (
    <HubRow
      icon="scale"
      title="Weights"
      sub="Daily gain, by group"
      value={kg ? `${kg} kg` : loaded ? '—' : undefined}
      onPress={() => router.push({ pathname: '/weights', params: { herd } })}
      style={{ backgroundColor: HERD_LOOK[herd].tint }}
    />
  );
}

const styles = StyleSheet.create({ tiles: { gap: 12 } });
