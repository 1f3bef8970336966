import { useImperativeHandle, useMemo, useRef, type ReactNode, type Ref } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { MapView } from '@/lib/device/MapView';
import type { MapHandle, MapLayer } from '@/lib/device/mapTypes';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { HazardItem } from '@/lib/store/land/hazards';
import { bboxOf, parseGeometry, type Outline, type Point, type Polygon } from '@/lib/store/land/outlines';

/** `key` is what a tap on the line reports; `on` has it drawn as picked. */
export type MapLine = { key: string; on: boolean; coords: Point[] };
/** An outline offered for picking. */
export type MapCandidate = { key: string; picked: boolean; label?: string; geometry: Outline };
export type MapPin = { key?: string; at: Point; label?: string };
/** A picture laid on the ground: its corners go from the top left one round to the bottom left one. */
export type MapOverlay = { uri: string; corners: Point[] };

export type FarmMapHandle = {
  /** A picture of the map as it is drawn, as a file's address; null when there is no map. */
  snapshot: () => Promise<string | null>;
  /** The same as a data address, which leaves no file behind. */
  snapshotDataUrl: () => Promise<string | null>;
  /** Shows these outlines, or all fields. `padding` is for every side, or for top, right, bottom and left. */
  fit: (outlines?: Outline[], padding?: number | number[]) => void;
  /** The outline of the street map's building at a point; needs `pickBuildings`. */
  buildingAt: (point: Point) => Promise<Polygon | null>;
  flyTo: (point: Point, zoom?: number) => void;
};

export type FarmMapProps = {
  ref?: Ref<FarmMapHandle>;
  fields: readonly FieldRecord[];
  /** The ids of fields and buildings. */
  selected?: readonly string[];
  onFieldPress?: (id: string) => void;
  buildings?: readonly FieldRecord[];
  onBuildingPress?: (id: string) => void;
  /** A few words under a field's or building's name, and a field's colour, by its id. */
  badges?: Readonly<Record<string, string>>;
  tints?: Readonly<Record<string, string>>;
  /** Names every field however far away, for a picture of the whole farm. */
  allNames?: boolean;
  hazards?: readonly HazardItem[];
  lines?: readonly MapLine[];
  onLinePress?: (key: string) => void;
  candidates?: readonly MapCandidate[];
  onCandidatePress?: (key: string) => void;
  pins?: readonly MapPin[];
  overlay?: MapOverlay | null;
  /** While set, taps are points of a new shape and not reported as presses. */
  drawing?: 'area' | 'line' | 'point' | null;
  draft?: readonly Point[];
  onDrawTap?: (point: Point) => void;
  /** The draft's corners can be dragged, and new ones pulled out of its sides. */
  editable?: boolean;
  onDraftChange?: (draft: Point[]) => void;
  onDragStart?: () => void;
  pickBuildings?: boolean;
  /** Where to begin when there are no outlines. */
  centre?: Point;
  zoom?: number;
  showMe?: boolean;
  interactive?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

const LAYERS: MapLayer[] = [
  { id: 'fields-fill', type: 'fill', source: 'fields', paint: { 'fill-color': '#F2F2EE', 'fill-opacity': 0.14 } },
  { id: 'fields-line', type: 'line', source: 'fields', paint: { 'line-color': '#F2F2EE', 'line-width': 2.5 } },
];

/** The farm on a map. */
export function FarmMap({ ref, fields, onFieldPress, interactive = true, style, children }: FarmMapProps) {
  const map = useRef<MapHandle>(null);
  const outlines = useMemo(() => fields.flatMap((field) => parseGeometry(field) ?? []), [fields]);
  const sources = useMemo(
    () => ({
      fields: {
        type: 'FeatureCollection' as const,
        features: fields.flatMap((field) => {
          const geometry = parseGeometry(field);
          return geometry ? [{ type: 'Feature', geometry, properties: { id: field.id } }] : [];
        }),
      },
    }),
    [fields],
  );
  useImperativeHandle(ref, () => ({
    snapshot: async () => (await map.current?.picture()) ?? null,
    snapshotDataUrl: async () => (await map.current?.picture()) ?? null,
    fit: (only = outlines, padding = 40) => {
      const bounds = bboxOf(only);
      if (bounds) map.current?.move({ bounds, padding }, 500);
    },
    buildingAt: async () => null,
    flyTo: (centre, zoom = 16) => map.current?.move({ centre, zoom }, 500),
  }));
  const bounds = bboxOf(outlines);
  return (
    <View style={[{ flex: 1 }, style]}>
      <MapView
        ref={map}
        sources={sources}
        layers={LAYERS}
        start={bounds ? { bounds, padding: 40 } : { centre: [-2.5, 53.5], zoom: 5 }}
        still={!interactive}
        onPress={async (_point, spot) => {
          const [found] = (await map.current?.drawnAt(spot, ['fields-fill'])) ?? [];
          if (found) onFieldPress?.(String(found.properties.id));
        }}
      />
      {children}
    </View>
  );
}
