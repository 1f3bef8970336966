import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { writeCode } from '../writeCode';

const WIDTH = 640;
const HEIGHT = 480;

/** What Chromium takes for its camera: a film that shows one barcode after another, each for two seconds, for ever. */
export const filmOfCodes = async (codes: readonly string[]) => film(await Promise.all(codes.map(pictureOf)));

/** The same of what stands on a screen. A camera that is opened later sees what was filmed last. */
export async function filmOfScreen(page: Page, what: Locator) {
  const png = (await what.screenshot()).toString('base64');
  const light = await page.evaluate(
    async ([png, width, height]) => {
      const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
      const paper = new OffscreenCanvas(width, height).getContext('2d')!;
      paper.fillStyle = '#fff';
      paper.fillRect(0, 0, width, height);
      const side = height - 80;
      paper.drawImage(picture, (width - side) / 2, 40, side, side);
      return [...paper.getImageData(0, 0, width, height).data].filter((_, i) => i % 4 === 0);
    },
    [png, WIDTH, HEIGHT] as const,
  );
  return film([framed(Buffer.from(light))]);
}

function film(pictures: readonly Buffer[]) {
  const frames = pictures.flatMap((picture) =>
    Array<Buffer>(10).fill(Buffer.concat([Buffer.from('FRAME\n'), picture])),
  );
  const file = resolve(`dist/walks/codes${process.env.VITEST_POOL_ID}.y4m`); // walks run side by side
  mkdirSync(resolve('dist/walks'), { recursive: true });
  writeFileSync(file, Buffer.concat([Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F5:1 Ip A1:1 C420\n`), ...frames]));
  return ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${file}`];
}

/** A picture of greys. */
const framed = (light: Buffer) => Buffer.concat([light, Buffer.alloc((WIDTH * HEIGHT) / 2, 128)]);

/** The code in black in the middle of a white picture. */
async function pictureOf(code: string) {
  const { data, width, height } = (await writeCode(code)).symbol;
  const size = Math.floor((WIDTH - 40) / width);
  const left = (WIDTH - width * size) / 2;
  const light = Buffer.alloc(WIDTH * HEIGHT, 235);
  for (let y = 120; y < 360; y++)
    for (let x = 0; x < width * size; x++)
      if (!data[Math.floor(height / 2) * width + Math.floor(x / size)]) light[y * WIDTH + Math.floor(left) + x] = 16;
  return framed(light);
}
