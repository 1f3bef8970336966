import type { Played, Player } from './player';

type Heard = { address: string; isPlaying: boolean; tell: (played: Played) => void };

/** For tests: every sound that was opened, and what has its screen told how far it is. */
export const sounds: Heard[] = [];

export async function openPlayer(address: string, tell: (played: Played) => void): Promise<Player> {
  const sound: Heard = { address, isPlaying: false, tell };
  sounds.push(sound);
  return {
    play: () => {
      sound.isPlaying = true;
      tell({ at: 0, length: 0, state: 'playing' });
    },
    pause: () => void (sound.isPlaying = false),
    release: () => void (sound.isPlaying = false),
  };
}
