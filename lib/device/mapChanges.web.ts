import type { GeoJSONSource, Map } from 'maplibre-gl';
import { MAPBOX_TOKEN, nextAbove, STREETS_TILES } from './mapStyle';
import { PICTURE, STREETS, type MapLayer, type MapViewProps } from './mapTypes';

const BUILDINGS = `https://api.mapbox.com/v4/${STREETS_TILES}/{z}/{x}/{y}.vector.pbf?access_token=${MAPBOX_TOKEN}`;

export type Shown = Pick<MapViewProps, 'sources' | 'layers' | 'picture' | 'streets'>;
export const NOTHING: Shown = { sources: {}, layers: [] };

/** Changes on the map what differs from what was shown on it before. */
export function showOn(map: Map, now: Shown, was: Shown) {
  for (const [id, data] of Object.entries(now.sources)) {
    if (was.sources[id] === data) continue;
    const source = map.getSource<GeoJSONSource>(id);
    if (source) source.setData(data as never);
    // An empty source keeps the map as busy as a full one.
    else if (data.features.length) map.addSource(id, { type: 'geojson', data: data as never });
  }

  if (now.picture !== was.picture) remove(map, PICTURE, was.layers);
  if (now.picture && !map.getSource(PICTURE))
    map.addSource(PICTURE, { type: 'image', url: now.picture.uri, coordinates: now.picture.corners as never });
  if (!now.streets) remove(map, STREETS, was.layers);
  if (now.streets && MAPBOX_TOKEN && !map.getSource(STREETS))
    map.addSource(STREETS, { type: 'vector', tiles: [BUILDINGS], maxzoom: 16 });

  const isThere = (source: string) => !!map.getSource(source);
  for (const layer of now.layers.filter(({ source }) => isThere(source)).reverse()) {
    if (was.layers.includes(layer) && map.getLayer(layer.id)) continue;
    if (map.getLayer(layer.id)) map.removeLayer(layer.id);
    map.addLayer(layer as never, nextAbove(now.layers, layer, isThere));
  }
}

function remove(map: Map, source: string, layers: readonly MapLayer[]) {
  if (!map.getSource(source)) return;
  for (const layer of layers) if (layer.source === source) map.removeLayer(layer.id);
  map.removeSource(source);
}

/**
 * Asks for all tiles anew. By itself the map asks for those that failed only after they were out of sight, and its own
 * "refreshTiles" falls over them.
 */
export function fetchAgain(map: Map) {
  const { sources, layers } = map.getStyle();
  for (const [i, layer] of layers.entries()) {
    const source = 'source' in layer ? sources[layer.source] : undefined;
    if (!('source' in layer) || (source?.type !== 'raster' && source?.type !== 'vector')) continue;
    map.removeLayer(layer.id).removeSource(layer.source);
    map.addSource(layer.source, source).addLayer(layer, layers[i + 1]?.id);
  }
}
