import { useEffect, useEffectEvent, useRef, type RefObject } from 'react';
import type { FingerStep, MapHandle, Point, Spot } from '@/lib/device/mapTypes';
import { handleAt, handlesAt, middlesOf, type DraftHandle } from '@/lib/land/draw/draft';

const FOLLOWS_FROM = 2;

type Drag = { from: Spot; at: Spot; corner?: number; follows?: boolean };
type Asked = {
  map: RefObject<MapHandle | null>;
  draft: readonly Point[];
  editable: boolean;
  onDraftChange?: (draft: Point[]) => void;
  onDragStart?: () => void;
};

/** Lets a finger drag the draft's corners and pull new ones out of its sides. */
export function useDraftDrag({ map, draft, editable, onDraftChange, onDragStart }: Asked) {
  const latest = useRef(draft);
  const drag = useRef<Drag>(null);
  /** Where the corners and middles are on the screen, or soon will be known to be: a finger waits for that. */
  const handles = useRef(Promise.resolve<DraftHandle[]>([]));

  async function findHandles() {
    const { current } = map;
    if (!current || !editable || latest.current.length < 3) return [];
    const onScreen = (points: readonly Point[]) => Promise.all(points.map(current.toScreen));
    return handlesAt(await onScreen(latest.current), await onScreen(middlesOf(latest.current)));
  }
  function place() {
    if (drag.current) return; // once it is over
    const before = handles.current;
    handles.current = findHandles().catch(() => before);
  }
  const onNews = useEffectEvent(place);
  useEffect(() => {
    latest.current = draft;
    onNews();
  }, [draft, editable]);

  function change(next: Point[]) {
    latest.current = next;
    onDraftChange?.(next);
  }

  async function take(taken: Drag) {
    const handle = handleAt(await handles.current, taken.from);
    if (!handle) return;
    onDragStart?.();
    taken.corner = handle.i + Number(handle.mid);
    if (handle.mid) {
      const middle = middlesOf(latest.current)[handle.i]!;
      change([...latest.current.slice(0, taken.corner), middle, ...latest.current.slice(taken.corner)]);
    }
    await follow(taken);
  }

  async function follow(taken: Drag) {
    const [x, y] = taken.at;
    taken.follows ||= Math.hypot(x - taken.from[0], y - taken.from[1]) >= FOLLOWS_FROM;
    if (taken.corner === undefined || !taken.follows) return;
    const point = await map.current?.toMap(taken.at).catch(() => null);
    if (point && drag.current === taken)
      change(latest.current.map((corner, i) => (i === taken.corner ? point : corner)));
  }

  return {
    place,
    onFinger(step: FingerStep, spot: Spot) {
      if (step === 'down') {
        drag.current = { from: spot, at: spot };
        void take(drag.current);
      } else if (step !== 'move') {
        drag.current = null;
        place();
      } else if (drag.current) {
        drag.current.at = spot;
        void follow(drag.current);
      }
    },
  };
}
