import { useEffect, useImperativeHandle } from 'react';
import type { Camera, Features, MapHandle, MapViewProps, Point, Spot } from './mapTypes';

/**
 * For tests: the map in front as it was last drawn, and what it was told. Its spots are its points, so that a finger at
 * [-2.5, 52.5] touches what lies there.
 */
export const map = {
  sources: {} as Record<string, Features>,
  moves: [] as Camera[],
  /** What lies under the next tap, by the names of its layers. */
  under: {} as Record<string, Awaited<ReturnType<MapHandle['drawnAt']>>>,
  picture: 'data:image/png;base64,AAAA' as string | null,
  press: (_at: Point) => {},
};

export function MapView({ ref, sources, onPress, onRest }: MapViewProps) {
  useEffect(() => {
    map.sources = sources;
    map.press = (at) => onPress?.(at, at as Spot);
  });
  useEffect(() => onRest?.(), [onRest]);
  useImperativeHandle(ref, (): MapHandle => ({
    toScreen: async (point) => point as Spot,
    toMap: async (spot) => spot as Point,
    drawnAt: async (_spot, layers) => layers.flatMap((layer) => map.under[layer] ?? []),
    move: (to) => void map.moves.push(to),
    picture: async () => map.picture,
  }));
  return null;
}
