import { Stack } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { tickedFirst, type Found } from '@/lib/land/importFields';
import { Frame } from '@/ui/kit/Frame';
import { FarmMap, type FarmMapHandle } from '../FarmMap';
import { ParcelSheet } from './ParcelSheet';

const NO_FIELDS: readonly never[] = [];

/** The parcels that came back, on the map and in a list: the farmer leaves out some, and names the rest. */
export function ParcelPicker({ found }: { found: Found }) {
  const { offers } = found;
  const [ticked, setTicked] = useState(() => tickedFirst(offers));
  const [named, setNamed] = useState<string>();
  const map = useRef<FarmMapHandle>(null);
  const [shown, show] = useState(() => ({ offers, margin: 50, after: 500 }));
  const [height, setHeight] = useState(0);

  // Again as the keyboard comes and goes: beside it the map may be lower than the margins that a field is to have.
  useEffect(() => {
    const fit = () =>
      map.current?.fit(
        shown.offers.map(({ geometry }) => geometry),
        Math.min(shown.margin, height / 5),
      );
    const timer = setTimeout(fit, shown.after);
    return () => clearTimeout(timer);
  }, [shown, height]);

  const tick = useCallback(
    (key: string) =>
      setTicked((was) => {
        const keys = new Set(was);
        if (!keys.delete(key)) keys.add(key);
        return keys;
      }),
    [],
  );
  const name = useCallback(
    (key: string) => {
      setNamed(key);
      show({ offers: offers.filter((offer) => offer.key === key), margin: 80, after: 100 });
    },
    [offers],
  );
  const candidates = useMemo(
    () => offers.map(({ key, geometry }) => ({ key, geometry, picked: ticked.has(key) || key === named })),
    [offers, ticked, named],
  );
  return (
    <Frame footed>
      {/* The map is dragged from side to side, as a swipe back goes, and that would lose every name. */}
      <Stack.Screen options={{ gestureEnabled: false }} />
      <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)} style={{ flex: 1, minHeight: '35%' }}>
        <FarmMap ref={map} fields={NO_FIELDS} candidates={candidates} onCandidatePress={tick} showMe={false} />
      </View>
      <ParcelSheet found={found} ticked={ticked} onTick={tick} onName={name} />
    </Frame>
  );
}
