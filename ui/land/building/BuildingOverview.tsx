import { StyleSheet, View } from 'react-native';
import { contentsLine, slurryWords, type BuildingRead } from '@/lib/land/building';
import { buildingTypeOf } from '@/lib/store/land/buildings';
import { BigButton } from '@/ui/kit/BigButton';
import { Coming } from '@/ui/kit/Coming';
import { Body, Heading } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';
import { StillMap } from '../StillMap';
import { SlurryCard } from './SlurryCard';

type Props = BuildingRead & Pick<Records<unknown>, 'coming'> & { onMoveIn: () => unknown };

/** The building on its map, what is in it, and how long the slurry stores last. */
export function BuildingOverview({ building, buildings, context, coming, onMoveIn }: Props) {
  const { label, housing, store } = buildingTypeOf(building.buildingType);
  const contents = contentsLine(building, context);
  return (
    <View style={styles.block}>
      <StillMap place={building} />
      <View style={styles.lines}>
        <Heading>{label}</Heading>
        {contents && !coming && <Body>{contents}</Body>}
      </View>
      {housing && <BigButton variant="ghost" title="Move stock in" onPress={onMoveIn} />}
      {coming ? (
        <Coming when={coming} />
      ) : (
        store === 'slurry' && <SlurryCard words={slurryWords(building, buildings, context)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ block: { gap: 12 }, lines: { gap: 4 } });
