import type { AnimalRecord } from './animals';

/** An animal of a list from outside: the cattle register's, a read herd list, or arrivals of a movement. */
export type IncomingAnimal = Pick<AnimalRecord, 'tag'> & {
  [Column in 'species' | 'sex' | 'dob' | 'breed' | 'damTag' | 'maleType' | 'femaleType']?: AnimalRecord[Column] | null;
} & {
  /** The day it came onto the holding. */
  movedOn?: string | null;
  cameAssured?: boolean | null;
  /** Some lists hold it; the register has no place for it. */
  sire?: string | null;
};

/** What a list has that the register lacks, and the cattle on the farm that it doesn't hold. */
export type HerdDifferences<Incoming extends IncomingAnimal = IncomingAnimal> = {
  toAdd: Incoming[];
  gone: AnimalRecord[];
};
