import { useEffect, useImperativeHandle, useMemo, useState, type ReactNode, type Ref } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { isSame } from '@/lib/base/same';
import { pictureAt } from '@/lib/device/files';
import { pictureData, pictureFile, sweepPictures } from '@/lib/device/mapPictures';
import { GROUND } from '@/lib/device/mapStyle';
import type { GroundPicture, MapHandle, Spot } from '@/lib/device/mapTypes';
import { MapView } from '@/lib/device/MapView';
import { draftFeatures } from '@/lib/land/draw/draft';
import {
  candidateFeatures,
  hazardFeatures,
  labelFeatures,
  lineFeatures,
  outlinedOf,
  outlineFeatures,
  pinFeatures,
} from '@/lib/land/map/mapFeatures';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { HazardItem } from '@/lib/store/land/hazards';
import { bboxOf, outerRing, type Outline, type Point, type Polygon } from '@/lib/store/land/outlines';
import { FEW_NAMES_LAYERS, MAP_LAYERS, NAMED_LAYERS, WORDLESS_LAYERS } from './mapLayers';
import { useCamera } from './useCamera';
import { useDraftDrag } from './useDraftDrag';
import { useMapTaps } from './useMapTaps';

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
  /** Where a point lies on the screen, from the map's top left corner. */
  spotOf: (point: Point) => Promise<Spot>;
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
  /** Leaves out all words, for a picture that is written on by itself. */
  wordless?: boolean;
  /** Names the few fields that have a name however far away, for a picture that tells which is which. */
  fewNames?: boolean;
  /** Names all fields however far away, where there is room. */
  named?: boolean;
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

const NONE: readonly never[] = [];
const NO_TEXTS = {};

/** The same object for as long as it holds the same, so that only what changed is drawn anew. */
function useSame<Value>(value: Value) {
  const [kept, keep] = useState(value);
  if (isSame(kept, value)) return kept;
  keep(value);
  return value;
}

/** The one map of the app: the farm's land, and what is being drawn on it. */
export function FarmMap({
  ref,
  drawing,
  draft = NONE,
  editable = false,
  showMe = true,
  interactive = true,
  overlay,
  ...props
}: FarmMapProps) {
  const fields = useSame(props.fields);
  const buildings = useSame(props.buildings ?? NONE);
  const selected = useSame(props.selected ?? NONE);
  const badges = useSame(props.badges ?? NO_TEXTS);
  const tints = useSame(props.tints ?? NO_TEXTS);
  const hazards = useSame(props.hazards ?? NONE);
  const lines = useSame(props.lines ?? NONE);
  const candidates = useSame(props.candidates ?? NONE);
  const pins = useSame(props.pins ?? NONE);

  const land = useMemo(() => outlinedOf(fields), [fields]);
  const sheds = useMemo(() => outlinedOf(buildings), [buildings]);
  const sources = {
    cands: useMemo(() => candidateFeatures(candidates), [candidates]),
    fields: useMemo(() => outlineFeatures(land, selected, tints), [land, selected, tints]),
    buildings: useMemo(() => outlineFeatures(sheds, selected), [sheds, selected]),
    'building-labels': useMemo(() => labelFeatures(sheds, selected, badges), [sheds, selected, badges]),
    labels: useMemo(() => labelFeatures(land, selected, badges), [land, selected, badges]),
    hazards: useMemo(() => hazardFeatures(hazards), [hazards]),
    lines: useMemo(() => lineFeatures(lines), [lines]),
    draft: useMemo(() => draftFeatures(draft, drawing === 'area', editable), [draft, drawing, editable]),
    pins: useMemo(() => pinFeatures(pins), [pins]),
  };

  const outlines = useMemo(() => [...land, ...sheds].map(({ outline }) => outline), [land, sheds]);
  const { map, attach, start, move } = useCamera({ ...props, outlines, showMe });
  const drag = useDraftDrag({ ...props, map, draft, editable });
  const taps = useMapTaps({ ...props, map, drawing });
  const onFinger = editable ? drag.onFinger : drawing ? taps.onFinger : undefined;
  useEffect(() => void sweepPictures(), []);

  useImperativeHandle(ref, () => {
    const picture = async () => (await map.current?.picture()) ?? null;
    return {
      snapshot: async () => {
        const taken = await picture();
        return taken && pictureFile(taken);
      },
      snapshotDataUrl: async () => {
        const taken = await picture();
        return taken && pictureData(taken);
      },
      fit: (only = land.map(({ outline }) => outline), padding = 40) => {
        const bounds = bboxOf(only);
        if (bounds) move({ bounds, padding }, 500);
      },
      buildingAt: (point) => buildingAt(map.current, point).catch(() => null),
      flyTo: (centre, zoom = 16) => move({ centre, zoom }, 500),
      spotOf: (point) => map.current!.toScreen(point),
    };
  });

  return (
    <View style={[{ flex: 1, backgroundColor: GROUND.paint['background-color'] }, props.style]}>
      <MapView
        ref={attach}
        sources={sources}
        layers={layersFor(props)}
        picture={useGroundPicture(overlay)}
        streets={props.pickBuildings}
        start={start}
        still={!interactive || editable}
        showMe={showMe}
        onPress={taps.onPress}
        onFinger={onFinger}
        onRest={editable ? drag.place : undefined}
      />
      {props.children}
    </View>
  );
}

function layersFor({ wordless, fewNames, named }: Pick<FarmMapProps, 'wordless' | 'fewNames' | 'named'>) {
  if (wordless) return WORDLESS_LAYERS;
  if (fewNames) return FEW_NAMES_LAYERS;
  return named ? NAMED_LAYERS : MAP_LAYERS;
}

async function buildingAt(map: MapHandle | null, point: Point): Promise<Polygon | null> {
  const found = (await map?.drawnAt(await map.toScreen(point), ['bldg-pick'])) ?? [];
  const outline = found.map(({ geometry }) => geometry as Outline).find(({ type }) => /Polygon$/.test(type));
  return outline ? { type: 'Polygon', coordinates: [[...outerRing(outline)]] } : null;
}

/** The picture as the map can show it: the address of a file that the app keeps means nothing to a browser. */
function useGroundPicture(overlay?: MapOverlay | null) {
  const wanted = useSame(overlay ?? null);
  const [found, find] = useState<{ wanted: MapOverlay; picture: GroundPicture }>();
  useEffect(() => {
    if (!wanted) return;
    pictureAt(wanted.uri).then(
      (uri) => find({ wanted, picture: { ...wanted, uri } }),
      () => {}, // a file that is gone lies nowhere
    );
  }, [wanted]);
  return found?.wanted === wanted ? found?.picture : null;
}
