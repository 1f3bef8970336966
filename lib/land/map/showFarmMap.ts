import { viewPdf } from '@/lib/link/documents';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { sender } from '@/lib/store/land/fieldJobs';
import { meta } from '@/lib/store/meta';
import { farmMapHtml } from './farmMapPage';
import type { Land } from './mapRecords';
import { writeOn, type MapPicture } from './printedPicture';

/** Shows the farm map for an assessor as a PDF, with the map's picture where there is one. */
export async function showFarmMap(land: Land, picture?: MapPicture | null) {
  const [events, { farm }, cph] = await Promise.all([listFieldEvents(), sender(), meta('cph')]);
  const written = picture && (await writeOn(picture, land));
  await viewPdf(farmMapHtml({ farm, cph, image: picture?.image, written, ...land, events }), 'farm-map');
}
