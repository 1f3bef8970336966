import { CameraView } from 'expo-camera';
import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm';
import type { CodeCameraProps } from './CodeCamera';

// The reader comes with the app. By itself it would be fetched from a stranger's server. The camera view loads the
// package in this way too, and only so does it stay out of the first screen.
void import('barcode-detector').then(({ prepareZXingModule }) =>
  prepareZXingModule({ overrides: { locateFile: () => wasm } }),
);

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
