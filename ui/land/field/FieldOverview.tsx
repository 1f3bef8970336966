import { router } from 'expo-router';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { limeStatus, soilOf } from '@/lib/land/field/lime';
import { areaText, lengthText } from '@/lib/store/land/areaUnit';
import type { FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { HazardItem } from '@/lib/store/land/hazards';
import { BigButton } from '@/ui/kit/BigButton';
import { Body, Heading, Mono } from '@/ui/kit/text';
import { usePack } from '@/ui/useRegion';
import { StillMap } from '../StillMap';

type Props = {
  field: FieldRecord;
  hazards: readonly HazardItem[];
  /** How it stands with grazing, in a sentence. */
  state: string;
  events: readonly FieldEvent[];
};

/** The field on its map, what is known of it, and what can be done there. */
export const FieldOverview = memo(function FieldOverview({ field, hazards, state, events }: Props) {
  const { id, areaHa, perimeterM, parcelRef, gateLng, gateLat } = field;
  const isRpas = usePack().features.rpaImport;
  const tested = events.some((event) => soilOf(event)?.ph != null);
  return (
    <View style={styles.block}>
      <StillMap
        place={field}
        hazards={hazards}
        pins={gateLng === null || gateLat === null ? [] : [{ at: [gateLng, gateLat], label: 'Gate' }]}
      />
      <View style={styles.lines}>
        <Heading>{areaText(areaHa) || 'No outline yet'}</Heading>
        {!!perimeterM && <Body>{`Boundary ${lengthText(perimeterM)}`}</Body>}
        {!!parcelRef && <Mono>{`${isRpas ? 'RPA' : 'Parcel'} ${parcelRef}`}</Mono>}
        {!!state && <Body>{state}</Body>}
        {tested && <Body>{limeStatus(field, events).line}</Body>}
      </View>
      <BigButton
        variant="ghost"
        title="Fence it — what's needed"
        onPress={() => router.push({ pathname: '/fence', params: { field: id } })}
      />
      <BigButton
        variant="ghost"
        title="Move stock here"
        onPress={() => router.push({ pathname: '/field-move', params: { to: id } })}
      />
      <BigButton
        title="Send a contractor a job here"
        onPress={() => router.push({ pathname: '/field-job', params: { fields: id } })}
      />
    </View>
  );
});

const styles = StyleSheet.create({
  block: { gap: 12 },
  lines: { gap: 4 },
});
