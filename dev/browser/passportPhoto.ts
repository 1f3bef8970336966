import type { Page } from 'playwright-core';
import { writeCode } from '../writeCode';
import { press } from './app';
import { photograph, photoOf, type PhotoFile } from './photo';

/** A photo as the farmer takes it, to choose in place of the camera: passports that lie askew on a dark table. */
export async function passportPhoto(page: Page, tags: readonly string[]) {
  const codes = await Promise.all(tags.map((tag) => writeCode(tag, { addQuietZones: true })));
  const passports = codes.map(
    ({ svg }, i) =>
      `<section style="rotate: ${3 - 2 * i}deg"><h1>Cattle passport</h1>${svg.replace('<svg', '<svg preserveAspectRatio="none"')}<p>${tags[i]}</p></section>`,
  );
  return photoOf(
    page,
    `<style>
    body { background: #4b3621; font: 30px serif }
    section { width: 1100px; height: 500px; margin: 80px auto; padding: 30px; background: #eef3e6 }
    svg { width: 700px; height: 160px }
  </style>${passports.join('')}`,
  );
}

/** Photographs passports at an animal picker. */
export async function photographPassports(page: Page, photo: PhotoFile) {
  await press(page, 'Scan or photograph the passport');
  await photograph(page, photo, 'Photograph it');
}
