import { useEffect, useState } from 'react';
import type { Camera, CameraState } from './CodeCamera';
import { lazyView } from './lazyView';
import { openAppSettings } from './links';

export function useCamera(): Camera {
  const [state, setState] = useState<CameraState>('unknown');
  useEffect(() => void look().then(setState), []);
  return {
    state,
    ask: async () => {
      if (state === 'refused') await openAppSettings();
      setState(await open());
    },
    fail: () => setState('none'),
  };
}

async function look(): Promise<CameraState> {
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => []);
  if (!devices?.some(({ kind }) => kind === 'videoinput')) return 'none';
  const permission = await navigator.permissions.query({ name: 'camera' }).catch(() => null);
  return permission?.state === 'granted' ? 'open' : permission?.state === 'denied' ? 'refused' : 'ask';
}

/** A browser asks when a page opens the camera, so it is opened once for that. */
async function open(): Promise<CameraState> {
  try {
    const picture = await navigator.mediaDevices.getUserMedia({ video: true });
    picture.getTracks().forEach((track) => track.stop());
    return 'open';
  } catch (error) {
    return (error as Error).name === 'NotAllowedError' ? 'refused' : 'none';
  }
}

export const CodeCamera = lazyView(() => import('./CodeReader.web'));
