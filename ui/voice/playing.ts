type Sound = { pause: () => void };

/** The voice note that plays: in the whole app one does at a time. */
let current: Sound | null = null;

export const hush = () => current?.pause();

export function takeTurn(sound: Sound) {
  if (current !== sound) hush();
  current = sound;
}

export function leaveTurn(sound: Sound) {
  if (current === sound) current = null;
}
