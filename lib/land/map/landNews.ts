import { savedLook, type FarmLook } from '@/lib/land/look/look';
import { landFacts, savedFacts, type LandFactsCache } from '@/lib/land/lookUps/facts';
import { fieldGreenness, savedGreenness, type GreenCache } from '@/lib/land/lookUps/greenness';
import { farmCentre, getWeather, savedWeather, type WeatherReport } from '@/lib/land/weather/weather';
import { arrival } from '@/lib/store/arrival';
import { listFields } from '@/lib/store/land/fields';

/** What isn't in the farm's records: the service host finds it out, and the phone keeps what it was told last. */
export type LandNews = {
  weather?: WeatherReport | null;
  greenness?: GreenCache | null;
  facts?: LandFactsCache | null;
  look?: FarmLook | null;
};

/** What the phone was told last. */
export async function savedNews(): Promise<LandNews> {
  const [weather, greenness, facts, look] = await Promise.all([
    savedWeather(),
    savedGreenness(),
    savedFacts(),
    savedLook(),
  ]);
  return { weather, greenness, facts, look };
}

/**
 * Has all but the look found out anew, and tells each thing as it comes. False where it is too early to ask: the farm has
 * no fields, or its first records are still coming in, and what is said of half a farm would be kept for a day.
 */
export async function followLand(tell: (news: LandNews) => void) {
  const [coming, fields] = await Promise.all([arrival(), listFields()]);
  if (coming || !fields.length) return false;
  tell({ weather: await getWeather(farmCentre(fields)) });
  await Promise.all([
    fieldGreenness(fields).then((now) => tell({ greenness: now })),
    landFacts(fields).then((now) => tell({ facts: now })),
  ]);
  return true;
}
