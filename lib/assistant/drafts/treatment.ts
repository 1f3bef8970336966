import { bareTag } from '@/lib/base/compareTags';
import { spacedTag } from '@/lib/base/tags';
import type { Db } from '@/lib/store/db';
import { MOST_DAYS, recordTreatment } from '@/lib/store/health/treatments';
import { animalsHere, listAnimals, type AnimalRecord } from '@/lib/store/herd/animals';
import { getDairy } from '@/lib/store/money/dairy';
import type { TreatmentDraft } from './draft';
import { checkDay, notSaved } from './notSaved';
import { animalsWith, whichOf } from './whichAnimals';

/** Whether more must be known of a treatment than a draft says: its batch, its withdrawal, or that of milk which is sold. */
export async function needsForm({ animalTags, batch, withdrawalDays = Infinity }: TreatmentDraft) {
  if (!batch || withdrawalDays > MOST_DAYS) return true;
  if (!(await getDairy())) return false;
  const here = await animalsHere();
  return animalTags.some((piece) => animalsWith(piece, here).some(({ species }) => species === 'cattle'));
}

/** Gets a treatment ready to be saved; null where the farmer thought better of it. */
export async function settleTreatment(draft: TreatmentDraft, treatedAt: string) {
  const { animalTags, product, batch = '', withdrawalDays = 0 } = draft;
  const here = await animalsHere();
  const once = new Map(animalTags.map((piece) => [bareTag(piece), piece]));
  const pieces = [...once.values()].map((piece) => ({ piece, found: animalsWith(piece, here) }));
  const unknown = pieces.filter(({ found }) => !found.length).map(({ piece }) => piece);
  const all = unknown.length ? await listAnimals() : [];
  const [gone, other] = unknown.flatMap((piece) => animalsWith(piece, all));
  if (gone && !other) throw new Error(`${spacedTag(gone.tag)} isn’t on the farm any more, so nothing was saved.`);
  if (unknown.length === pieces.length) throw notSaved("Couldn't match those tags");
  if (unknown.length) throw notSaved(`Couldn't match ${unknown.join(', ')}`);
  if (!product) throw notSaved('No product named');
  checkDay(treatedAt);

  const treated = new Set<AnimalRecord>();
  for (const { piece, found } of pieces) {
    const meant = await whichOf(piece, found, treatedAt, { orAll: true });
    if (!meant.length) return null;
    const twice = meant.find((animal) => treated.has(animal));
    if (twice) throw notSaved(`Two of those tags fit ${spacedTag(twice.tag)} alone`);
    meant.forEach((animal) => treated.add(animal));
  }
  const animals = [...treated];
  const species = animals[0]?.species;
  if (animals.some((animal) => animal.species !== species))
    throw new Error('Cattle and sheep have withdrawals of their own — record each from the Record tab.');

  const record = async (db: Db) => {
    // What can't be read counted as no until now.
    if (species === 'cattle' && (await getDairy(db))) throw notSaved('The milk has a withdrawal too');
    const given = { product, batch: batch.toUpperCase(), treatedAt, withdrawalDays };
    await recordTreatment({ ...given, animals, species }, db);
    return 'Saved into the medicine book — withdrawal is being watched.';
  };
  return { draft, record };
}
