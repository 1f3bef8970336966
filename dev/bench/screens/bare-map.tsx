import { useIsFocused } from 'expo-router';
import { useMemo } from 'react';
import type { MapLayer } from '@/lib/device/mapTypes';
import { MapView } from '@/lib/device/MapView';
import { listFields } from '@/lib/store/land/fields';
import { bboxOf, parseGeometry } from '@/lib/store/land/outlines';
import { useRecords } from '@/ui/useRecords';

const LAYERS: MapLayer[] = [
  { id: 'fill', type: 'fill', source: 'fields', paint: { 'fill-opacity': 0.2 } },
  { id: 'line', type: 'line', source: 'fields' },
];

/** The least that a map of the farm's fields can be. */
export default function BareMap() {
  const isOpen = useIsFocused();
  const { data } = useRecords(listFields);
  const outlines = useMemo(() => data?.flatMap((field) => parseGeometry(field) ?? []) ?? [], [data]);
  const sources = useMemo(() => {
    const features = outlines.map((geometry) => ({ type: 'Feature', properties: {}, geometry }));
    return { fields: { type: 'FeatureCollection' as const, features } };
  }, [outlines]);
  const bounds = bboxOf(outlines);
  return isOpen && bounds && <MapView sources={sources} layers={LAYERS} start={{ bounds, padding: 40 }} />;
}
