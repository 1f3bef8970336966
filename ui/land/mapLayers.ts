import { PICTURE, STREETS, type MapLayer } from '@/lib/device/mapTypes';

// How the farm looks on the map, from the ground up. The colours carry meaning, so they are the map's own.

const PICKED = '#FF5A1F';
const PLAIN = '#F2F2EE';
const DARK = '#111111';
const ZONE = '#3B8FD6';
const WHITE = '#FFFFFF';

const isOn = ['==', ['get', 'on'], 1];
const isTinted = ['!=', ['get', 'tint'], ''];
const pickedOr = (otherwise: unknown, picked: unknown = PICKED) => ['case', isOn, picked, otherwise];
const round = { 'line-cap': 'round', 'line-join': 'round' };

const LINE = ['==', ['geometry-type'], 'LineString'];
const POINT = ['==', ['geometry-type'], 'Point'];
const AREA = ['==', ['geometry-type'], 'Polygon'];
const lineOf = (...kinds: string[]) => ['all', LINE, ['in', ['get', 'kind'], ['literal', kinds]]];

const words = (size: number, more: object = {}) => ({
  'text-font': ['DIN Pro Bold', 'Arial Unicode MS Bold'],
  'text-size': size,
  ...more,
});
const haloed = (width: number) => ({ 'text-color': WHITE, 'text-halo-color': DARK, 'text-halo-width': width });

const badgeBelow = ['case', ['==', ['get', 'badge'], ''], '', ['concat', '\n', ['get', 'badge']]];
const nameAndBadge = ['format', ['get', 'name'], {}, badgeBelow, { 'font-scale': 0.8 }];

export const MAP_LAYERS: MapLayer[] = [
  {
    id: 'cands-fill',
    type: 'fill',
    source: 'cands',
    paint: { 'fill-color': pickedOr(PLAIN), 'fill-opacity': pickedOr(0.12, 0.35) },
  },
  { id: 'cands-line', type: 'line', source: 'cands', paint: { 'line-color': pickedOr(PLAIN), 'line-width': 2 } },
  { id: 'space-layer', type: 'raster', source: PICTURE, paint: { 'raster-fade-duration': 0 } },
  {
    id: 'fields-fill',
    type: 'fill',
    source: 'fields',
    paint: {
      'fill-color': ['case', isOn, PICKED, isTinted, ['get', 'tint'], PLAIN],
      'fill-opacity': ['case', isOn, 0.35, isTinted, 0.4, 0.14],
    },
  },
  {
    id: 'fields-line',
    type: 'line',
    source: 'fields',
    layout: { 'line-sort-key': ['case', isOn, 2, isTinted, 1, 0] }, // over the neighbours' side of a hedge
    paint: {
      'line-color': ['case', isOn, PICKED, isTinted, ['get', 'tint'], PLAIN],
      'line-width': ['case', ['any', isOn, isTinted], 4, 2.5],
    },
  },
  {
    id: 'bldg-pick',
    type: 'fill',
    source: STREETS,
    'source-layer': 'building',
    paint: { 'fill-color': WHITE, 'fill-opacity': 0.12, 'fill-outline-color': WHITE },
  },
  {
    id: 'buildings-fill',
    type: 'fill',
    source: 'buildings',
    paint: { 'fill-color': pickedOr(DARK), 'fill-opacity': pickedOr(0.5, 0.55) },
  },
  {
    id: 'buildings-line',
    type: 'line',
    source: 'buildings',
    paint: { 'line-color': pickedOr(PLAIN), 'line-width': 2 },
  },
  {
    id: 'building-labels-text',
    type: 'symbol',
    source: 'building-labels',
    minzoom: 15,
    layout: words(12.5, { 'text-line-height': 1.2, 'text-field': nameAndBadge }),
    paint: haloed(1.4),
  },
  {
    id: 'labels-text',
    type: 'symbol',
    source: 'labels',
    layout: words(15, {
      'text-line-height': 1.25,
      'text-field': ['step', ['zoom'], ['format', pickedOr(['get', 'badge'], ['get', 'name']), {}], 15.5, nameAndBadge],
    }),
    paint: haloed(1.6),
  },
  {
    id: 'hz-zone-line',
    type: 'line',
    source: 'hazards',
    filter: ['all', LINE, ['>', ['get', 'zone'], 0]],
    layout: round,
    paint: {
      'line-color': ZONE,
      'line-opacity': 0.28,
      'line-width': [
        'interpolate',
        ['exponential', 2],
        ['zoom'],
        0,
        ['get', 'band'],
        22,
        ['*', ['get', 'band'], 2 ** 22],
      ],
    },
  },
  {
    id: 'hz-zone-point',
    type: 'fill',
    source: 'hazards',
    filter: AREA,
    paint: { 'fill-color': ZONE, 'fill-opacity': 0.22 },
  },
  {
    id: 'hz-zone-edge',
    type: 'line',
    source: 'hazards',
    filter: AREA,
    paint: { 'line-color': ZONE, 'line-width': 1.5, 'line-opacity': 0.7 },
  },
  {
    id: 'hz-line-halo',
    type: 'line',
    source: 'hazards',
    filter: LINE,
    layout: round,
    paint: { 'line-color': DARK, 'line-opacity': 0.6, 'line-width': 6 },
  },
  {
    id: 'hz-line-water',
    type: 'line',
    source: 'hazards',
    filter: lineOf('water'),
    layout: round,
    paint: { 'line-color': '#5AA9F0', 'line-width': 3 },
  },
  {
    id: 'hz-line-power',
    type: 'line',
    source: 'hazards',
    filter: lineOf('power'),
    paint: { 'line-color': WHITE, 'line-width': 3, 'line-dasharray': [3, 2] },
  },
  {
    id: 'hz-line-electric',
    type: 'line',
    source: 'hazards',
    filter: lineOf('electric'),
    paint: { 'line-color': WHITE, 'line-width': 3, 'line-dasharray': [1, 1.5] },
  },
  {
    id: 'hz-line-other',
    type: 'line',
    source: 'hazards',
    filter: ['all', LINE, ['!', lineOf('water', 'power', 'electric')]],
    layout: round,
    paint: { 'line-color': WHITE, 'line-width': 3 },
  },
  {
    id: 'hz-line-label',
    type: 'symbol',
    source: 'hazards',
    filter: LINE,
    layout: words(13, { 'symbol-placement': 'line', 'text-field': ['get', 'label'] }),
    paint: haloed(1.6),
  },
  // Hidden behind its sign, which a phone can't draw until it has the map maker's letters.
  {
    id: 'hz-dot',
    type: 'circle',
    source: 'hazards',
    filter: POINT,
    paint: { 'circle-radius': 2, 'circle-translate': [1, 1], 'circle-color': WHITE },
  },
  {
    id: 'hz-point',
    type: 'symbol',
    source: 'hazards',
    filter: POINT,
    layout: words(13.5, {
      'text-field': ['concat', '▲ ', ['get', 'label']],
      'text-anchor': 'left',
      'text-offset': [-0.35, 0],
      'text-allow-overlap': true,
    }),
    paint: haloed(1.8),
  },
  {
    id: 'lines-halo',
    type: 'line',
    source: 'lines',
    layout: round,
    paint: { 'line-color': DARK, 'line-opacity': pickedOr(0.35, 0.55), 'line-width': pickedOr(7, 10) },
  },
  {
    id: 'lines-line',
    type: 'line',
    source: 'lines',
    layout: round,
    paint: { 'line-color': pickedOr(PLAIN), 'line-width': pickedOr(3, 6) },
  },
  {
    id: 'draft-fill',
    type: 'fill',
    source: 'draft',
    filter: AREA,
    paint: { 'fill-color': PICKED, 'fill-opacity': 0.25 },
  },
  {
    id: 'draft-line',
    type: 'line',
    source: 'draft',
    filter: ['!', POINT],
    paint: { 'line-color': PICKED, 'line-width': 3, 'line-dasharray': [2, 1] },
  },
  {
    id: 'draft-dots',
    type: 'circle',
    source: 'draft',
    filter: POINT,
    paint: {
      'circle-radius': ['match', ['get', 'kind'], 'handle', 10, 6.5],
      'circle-color': ['match', ['get', 'kind'], 'middle', WHITE, PICKED],
      'circle-stroke-color': ['match', ['get', 'kind'], 'middle', PICKED, WHITE],
      'circle-stroke-width': 1.5,
    },
  },
  {
    id: 'pins-label',
    type: 'symbol',
    source: 'pins',
    layout: words(15, {
      'text-field': ['concat', '▼ ', ['get', 'label']],
      'text-anchor': 'bottom',
      'text-allow-overlap': true,
    }),
    paint: haloed(2),
  },
];

