import { expect, test } from 'vitest';
import { readDraft, type ChatDraft } from './draft';

test.each<[what: string, came: unknown, read: ChatDraft | undefined]>([
  ['no draft', null, undefined],
  ['a list', [{ kind: 'birth' }], undefined],
  [
    'numbers and words in each other’s place',
    { kind: 'birth', calfTag: 300123, sex: 'Male', species: 'goat', date: ['2026-03-01'] },
    { kind: 'birth', calfTag: '300123', sex: 'male' },
  ],
  [
    'a withdrawal of a part day, of a kind that nobody knows',
    { kind: 'dose', animalTags: ['0123', null, 124], withdrawalDays: '7.5' },
    { kind: 'treatment', animalTags: ['0123', '124'], withdrawalDays: 8 },
  ],
  [
    'a withdrawal that could be several',
    { kind: 'treatment', animalTags: '0123', withdrawalDays: '7 to 14' },
    { kind: 'treatment', animalTags: [] },
  ],
  [
    'lines of which one is none',
    { kind: 'invoice', lines: [{ description: 'Baling', qty: '12', rate: 4.5, vatPct: 'none' }, 'Baling'] },
    { kind: 'invoice', lines: [{ description: 'Baling', qty: 12, rate: 4.5 }] },
  ],
])('%s is read as what it surely says', (_, came, read) => expect(readDraft(came)).toEqual(read));
