import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

let isReady = false;

/** The text of each barcode in a photo; none in what is no photo. */
export async function barcodesIn(photo: Uint8Array) {
  if (!isReady) {
    const wasm = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
    prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } });
    isReady = true;
  }
  return (await readBarcodes(photo)).filter(({ isValid }) => isValid).map(({ text }) => text);
}
