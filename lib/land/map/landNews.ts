import { listFields } from '@/lib/store/land/fields';
import { landFacts, savedFacts, type LandFactsCache } from '@/lib/land/lookUps/facts';
import { fieldGreenness, savedGreenness, type GreenCache } from '@/lib/land/lookUps/greenness';
import { savedLook, type FarmLook } from '@/lib/land/look/look';
import { farmCentre, getWeather, savedWeather, type WeatherReport } from '@/lib/land/weather/weather';

/** What isn't in the farm's records: the service host finds it out, and the phone keeps what it was told last. */
export type LandNews = {
  weather?: WeatherReport | null;
  greenness?: GreenCache | null;
  facts?: LandFactsCache | null;
  look?: FarmLook | null;
};

/** Tells at once what the phone has kept, and then each thing anew as it comes; it ends with the last. */
export async function followLand(tell: (news: LandNews) => void) {
  const [weather, greenness, facts, look] = await Promise.all([
    savedWeather(),
    savedGreenness(),
    savedFacts(),
    savedLook(),
  ]);
  tell({ weather, greenness, facts, look });
  const fields = await listFields();
  tell({ weather: await getWeather(farmCentre(fields)) });
  await Promise.all([
    fieldGreenness(fields).then((now) => tell({ greenness: now })),
    landFacts(fields).then((now) => tell({ facts: now })),
  ]);
}
