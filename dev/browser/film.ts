import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const WIDTH = 640;
const HEIGHT = 480;

/** What Chromium takes for its camera: a film that shows one barcode after another, each for two seconds, for ever. */
export async function filmOfCodes(codes: readonly string[]) {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm');
  prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } });
  const frames: Buffer[] = [];
  for (const code of codes) {
    const frame = Buffer.concat([Buffer.from('FRAME\n'), await pictureOf(code)]);
    for (let second = 0; second < 2; second += 0.2) frames.push(frame);
  }
  const file = resolve('dist/walks/codes.y4m');
  mkdirSync(resolve('dist/walks'), { recursive: true });
  writeFileSync(file, Buffer.concat([Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F5:1 Ip A1:1 C420\n`), ...frames]));
  return ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${file}`];
}

/** The code in black in the middle of a white picture. */
async function pictureOf(code: string) {
  const { symbol, error } = await writeBarcode(code, { format: 'Code128' });
  if (error) throw new Error(error);
  const { data, width, height } = symbol;
  const size = Math.floor((WIDTH - 40) / width);
  const left = (WIDTH - width * size) / 2;
  const light = Buffer.alloc(WIDTH * HEIGHT, 235);
  for (let y = 120; y < 360; y++)
    for (let x = 0; x < width * size; x++)
      if (!data[Math.floor(height / 2) * width + Math.floor(x / size)]) light[y * WIDTH + Math.floor(left) + x] = 16;
  return Buffer.concat([light, Buffer.alloc((WIDTH * HEIGHT) / 2, 128)]);
}
