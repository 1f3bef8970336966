import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, writeBarcode, type WriterOptions } from 'zxing-wasm/writer';

let isReady = false;

/** Draws a text as the kind of barcode that is printed on cattle passports. */
export async function writeCode(text: string, options?: WriterOptions) {
  if (!isReady) {
    const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm');
    prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } });
    isReady = true;
  }
  const written = await writeBarcode(text, { format: 'Code128', ...options });
  if (written.error) throw new Error(written.error);
  return written;
}
