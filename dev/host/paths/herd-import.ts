import { toIsoDay } from '@/lib/base/format';
import { isSheepTag } from '@/lib/base/tags';
import { BREEDS } from '@/lib/herd/breeds';
import type { FindAnimals } from '@/lib/herd/import/importHerd';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import { Refused } from '@/lib/link/failures';
import type { IncomingAnimal } from '@/lib/store/herd/herdImport';
import type { Answer } from '../host';

/** Really reads a list with an animal on each line, which is what most are. */
export const herdImport: Answer<FindAnimals> = (_, { text }) => {
  if (typeof text !== 'string') throw new Refused(400, { error: 'There is no list' });
  const animals = text.split('\n').flatMap((line) => tagsFromWand(line).map((tag) => animalOf(tag, line)));
  if (!animals.length) throw new Refused(422, { error: 'No ear tag numbers could be found in that.' });
  return { animals };
};

function animalOf(tag: string, line: string): IncomingAnimal {
  const words = line.toLowerCase();
  const breeds = Object.values(BREEDS).filter((breed) => words.includes(breed.toLowerCase()));
  return {
    tag,
    species: isSheepTag(tag) ? 'sheep' : 'cattle',
    sex: /\b(female|heifer|cow|ewe)\b/.test(words) ? 'female' : /\b(male|bull|steer|ram)\b/.test(words) ? 'male' : null,
    dob: toIsoDay(/\d\d?\/\d\d?\/\d{4}/.exec(line)?.[0]),
    breed: breeds.sort((a, b) => b.length - a.length)[0] ?? null, // "Limousin X" is no Limousin
  };
}
