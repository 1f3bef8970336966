import type { AnimalRecord } from './animals';

export type DeadlineKind = 'passport' | 'bull_16' | 'thirty_month' | 'finishing' | 'tb';

/** One row of a list of what falls due for an animal; `daysLeft` is negative once it is overdue. */
export type Deadline = Pick<AnimalRecord, 'breed' | 'sex'> & {
  animalId: string;
  tag: string; // the animal's label
  kind: DeadlineKind;
  daysLeft: number;
  dueDate: string;
};
