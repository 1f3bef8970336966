import type { Played, Player } from './player';

export async function openPlayer(address: string, tell: (played: Played) => void): Promise<Player> {
  const sound = new Audio(address);
  const now = (state: Played['state']) => () =>
    tell({ at: sound.currentTime, length: Number.isFinite(sound.duration) ? sound.duration : 0, state });
  sound.onplaying = now('playing');
  sound.ontimeupdate = () => !sound.paused && now('playing')();
  sound.onpause = () => !sound.ended && now('still')();
  sound.onended = now('ended');
  sound.onerror = now('failed');
  return {
    play: () => void sound.play().catch(() => {}), // of a sound that can't be played `onerror` tells
    pause: () => sound.pause(),
    release: () => {
      sound.onplaying = sound.ontimeupdate = sound.onpause = sound.onended = sound.onerror = null;
      sound.pause();
      sound.removeAttribute('src');
    },
  };
}
