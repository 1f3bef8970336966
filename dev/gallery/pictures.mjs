// Draws the ear tag into assets/, for the Record tab, the app's icon and Android's notices: node dev/gallery/pictures.mjs
import { resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromium } from '../tasks.mjs';

const TAG =
  'M20 10.5a8.5 8.5 0 0 1 17 0V16c0 5.5 2.5 6.5 6.3 8 2.9 1.15 4.5 2.8 4.9 6l4.45 37.2a6.5 6.5 0 0 1-6.45 7.3H10.8a6.5 6.5 0 0 1-6.45-7.3L8.8 30c.4-3.2 2-4.85 4.9-6C17.5 22.5 20 21.5 20 16zM28.5 6.7a4 4 0 1 0 0 8 4 4 0 0 0 0-8z';
const HOLLOW_PLUS = 'M26 39v7.5h-7.5v5H26V59h5v-7.5h7.5v-5H31V39z';
const tag = (color, more = '') => `<path fill="${color}" fill-rule="evenodd" d="${TAG}${more}"/>`;

const pictures = [
  // The tab draws its own plus sign over this one.
  { file: 'record-tag.png', size: [171, 228], box: '0 0 57 76', body: tag('#FF5A1F') },
  {
    file: 'icon.png',
    size: [1024, 1024],
    box: '-27.2 -15.5 111.3 111.3',
    ground: '#F7F7F4',
    body: `${tag('#FF5A1F')}<path d="M28.5 38.5v21M18 49h21" stroke="#111111" stroke-width="4.5" stroke-linecap="round"/>`,
  },
  // Android takes only the shape.
  { file: 'notice.png', size: [96, 96], box: '-9.5 0 76 76', body: tag('#FFFFFF', HOLLOW_PLUS) },
];

const browser = await chromium.launch({ executablePath: findChromium() });
for (const { file, size, box, ground, body } of pictures) {
  const [width, height] = size;
  const page = await browser.newPage({ viewport: { width, height } });
  await page.setContent(`<body style="margin:0;background:${ground ?? 'transparent'}">
    <svg style="display:block" width="${width}" height="${height}" viewBox="${box}">${body}</svg>`);
  await page.screenshot({ path: resolve(import.meta.dirname, '../../assets', file), omitBackground: !ground });
  await page.close();
}
await browser.close();
