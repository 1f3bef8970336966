import { useEffect, useState, useSyncExternalStore } from 'react';
import { paced } from '@/lib/weighing/scales/paced';
import {
  currentReading,
  isSilent,
  listen,
  recentRaw,
  scaleState,
  scan,
  type FoundScale,
} from '@/lib/weighing/scales/scaleLink';

const onState = (changed: () => void) => listen({ onState: changed });
const onReading = (changed: () => void) => listen({ onState: changed, onReading: changed });

export const useScaleState = () => useSyncExternalStore(onState, scaleState, scaleState);

/** Changes ten times a second: only what shows the weight should follow it. */
export const useReading = () => useSyncExternalStore(onReading, currentReading, currentReading);

const eachSecond = (look: () => void) => {
  const timer = setInterval(look, 1000);
  return () => clearInterval(timer);
};

/** Whether the scale has said nothing for so long that its reading is an old one. */
export const useSilence = () => useSyncExternalStore(eachSecond, isSilent, isSilent);

/** How long the frames stand still, in milliseconds: lines that change faster can't be read. */
const STILL = 2000;

/** The frames that came last, oldest first. */
export function useFrames() {
  const [frames, setFrames] = useState(recentRaw);
  useEffect(() => {
    const { take, stop } = paced(() => setFrames(recentRaw()), STILL);
    const silence = listen({ onRaw: () => take() });
    return () => {
      silence();
      stop();
    };
  }, []);
  return frames;
}

/** The scales that were found; none given before the first search. They are ordered anew at most once a second. */
export function useScan() {
  const [found, setFound] = useState<readonly FoundScale[]>();
  const find = async () => {
    const { take, stop } = paced(setFound, 1000);
    const all = await scan(10, take);
    stop();
    setFound(all);
  };
  return { found, find };
}
