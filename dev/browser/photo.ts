import type { Page } from 'playwright-core';
import { press } from './app';

export type PhotoFile = { name: string; mimeType: string; buffer: Buffer };

/** A photo as a phone takes it, of what the markup draws. */
export async function photoOf(page: Page, markup: string): Promise<PhotoFile> {
  const table = await page.context().newPage();
  await table.setViewportSize({ width: 1500, height: 2000 });
  await table.setContent(markup);
  const buffer = await table.screenshot({ type: 'jpeg', quality: 95 });
  await table.close();
  return { name: 'photo.jpg', mimeType: 'image/jpeg', buffer };
}

/** A photo of a paper on the seat of a tractor. */
export const paperPhoto = (
  page: Page,
  words = '<h1>Made-up Vets</h1><p>Penicillin 2 x 100ml</p><p>Total £186.36</p>',
) =>
  photoOf(
    page,
    `<body style="background: #333"><section style="width: 1000px; height: 1500px; margin: 150px auto; padding: 60px;
     background: #fffdf5; rotate: 2deg; font: 44px serif">${words}</section>`,
  );

/** Presses what opens the camera, with a file in its place. */
export async function photograph(page: Page, photo: PhotoFile, button: string | RegExp) {
  const camera = page.waitForEvent('filechooser');
  await press(page, button);
  await (await camera).setFiles(photo);
}
