import type { Page } from 'playwright-core';
import { writeCode } from '../writeCode';
import { press } from './app';

/** A photo as the farmer takes it, to choose in place of the camera: passports that lie askew on a dark table. */
export async function passportPhoto(page: Page, tags: readonly string[]) {
  const codes = await Promise.all(tags.map((tag) => writeCode(tag, { addQuietZones: true })));
  const passports = codes.map(
    ({ svg }, i) =>
      `<section style="rotate: ${3 - 2 * i}deg"><h1>Cattle passport</h1>${svg.replace('<svg', '<svg preserveAspectRatio="none"')}<p>${tags[i]}</p></section>`,
  );
  const table = await page.context().newPage();
  await table.setViewportSize({ width: 1500, height: 2000 });
  await table.setContent(`<style>
    body { background: #4b3621; font: 30px serif }
    section { width: 1100px; height: 500px; margin: 80px auto; padding: 30px; background: #eef3e6 }
    svg { width: 700px; height: 160px }
  </style>${passports.join('')}`);
  const buffer = await table.screenshot({ type: 'jpeg', quality: 95 });
  await table.close();
  return { name: 'passports.jpg', mimeType: 'image/jpeg', buffer };
}

/** Photographs passports at an animal picker, with a file in place of the camera. */
export async function photograph(page: Page, photo: Awaited<ReturnType<typeof passportPhoto>>) {
  await press(page, 'Scan or photograph the passport');
  const camera = page.waitForEvent('filechooser');
  await press(page, 'Photograph it');
  await (await camera).setFiles(photo);
}
