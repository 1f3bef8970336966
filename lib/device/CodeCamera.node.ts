import { useEffect, useState } from 'react';
import type { Camera, CameraState, CodeCameraProps } from './CodeCamera';

/** For tests: how the camera stands, how it stands once it was asked for, and what to hold codes in front of. */
export const camera = {
  state: 'open' as CameraState,
  answer: 'open' as CameraState,
  read: (_text: string) => {},
};

export function useCamera(): Camera {
  const [state, setState] = useState(camera.state);
  return { state, ask: async () => setState(camera.answer), fail: () => setState('none') };
}

export function CodeCamera({ onCode }: CodeCameraProps) {
  useEffect(() => void (camera.read = onCode), [onCode]);
  return null;
}
