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
    { kind: 'dose', animalTags: ['0123', null, 124, '826 341234100124'], withdrawalDays: '7.5' },
    { kind: 'treatment', animalTags: ['0123', '124', 'UK341234100124'], withdrawalDays: 8 },
  ],
  [
    'a withdrawal that could be several',
    { kind: 'treatment', animalTags: '0123', withdrawalDays: '7 to 14' },
    { kind: 'treatment', animalTags: [] },
  ],
  [
    'a farmer’s words, and words for nothing',
    { kind: 'birth', calfTag: 'n/a', damTag: 'Unknown', species: 'lamb', sex: 'Bull calf', date: 'today' },
    { kind: 'birth', species: 'sheep', sex: 'male' },
  ],
  [
    'a day with its hour',
    { kind: 'treatment', batch: 'not given', date: '2026-03-01T08:15:00Z' },
    { kind: 'treatment', animalTags: [], date: '2026-03-01' },
  ],
  [
    'figures as they are written, and a line without a name',
    { kind: 'invoice', lines: [{ amount: '£1,200.00', vatPct: '20%', qty: '3 or 4' }] },
    { kind: 'invoice', lines: [{ description: '', amount: 1200, vatPct: 20 }] },
  ],
  [
    'lines of which one is none',
    { kind: 'invoice', lines: [{ description: 'Baling', qty: '12', rate: 4.5, vatPct: 'none' }, 'Baling'] },
    { kind: 'invoice', lines: [{ description: 'Baling', qty: 12, rate: 4.5 }] },
  ],
])('%s is read as what it surely says', (_, came, read) => expect(readDraft(came)).toEqual(read));
