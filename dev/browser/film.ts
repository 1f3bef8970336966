import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { writeCode } from '../writeCode';

const WIDTH = 640;
const HEIGHT = 480;

/** What Chromium takes for its camera: a film that shows one barcode after another, each for two seconds, for ever. */
export async function filmOfCodes(codes: readonly string[]) {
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
  const { data, width, height } = (await writeCode(code)).symbol;
  const size = Math.floor((WIDTH - 40) / width);
  const left = (WIDTH - width * size) / 2;
  const light = Buffer.alloc(WIDTH * HEIGHT, 235);
  for (let y = 120; y < 360; y++)
    for (let x = 0; x < width * size; x++)
      if (!data[Math.floor(height / 2) * width + Math.floor(x / size)]) light[y * WIDTH + Math.floor(left) + x] = 16;
  return Buffer.concat([light, Buffer.alloc((WIDTH * HEIGHT) / 2, 128)]);
}
