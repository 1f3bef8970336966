import { useRef, type RefObject } from 'react';
import { SLIP } from '@/lib/device/drawnDialogs';
import type { FingerStep, MapHandle, Point, Spot } from '@/lib/device/mapTypes';

/** A tap is short and stays where it is. */
const LONGEST_MS = 400;
const FARTHEST = 12;

const distance = (one: Spot, other: Spot) => Math.hypot(one[0] - other[0], one[1] - other[1]);

/** What a tap reports: the layer it may touch, the side of the box around the finger, and what names it there. */
type Touchable = { layer: string; reach: number; name: 'id' | 'key'; tell?: (name: string) => void };

type Asked = {
  map: RefObject<MapHandle | null>;
  drawing?: string | null;
  onDrawTap?: (point: Point) => void;
  onFieldPress?: (id: string) => void;
  onBuildingPress?: (id: string) => void;
  onCandidatePress?: (key: string) => void;
  onLinePress?: (key: string) => void;
};

/** Tells the screen what was tapped, or while it draws, where. */
export function useMapTaps({ map, drawing, onDrawTap, ...on }: Asked) {
  const down = useRef({ at: [0, 0] as Spot, since: 0 });
  const last = useRef({ at: [0, 0] as Spot, since: 0 });

  async function onPress(_point: Point, spot: Spot) {
    const line: Touchable = { layer: 'lines-halo', reach: 44, name: 'key', tell: on.onLinePress };
    const ground: Touchable[] = [
      { layer: 'buildings-fill', reach: 0, name: 'id', tell: on.onBuildingPress },
      { layer: 'buildings-fill', reach: 20, name: 'id', tell: on.onBuildingPress },
      { layer: 'fields-fill', reach: 0, name: 'id', tell: on.onFieldPress },
      { layer: 'cands-fill', reach: 0, name: 'key', tell: on.onCandidatePress },
      { layer: 'fields-fill', reach: 20, name: 'id', tell: on.onFieldPress },
      { layer: 'cands-fill', reach: 20, name: 'key', tell: on.onCandidatePress },
    ];
    for (const { layer, reach, name, tell } of drawing ? [line] : [line, ...ground]) {
      if (!tell) continue;
      const [found] = (await map.current?.drawnAt(spot, [layer], reach).catch(() => [])) ?? [];
      if (found) return tell(String(found.properties[name]));
    }
  }

  async function onFinger(step: FingerStep, spot: Spot) {
    if (step === 'down') down.current = { at: spot, since: Date.now() };
    if (step === 'gone') down.current.since = 0;
    const { at, since } = down.current;
    if (step !== 'up' || Date.now() - since > LONGEST_MS) return;
    if (distance(spot, at) > FARTHEST) return;
    const before = last.current;
    last.current = { at: spot, since };
    // The second of two quick taps is a slip: another corner in the same place would show only once the first is dragged.
    if (since - before.since < SLIP && distance(spot, before.at) < 2 * FARTHEST) return;
    const point = await map.current?.toMap(spot).catch(() => null);
    if (point) onDrawTap?.(point);
  }

  return { onPress, onFinger };
}
