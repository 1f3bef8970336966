import { useCallback, useEffect, useRef, useState } from 'react';
import { pictureAt } from '@/lib/device/files';
import { openPlayer, type Played, type Player } from '@/lib/device/player';
import { leaveTurn, takeTurn } from './playing';

export type Sound = {
  /** The file, where this phone has it. */
  uri?: string | null;
  /** Fetches an address to play it from, where only the service host has it. */
  getUri?: () => Promise<string | null>;
};

type Run = { player?: Player; pause: () => void };
const STILL = { state: 'idle' as 'idle' | 'loading' | 'playing' | 'paused', at: 0 };

/** Plays one voice note: `press` begins, pauses and goes on. Times are in seconds. */
export function useVoiceNote({ uri, getUri }: Sound) {
  const [shown, show] = useState(STILL);
  const [length, setLength] = useState(0);
  const mine = useRef<Run>(null);

  const end = useCallback(() => {
    const run = mine.current;
    if (!run) return;
    mine.current = null;
    run.player?.release();
    leaveTurn(run);
    show(STILL);
  }, []);
  useEffect(() => end, [end]);

  const hear = ({ at, length, state }: Played) => {
    if (length) setLength(length);
    if (state === 'ended' || state === 'failed') return end();
    show((was) => ({ at, state: state === 'playing' ? 'playing' : was.state === 'playing' ? 'paused' : was.state }));
  };

  const begin = async () => {
    end();
    const run: Run = {
      pause: () => {
        if (!run.player) return end(); // it is still being fetched
        run.player.pause();
        show((was) => ({ ...was, state: 'paused' }));
      },
    };
    mine.current = run;
    takeTurn(run);
    show({ ...STILL, state: 'loading' });
    const address = (uri && (await pictureAt(uri).catch(() => null))) || (await getUri?.().catch(() => null));
    if (mine.current !== run) return;
    if (!address) return end();
    const player = await openPlayer(address, (played) => mine.current === run && hear(played)).catch(() => null);
    if (mine.current !== run) return player?.release();
    if (!player) return end();
    run.player = player;
    player.play();
  };

  const press = () => {
    const run = mine.current;
    if (!run?.player || shown.state === 'loading') return void begin();
    if (shown.state === 'playing') return run.pause();
    takeTurn(run);
    run.player.play();
  };
  return { ...shown, length, press };
}
