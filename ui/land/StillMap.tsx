import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { isBuilding, type FieldRecord } from '@/lib/store/land/fields';
import { parseGeometry } from '@/lib/store/land/outlines';
import { radius } from '@/ui/theme';
import { FarmMap, type FarmMapProps } from './FarmMap';

type Props = Pick<FarmMapProps, 'hazards' | 'pins'> & { place: FieldRecord };

/** A field or building on a map of its own, to look at; nothing while it has no outline. */
export const StillMap = memo(function StillMap({ place, ...more }: Props) {
  const places = isBuilding(place) ? { fields: [], buildings: [place] } : { fields: [place] };
  return (
    parseGeometry(place) && (
      <View style={styles.map}>
        <FarmMap {...places} {...more} selected={[place.id]} interactive={false} showMe={false} />
      </View>
    )
  );
});

const styles = StyleSheet.create({
  // A finger that lands on it scrolls the page.
  map: { height: 220, borderRadius: radius.card, overflow: 'hidden', pointerEvents: 'none' },
});
