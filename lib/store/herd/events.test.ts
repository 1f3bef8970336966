import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { animalEvents, recordNote, recordWeight } from './events';

freshFarm();

test('lines written at the same moment stand with the last first', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-01T08:00:00Z') });
  try {
    await recordWeight({ animalId: 'a', kg: 38.5, date: '2027-01-01' });
    await recordNote({ animalId: 'a', date: '2027-01-01', text: 'Tubed' });
  } finally {
    vi.useRealTimers();
  }
  expect((await animalEvents('a')).map(({ details }) => details)).toEqual(['Tubed', 'Weighed — 38.5kg']);
});
