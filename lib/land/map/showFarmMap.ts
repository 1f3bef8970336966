import { viewPdf } from '@/lib/link/documents';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { sender } from '@/lib/store/land/fieldJobs';
import { meta } from '@/lib/store/meta';
import { farmMapHtml, PICTURE_MM } from './farmMapPage';
import type { Land } from './mapRecords';

/** Shows the farm map for an assessor as a PDF; `image` is the map's picture, where there is one. */
export async function showFarmMap({ fields, buildings }: Land, image?: string | null) {
  const [events, { farm }, cph] = await Promise.all([listFieldEvents(), sender(), meta('cph')]);
  await viewPdf(farmMapHtml({ farm, cph, image, fields, buildings, events }), 'farm-map');
}

const MARGIN = 30;

/**
 * The room to leave round the farm on a map of that size, whose picture is to be printed: on paper what it has too much
 * above and below, or at the sides, is cut off.
 */
export function printedRoom(width: number, height: number) {
  const shape = PICTURE_MM.wide / PICTURE_MM.high;
  const above = Math.max(0, (height - width / shape) / 2);
  const beside = Math.max(0, (width - height * shape) / 2);
  return [above + MARGIN, beside + MARGIN, above + MARGIN, beside + MARGIN];
}