/** Without words, and with lines half as wide: on paper the map of a phone is twice as large. */
export const WORDLESS_LAYERS = MAP_LAYERS.map((layer) => {
  const { id, type, layout, paint } = layer;
  if (type === 'symbol') return { ...layer, layout: { ...layout, 'text-field': '' } };
  if (type !== 'line' || id === 'hz-zone-line') return layer; // which is as wide as on the ground
  return { ...layer, paint: { ...paint, 'line-width': ['/', paint!['line-width'], 2] } };
});

const named = (layout: object) =>
  MAP_LAYERS.map((layer) => (layer.id === 'labels-text' ? { ...layer, layout: words(13.5, layout) } : layer));

/** For who looks for a field by its name: it shows from any height, as long as there is room. */
export const NAMED_LAYERS = named({
  'text-field': ['step', ['zoom'], ['format', ['get', 'name'], {}], 15.5, nameAndBadge],
  'text-line-height': 1.1,
  'text-max-width': ['step', ['zoom'], 4, 15.5, 5], // "Near Bank" in two lines: side by side there is less room
  'text-padding': 0,
  'symbol-sort-key': ['case', isOn, 0, 1],
});

/** For a few names among fields that have none: they show from any height, and move clear of gates and hazards. */
export const FEW_NAMES_LAYERS = named({
  'text-field': ['get', 'name'],
  'text-line-height': 1.2,
  'text-max-width': 5,
  'text-allow-overlap': true,
  'text-radial-offset': 0.8,
  'text-variable-anchor': [
    ...['center', 'top', 'bottom', 'right', 'left'],
    ...['bottom-right', 'top-right', 'top-left', 'bottom-left'],
  ],
});
