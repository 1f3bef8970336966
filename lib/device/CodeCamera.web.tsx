import { useEffect, useState } from 'react';
import type { Camera, CameraState } from './CodeCamera';
import { lazyView } from './lazyView';
import { openAppSettings } from './links';

export function useCamera(): Camera {
  const [state, setState] = useState<CameraState>('unknown');
  useEffect(() => void look().then(withReader).then(setState), []);
  return {
    state,
    ask: async () => {
      if (state === 'refused') await openAppSettings();
      const answer = await open();
      if (answer === 'open') setState('unknown');
      setState(await withReader(answer));
    },
    fail: () => setState('none'),
  };
}

/** The camera is of use once what reads its picture is there, which may have to wait for signal. */
async function withReader(state: CameraState) {
  if (state === 'open') await loadReader().catch(() => {}); // the view says then what is wrong
  return state;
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

async function loadReader() {
  const view = await import('./CodeReader.web');
  await view.reader;
  return view;
}

export const CodeCamera = lazyView(loadReader);
