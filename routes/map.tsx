import { router, Stack } from 'expo-router';
import { useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { readLand, readRecorded, withRain } from '@/lib/land/map/mapRecords';
import { hazardItems } from '@/lib/store/land/hazards';
import { Frame } from '@/ui/kit/Frame';
import { Missing } from '@/ui/kit/Loaded';
import { FarmMap, type FarmMapHandle } from '@/ui/land/FarmMap';
import { LookPill } from '@/ui/land/map/LookPill';
import { MapControls } from '@/ui/land/map/MapControls';
import { MapPanel } from '@/ui/land/map/MapPanel';
import { MapTabs } from '@/ui/land/map/MapTabs';
import { atSide } from '@/ui/land/map/overMap';
import { Toast } from '@/ui/land/map/Toast';
import { useColouring } from '@/ui/land/map/useColouring';
import { useFront } from '@/ui/land/map/useFront';
import { useKeptMap } from '@/ui/land/map/useKeptMap';
import { useNews } from '@/ui/land/map/useNews';
import { usePrintedMap } from '@/ui/land/map/usePrintedMap';
import { useShowPlace } from '@/ui/land/map/useShowPlace';
import { useSpace } from '@/ui/land/map/useSpace';
import { Weather } from '@/ui/land/map/Weather';
import { useRecords } from '@/ui/useRecords';

const NONE = { fields: [], buildings: [] };
const PLAIN = {};

export default function FarmMapScreen() {
  const { data, ...reading } = useRecords(readLand);
  const records = useRecords(readRecorded);
  const land = data ?? NONE;
  const hasFields = land.fields.length > 0;
  const { news, look, isRead } = useNews(!!data && (!hasFields || !!reading.coming));
  const { weather } = news;
  const recorded = useMemo(() => records.data && withRain(records.data, weather?.rain48), [records.data, weather]);

  // A map that begins takes all of a phone's attention: what was read after it would show seconds later.
  const isReady = data && isRead && (records.loaded || records.failed);

  const map = useRef<FarmMapHandle>(null);
  const { ground, panel, showPlace } = useShowPlace(map);
  const front = useFront([...land.fields, ...land.buildings]);
  const space = useSpace(land);
  const { by, colouring, colourBy, tellsLime } = useColouring(land, recorded);
  const [choosing, setChoosing] = useState(false);
  const { saying, keep } = useKeptMap();
  const { making, print } = usePrintedMap(map, ground);
  const hazards = useMemo(() => land.fields.flatMap(hazardItems), [land]);

  const press = (id: string) => {
    setChoosing(false);
    front.togglePlace(id);
  };
  return (
    <Frame>
      <Stack.Screen options={{ title: 'Farm map' }} />
      <View ref={ground} style={styles.ground}>
        {isReady ? (
          <>
            <FarmMap
              ref={map}
              {...land}
              badges={making ? PLAIN : colouring?.badges}
              tints={making ? PLAIN : colouring?.tints}
              wordless={making}
              selected={front.place && !making ? [front.place.id] : []}
              hazards={hazards}
              overlay={space.picture}
              interactive={!making}
              onFieldPress={press}
              onBuildingPress={press}
            />
            <View style={styles.strips}>
              {saying && <Toast>{saying}</Toast>}
              {!saying && weather && <Weather report={weather} land={land} recorded={recorded} />}
              {!saying && hasFields && front.panel !== 'look' && (
                <LookPill {...look} onPress={() => front.show('look')} />
              )}
            </View>
            {hasFields && (
              <MapControls
                space={space}
                by={by}
                rows={colouring && (colouring.key.length || !records.coming) ? colouring.key : undefined}
                choosing={choosing}
                onChoose={setChoosing}
                onPick={colourBy}
                telling={!!saying}
              />
            )}
            <MapPanel
              ref={panel}
              front={front}
              land={land}
              records={{ ...records, data: recorded }}
              news={news}
              lime={!!front.place && tellsLime(front.place.id)}
              onShow={showPlace}
              look={look}
              more={{ making, onMake: () => print(land), onKeep: () => keep(land.fields) }}
            />
          </>
        ) : (
          <Missing {...reading} />
        )}
      </View>
      <MapTabs
        open={front.panel}
        onPress={(tab) => (tab === 'crops' ? router.push('/crops') : front.togglePanel(tab))}
      />
    </Frame>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1 },
  strips: { ...atSide, position: 'absolute', gap: 6, padding: 8, pointerEvents: 'box-none' },
});
