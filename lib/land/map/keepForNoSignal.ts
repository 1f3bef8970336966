import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { keepMap, noMapToKeep } from '@/lib/device/mapPack';
import type { FieldRecord } from '@/lib/store/land/fields';
import { boxAround } from '@/lib/land/lookUps/fieldRings';

/** Round the farm's own fields, in degrees. */
const MARGIN = 0.012;

const CANT = {
  browser: 'A browser can’t keep a map. Save it in the Tavrel app on your phone.',
  key: 'This copy of Tavrel has no satellite map, so there’s none to save.',
};

/** Keeps the satellite map round the fields on the phone. `say` is told how far it is. */
export async function keepForNoSignal(fields: readonly FieldRecord[], say: (words: string) => void) {
  const box = boxAround(fields);
  if (!box) throw new Told('Add your fields first', 'The map saves round your fields.');
  const why = noMapToKeep();
  if (why) throw new Told('Couldn’t save the map', CANT[why]);
  const [west, south, east, north] = box;
  const saying = (percent: number) => say(`Saving the map… ${Math.round(percent)}%`);
  saying(0);
  try {
    const bytes = await keepMap(
      [
        [west - MARGIN, south - MARGIN],
        [east + MARGIN, north + MARGIN],
      ],
      saying,
    );
    say(`Saved for no signal (${Math.round(bytes / 1_000_000)} MB)`);
  } catch {
    throw new Told('Couldn’t save the map', (await fullPhone()) ?? 'Try again on Wi-Fi.');
  }
}
