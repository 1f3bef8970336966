import { watched } from '@/lib/base/watched';
import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { keepMap, noMapToKeep } from '@/lib/device/mapPack';
import { boxAround } from '@/lib/land/lookUps/fieldRings';
import type { FieldRecord } from '@/lib/store/land/fields';

/** Round the farm's own fields, in degrees. */
const MARGIN = 0.012;

const CANT = {
  browser: 'A browser can’t keep a map. Save it in the Tavrel app on your phone.',
  key: 'This copy of Tavrel has no satellite map, so there’s none to save.',
};

/** How long the last words stay, in milliseconds. */
const READ = 4000;

/** How far the saving is, which goes on after the farm map is left; null while there is none. */
export const mapSaving = watched<string | null>(null);

/** Keeps the satellite map round the fields on the phone. While one is being saved, no other is begun. */
export async function keepForNoSignal(fields: readonly FieldRecord[]) {
  if (mapSaving.get() !== null) return;
  const box = boxAround(fields);
  if (!box) throw new Told('Add your fields first', 'The map saves round your fields.');
  const why = noMapToKeep();
  if (why) throw new Told('Couldn’t save the map', CANT[why]);
  const [west, south, east, north] = box;
  const come = (percent: number) => mapSaving.set(`Saving the map… ${Math.round(percent)}%`);
  come(0);
  try {
    const bytes = await keepMap(
      [
        [west - MARGIN, south - MARGIN],
        [east + MARGIN, north + MARGIN],
      ],
      come,
    );
    mapSaving.set(`Saved for no signal (${Math.round(bytes / 1_000_000)} MB)`);
    await new Promise((read) => setTimeout(read, READ));
  } catch {
    throw new Told('Couldn’t save the map', (await fullPhone()) ?? 'Try again on Wi-Fi.');
  } finally {
    mapSaving.set(null);
  }
}
