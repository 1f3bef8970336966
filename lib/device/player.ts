import { createAudioPlayer } from 'expo-audio';
import { readyToPlay } from './audioMode';

/** How far a sound has been played, in seconds; its length is 0 until that is known. */
export type Played = { at: number; length: number; state: 'playing' | 'still' | 'ended' | 'failed' };
export type Player = { play: () => void; pause: () => void; release: () => void };

/** Makes ready to play a file or an address, and tells ten times a second how far it is. */
export async function openPlayer(address: string, tell: (played: Played) => void): Promise<Player> {
  await readyToPlay().catch(() => {});
  const player = createAudioPlayer(address, { updateInterval: 100 });
  const listening = player.addListener('playbackStatusUpdate', (now) =>
    tell({
      at: now.currentTime || 0,
      length: now.duration || 0,
      state: now.error ? 'failed' : now.didJustFinish ? 'ended' : now.playing ? 'playing' : 'still',
    }),
  );
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    release: () => {
      listening.remove();
      player.remove();
    },
  };
}
