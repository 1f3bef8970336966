import { router } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GROUND } from '@/lib/device/mapStyle';
import { savedLook } from '@/lib/land/look/look';
import { listFields } from '@/lib/store/land/fields';
import { cardLook } from '@/ui/kit/Card';
import { Chevron } from '@/ui/kit/Chevron';
import { Control } from '@/ui/kit/Control';
import { Heading, Small } from '@/ui/kit/text';
import { FarmMap, type FarmMapHandle } from '@/ui/land/FarmMap';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

const fieldsAndLook = async () => ({ fields: await listFields(), look: await savedLook() });

/**
 * The way to the farm map, with a small one once there are fields. A map keeps the phone busy: it is drawn only once what the
 * farmer came for stands on the screen, when `ready` is set.
 */
export function MapCard({ ready }: { ready: boolean }) {
  const { data, coming } = useRecords(fieldsAndLook);
  const fields = data?.fields;
  const { features } = usePack();
  const map = useRef<FarmMapHandle>(null);
  const [drawn, draw] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => draw(ready), 500);
    return () => clearTimeout(timer);
  }, [ready]);
  useEffect(() => {
    const timer = setTimeout(() => map.current?.fit(undefined, 24), 700); // there by then
    return () => clearTimeout(timer);
  }, [fields, drawn]);
  // Those that aren't read yet, or still to come, must not be asked for.
  const hasFields = !fields || fields.length > 0 || !!coming;
  return (
    <Control label="Farm map" onPress={() => router.push('/map')} style={styles.card}>
      {!!fields?.length && (
        <View aria-hidden style={styles.map}>
          {drawn && <FarmMap ref={map} fields={fields} showMe={false} interactive={false} />}
        </View>
      )}
      <View aria-hidden style={styles.line}>
        <View style={styles.words}>
          <Heading>Farm map</Heading>
          <Small numberOfLines={2} style={styles.said}>
            {hasFields
              ? data?.look?.headline || 'Your fields, who’s grazing where, jobs for contractors'
              : `Put your fields on the map: bring them in from ${features.rpaImport ? 'the RPA in a minute' : 'your fields file'}`}
          </Small>
        </View>
        <Chevron />
      </View>
    </Control>
  );
}

const styles = StyleSheet.create({
  card: { ...cardLook, overflow: 'hidden' },
  map: { height: 170, backgroundColor: GROUND.paint['background-color'], pointerEvents: 'none' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 16 },
  words: { flex: 1 },
  said: { marginTop: 2 },
});
