import { save } from '@/lib/store/db';
import { type AnimalRecord } from '@/lib/store/herd/animals';
import { recordBirth, type NewBirth } from '@/lib/store/herd/births';
import { insertAll } from '@/lib/store/rows';

// Animals for tests.

/** One of the cattle on the farm, of which nothing is known but what is given. */
export const animal = (given: Partial<AnimalRecord> = {}): AnimalRecord => ({
  id: 'a',
  tag: 'UK1',
  species: 'cattle',
  sex: null,
  dob: null,
  breed: null,
  damTag: null,
  status: 'on_farm',
  passportAppliedAt: null,
  createdAt: '',
  groupName: null,
  maleType: null,
  femaleType: null,
  arrivedOn: null,
  cameAssured: null,
  purchasePrice: null,
  ...given,
});

/** Puts such animals into the register, without a history. The first is called UK0 and has the id 0, the next UK1 … */
export const keepAnimals = (...animals: Partial<AnimalRecord>[]) =>
  save((db) =>
    insertAll(
      db,
      'animals',
      animals.map((given, i) => animal({ id: `${i}`, tag: `UK${i}`, ...given })),
    ),
  );

/** Records a birth as a farmer does, without a tag where none is given. */
export const born = (calfTag = '', more: Partial<NewBirth> = {}) =>
  recordBirth({ calfTag, damTag: '', species: 'cattle', sex: 'female', dob: '2025-03-01', ...more });
