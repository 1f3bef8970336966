import { prepareZXingModule } from 'barcode-detector';
import { CameraView } from 'expo-camera';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm';
import type { Camera, CameraState, CodeCameraProps } from './CodeCamera';
import { openAppSettings } from './links';

// The reader comes with the app. By itself it would be fetched from a stranger's server.
prepareZXingModule({ overrides: { locateFile: () => wasm } });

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
  if (!(await CameraView.isAvailableAsync().catch(() => false))) return 'none';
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

export function CodeCamera({ kinds, onCode, onFail }: CodeCameraProps) {
  // The view goes on calling the function that it was first given.
  const latest = useRef(onCode);
  useEffect(() => void (latest.current = onCode), [onCode]);
  return (
    <CameraView
      style={StyleSheet.absoluteFill}
      barcodeScannerSettings={{ barcodeTypes: [...kinds] }}
      onBarcodeScanned={({ data }) => latest.current(data)}
      onMountError={onFail}
    />
  );
}
