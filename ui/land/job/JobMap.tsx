import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { gateOf } from '@/lib/store/land/fields';
import { hazardItems } from '@/lib/store/land/hazards';
import { isPoint, parseGeometry, polygonOf } from '@/lib/store/land/outlines';
import { radius } from '@/ui/theme';
import { FarmMap } from '../FarmMap';
import type { EditedJob } from './useJob';

type Props = Pick<EditedJob, 'map' | 'all' | 'fields' | 'details'> & {
  height: number;
  /** Without it the map stays as it lies. */
  onFieldPress?: (id: string) => void;
};

/** The job on the map, as the contractor gets it: its fields or its fence, with gates and hazards. */
export function JobMap({ map, all, fields, details, height, onFieldPress }: Props) {
  const lines = fenceLinesOf(details.fenceLines);
  const shown = [fields.map(({ id }) => id), lines.length].join();
  const fit = useEffectEvent(() => {
    const outlines = [...fields.flatMap((field) => parseGeometry(field) ?? []), ...lines.map(polygonOf)];
    if (outlines.length) map.current?.fit(outlines, 36);
  });
  useEffect(() => {
    const timer = setTimeout(fit, 350);
    return () => clearTimeout(timer);
  }, [shown]);
  return (
    <View style={[styles.map, { height }]}>
      <FarmMap
        ref={map}
        fields={all}
        selected={lines.length ? [] : fields.map(({ id }) => id)}
        lines={lines.map((coords, i) => ({ key: String(i), on: true, coords }))}
        hazards={fields.flatMap(hazardItems)}
        pins={fields.flatMap((field) => {
          const at = gateOf(field);
          return at ? { at, label: 'Gate' } : [];
        })}
        onFieldPress={onFieldPress}
        interactive={!!onFieldPress}
        showMe={false}
      />
    </View>
  );
}

/** Other phones wrote them too, and a map throws at what is no line. */
const fenceLinesOf = (lines: EditedJob['details']['fenceLines']) =>
  Array.isArray(lines) ? lines.filter((line) => Array.isArray(line) && line.length > 1 && line.every(isPoint)) : [];

const styles = StyleSheet.create({ map: { borderRadius: radius.card, overflow: 'hidden' } });
