import { CameraView } from 'expo-camera';
import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm';
import type { CodeCameraProps } from './CodeCamera';
import { onceSignal } from './onceSignal';

/**
 * The reader comes with the app, and all of it before the first picture, so that it needs no signal then. By itself it would
 * be fetched from a stranger's server. The camera view loads the package in this way too, and only so does it stay out of
 * the first screen.
 */
async function fetchReader() {
  const { prepareZXingModule } = await import('barcode-detector');
  const file = await onceSignal(wasm, async () => {
    const answer = await fetch(wasm);
    if (!answer.ok) throw new Error(`The barcode reader didn’t come: ${answer.status}`);
    return answer.blob();
  });
  const address = URL.createObjectURL(file);
  prepareZXingModule({ overrides: { locateFile: () => address } });
}

export const reader = fetchReader();

export default function CodeCamera({ kinds, onCode, onFail }: CodeCameraProps) {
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
