import { tagKey } from '@/lib/base/compareTags';
import type { AnimalRecord } from '@/lib/store/herd/animals';

/** Puts the animals whose tag ends with the searched numbers first: the last ones are what is read off an ear. */
export function endingFirst<Animal extends Pick<AnimalRecord, 'tag'>>(animals: readonly Animal[], wanted: string) {
  const ends = ({ tag }: Animal) => tagKey(tag).endsWith(wanted);
  return [...animals.filter(ends), ...animals.filter((animal) => !ends(animal))];
}
