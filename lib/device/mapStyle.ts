import type { MapLayer } from './mapTypes';

/** The key to the map maker's pictures; without one our own layers stand on plain ground. */
export const MAPBOX_TOKEN = process.env.EXPO_PUBLIC_MAPBOX_TOKEN ?? '';

/** Satellite pictures with streets. */
export const SATELLITE = 'mapbox://styles/mapbox/satellite-streets-v12';
export const STREETS_TILES = 'mapbox.mapbox-streets-v8';

export const GROUND = { id: 'ground', type: 'background', paint: { 'background-color': '#5B6B4A' } } as const;

export function edges(padding: number | number[]) {
  const [top = 0, right = top, bottom = top, left = right] = [padding].flat();
  return { top, right, bottom, left };
}

/** Which of the layers comes next above this one, among those of the given sources. */
export const nextAbove = (layers: readonly MapLayer[], layer: MapLayer, isThere: (source: string) => boolean) =>
  layers.slice(layers.indexOf(layer) + 1).find(({ source }) => isThere(source))?.id;
