import { todayIso } from '@/lib/base/days';
import { inDocuments } from '@/lib/device/files';
import { offerText } from '@/lib/device/offerFile';
import { herdOf } from '@/lib/store/herd/kinds';
import { weightTable, type WeightRow } from '@/lib/store/herd/weighings';
import { weightsCsv } from './weightsCsv';

/** Every animal that was ever weighed; of one herd where that is named. */
export const readWeights = async (herd: string) =>
  (await weightTable()).filter(({ animal }) => !herd || herdOf(animal) === herd);

export const WEIGHT_ORDERS = [
  { key: 'gain', label: 'Best gain' },
  { key: 'weight', label: 'Heaviest' },
  { key: 'tag', label: 'Tag' },
] as const;
export type WeightOrder = (typeof WEIGHT_ORDERS)[number]['key'];

const tags = new Intl.Collator();
const COMPARE: Record<WeightOrder, (a: WeightRow, b: WeightRow) => number> = {
  gain: (a, b) => (b.lastDlwg ?? -99) - (a.lastDlwg ?? -99), // those weighed once stand last
  weight: (a, b) => b.latest.kg - a.latest.kg,
  tag: (a, b) => tags.compare(a.animal.tag ?? '', b.animal.tag ?? ''),
};
export const weightsInOrder = (rows: readonly WeightRow[], order: WeightOrder) => [...rows].sort(COMPARE[order]);

/** The mean of the latest daily gains; null where nobody has one. */
export function averageGain(rows: readonly WeightRow[]) {
  const gains = rows.flatMap(({ lastDlwg }) => lastDlwg ?? []);
  return gains.length ? gains.reduce((sum, gain) => sum + gain, 0) / gains.length : null;
}

/** Writes them as a spreadsheet, and offers it to the phone's other apps. */
export async function shareWeights(rows: readonly WeightRow[]) {
  const name = `Weights ${todayIso()}.csv`;
  await offerText(inDocuments(name), weightsCsv(rows), name);
}
