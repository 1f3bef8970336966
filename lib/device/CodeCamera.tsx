import { CameraView, useCameraPermissions, type BarcodeType } from 'expo-camera';
import { useEffect, useState, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { onForeground } from './appState';
import { openAppSettings } from './links';

/** `unknown` while the phone is being asked. With `none` there is no camera, or it won't start. */
export type CameraState = 'unknown' | 'ask' | 'refused' | 'none' | 'open';

export type Camera = {
  state: CameraState;
  /** Asks for the camera; once it was refused for good, opens the settings, where that can be changed. */
  ask: () => Promise<void>;
  /** For the view: the camera didn't start. */
  fail: () => void;
};

/** Whether the app may use the camera. */
export function useCamera(): Camera {
  const [permission, request, look] = useCameraPermissions();
  const [failed, setFailed] = useState(false);
  useEffect(() => onForeground(() => void look()), [look]); // back from the settings
  return {
    state: failed ? 'none' : !permission ? 'unknown' : permission.granted ? 'open' : stateOf(permission.status),
    ask: async () => (permission?.canAskAgain === false ? openAppSettings() : void (await request())),
    fail: () => setFailed(true),
  };
}

const stateOf = (status: string) => (status === 'denied' ? 'refused' : 'ask');

export type CodeCameraProps = {
  kinds: readonly BarcodeType[];
  /** Gets each code's text, again and again while the code is in view. */
  onCode: (text: string) => void;
  onFail: () => void;
};

/** The camera's picture, over all the room there is. Codes in it are read. */
export const CodeCamera = ({ kinds, onCode, onFail }: CodeCameraProps): ReactNode => (
  <CameraView
    style={StyleSheet.absoluteFill}
    barcodeScannerSettings={{ barcodeTypes: [...kinds] }}
    onBarcodeScanned={({ data }) => onCode(data)}
    onMountError={onFail}
  />
);
