import { isSameCrop, type CropYear } from './crops';

/** What a rotation of crops in one field risks. Crops are told by their names, as farmers write them. */

type Is = (crop: string) => boolean;
const isWheat: Is = (crop) => /wheat/i.test(crop);
const isCereal: Is = (crop) => /wheat|barley|oats|\brye\b|triticale/i.test(crop);
const isBrassica: Is = (crop) => /\brape|\bosr\b|canola|kale|turnip|swede|brassica|mustard|cabbage/i.test(crop);
const isPulse: Is = (crop) => /bean|peas?\b/i.test(crop);
const isPotato: Is = (crop) => /potato/i.test(crop);

/** What to think of before a crop is grown for a harvest year, after what the field has grown. */
export function rotationWarnings(history: readonly CropYear[], year: number, crop: string): string[] {
  const past = history.filter((entry) => !entry.planned && entry.year < year).sort((a, b) => b.year - a.year);
  const before = (years: number) => past.find((entry) => entry.year === year - years)?.crop ?? '';
  const lately = (is: Is, years: number) =>
    is(crop) ? past.find((entry) => entry.year >= year - years && is(entry.crop)) : undefined;
  const warnings: string[] = [];

  if (isWheat(crop) && isWheat(before(1)))
    warnings.push(
      isWheat(before(2))
        ? 'Third wheat running — take-all is worst now; expect yields well down.'
        : 'Second wheat — take-all risk; second wheats often yield around 10% less.',
    );
  else if (isCereal(crop) && isSameCrop(crop, before(1)))
    warnings.push(
      `${crop} after ${before(1)} — the same cereal twice carries its diseases over. Consider a break crop.`,
    );

  const brassica = lately(isBrassica, 3);
  if (brassica)
    warnings.push(
      `${brassica.crop} here in ${brassica.year} — leave at least three years between brassicas (clubroot, disease).`,
    );
  const pulse = lately(isPulse, 4);
  if (pulse) warnings.push(`${pulse.crop} here in ${pulse.year} — leave around five years between pulses (foot rots).`);
  const potatoes = lately(isPotato, 4);
  if (potatoes) warnings.push(`Potatoes here in ${potatoes.year} — a short gap builds up potato cyst nematode.`);
  return warnings;
}
