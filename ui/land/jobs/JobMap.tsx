import { useEffect, useEffectEvent, useImperativeHandle, useRef, type Ref } from 'react';
import { gateOf } from '@/lib/store/land/fields';
import { hazardItems } from '@/lib/store/land/hazards';
import { isPoint, parseGeometry, polygonOf } from '@/lib/store/land/outlines';
import { FarmMap, type FarmMapHandle } from '../FarmMap';
import { MapBox } from './MapBox';
import type { EditedJob } from './useJob';

export type JobMapHandle = {
  /** A picture of the job's place, wherever the map has been moved to; null when there is no map. */
  picture: () => Promise<string | null>;
};

type Props = Pick<EditedJob, 'all' | 'fields' | 'details'> & {
  ref: Ref<JobMapHandle>;
  /** Without it the map stays as it lies. */
  onFieldPress?: (id: string) => void;
};

/** How long the map takes to come to rest, in milliseconds. */
const REST = 800;

/** The job on the map, as the contractor gets it: its fields or its fence, with gates and hazards. */
export function JobMap({ ref, all, fields, details, onFieldPress }: Props) {
  const map = useRef<FarmMapHandle>(null);
  const ids = fields.map(({ id }) => id);
  const lines = fenceLinesOf(details.fenceLines);
  const fit = () => {
    const outlines = [...fields.flatMap((field) => parseGeometry(field) ?? []), ...lines.map(polygonOf)];
    if (outlines.length) map.current?.fit(outlines, 36);
  };
  const shown = [ids, lines.length].join();
  const follow = useEffectEvent(fit);
  useEffect(() => {
    const timer = setTimeout(follow, 350);
    return () => clearTimeout(timer);
  }, [shown]);

  useImperativeHandle(ref, () => ({
    picture: async () => {
      fit();
      await new Promise((rested) => setTimeout(rested, REST));
      return (await map.current?.snapshotDataUrl()) ?? null;
    },
  }));

  return (
    <MapBox still={!onFieldPress}>
      <FarmMap
        ref={map}
        // A contractor needs the names of his fields, and no others.
        fields={all.map((field) => (ids.includes(field.id) ? field : { ...field, name: '' }))}
        fewNames
        selected={lines.length ? [] : ids}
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
    </MapBox>
  );
}

/** Other phones wrote them too, and a map throws at what is no line. */
const fenceLinesOf = (lines: EditedJob['details']['fenceLines']) =>
  Array.isArray(lines) ? lines.filter((line) => Array.isArray(line) && line.length > 1 && line.every(isPoint)) : [];
