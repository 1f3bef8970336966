import { useEffect, useImperativeHandle } from 'react';
import type { Camera, Drawn, Features, MapHandle, MapViewProps, Point, Spot } from './mapTypes';

const idle: Pick<MapViewProps, 'onPress' | 'onFinger'> = {};

/**
 * For tests: the map in front as it was last drawn, what it was told, and a finger for it. Its spots are its points, so
 * that a finger at [-2.5, 52.5] touches what lies there.
 */
export const map = {
  /** What is drawn, by the names in `ui/land/mapLayers.ts`. */
  sources: {} as Record<string, Features>,
  moves: [] as Camera[],
  /** What lies under the next tap, by the names of its layers. */
  under: {} as Record<string, Drawn[]>,
  picture: 'data:image/png;base64,AAAA' as string | null,
  front: idle,
  /** A short tap. */
  press(at: Point) {
    map.front.onFinger?.('down', at);
    map.front.onFinger?.('up', at);
    map.front.onPress?.(at, at);
  },
  /** A finger goes down at the first point and is lifted at the last. */
  async drag(...way: [Point, ...Point[]]) {
    map.front.onFinger?.('down', way[0]);
    await settled();
    for (const at of way.slice(1)) {
      map.front.onFinger?.('move', at);
      await settled();
    }
    map.front.onFinger?.('up', way.at(-1)!);
    await settled();
  },
};

const settled = () => new Promise((next) => setTimeout(next));

export function MapView({ ref, sources, onPress, onFinger, onRest }: MapViewProps) {
  useEffect(() => {
    map.sources = sources;
    map.front = { onPress, onFinger };
  });
  useEffect(() => onRest?.(), [onRest]);
  useImperativeHandle(
    ref,
    (): MapHandle => ({
      toScreen: async (point) => point as Spot,
      toMap: async (spot) => spot as Point,
      drawnAt: async (_spot, layers) => layers.flatMap((layer) => map.under[layer] ?? []),
      move: (to) => void map.moves.push(to),
      picture: async () => map.picture,
    }),
    [],
  );
  return null;
}
