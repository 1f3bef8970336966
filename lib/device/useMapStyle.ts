import { useCallback, useEffect, useState } from 'react';
import { MAPBOX_TOKEN } from './mapStyle';
import { onSignal } from './network';

type Style = 'coming' | 'failing' | 'here' | 'plain';

/**
 * Milliseconds until plain ground takes the place of a style that doesn't come. Without signal the phone reports an error
 * also for one that it keeps, and then shows that.
 */
const PATIENCE = { coming: 8000, failing: 2000 };

/**
 * Whether plain ground has to do for now: our layers wait for the map's style, so one that can't be fetched, or hangs on
 * a weak signal, would leave the screen empty. With the signal the satellite map comes.
 */
export function useMapStyle() {
  const [style, setStyle] = useState<Style>(MAPBOX_TOKEN ? 'coming' : 'plain');
  const onStyle = useCallback(() => setStyle((now) => (now === 'plain' ? now : 'here')), []);
  const onFault = useCallback(() => setStyle((now) => (now === 'coming' ? 'failing' : now)), []);
  useEffect(() => {
    if (!MAPBOX_TOKEN || style === 'here') return;
    if (style === 'plain') return onSignal(() => setStyle('coming'));
    const timer = setTimeout(() => setStyle('plain'), PATIENCE[style]);
    return () => clearTimeout(timer);
  }, [style]);
  return { isPlain: style === 'plain', onStyle, onFault };
}
