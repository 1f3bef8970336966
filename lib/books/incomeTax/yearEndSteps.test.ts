import { expect, test } from 'vitest';
import { Told } from '@/lib/device/dialogs';
import { answersTold, changesLeft, leftToDo, lossesToSend } from './yearEndSteps';

const NOTHING = answersTold({});

test.each([
  ['', 0],
  [' £ ', 0],
  ['£1,250', 1250],
  ['1 250.5', 1250.5],
  ['12,345,678.90', 12_345_678.9],
])('“%s” goes on the return as %d', (typed, broughtForward) => {
  expect(lossesToSend({ ...NOTHING, broughtForward: typed })).toEqual({ broughtForward });
});

test.each(['-40', 'forty', '2,5', '1.250', '12,50', '1e5', '1250 or so'])('“%s” goes nowhere', (typed) => {
  expect(() => lossesToSend({ ...NOTHING, broughtForward: typed })).toThrow(Told);
});

test('of this year’s loss goes what was asked, and nothing that no longer shows', () => {
  const answers = { ...NOTHING, choice: 'back', carryBackIncomeTax: '200', carryBackClass4: '60' } as const;
  const back = { choice: 'back', carryBackIncomeTax: 200, carryBackClass4: 60 };
  expect(lossesToSend(answers, 1000)).toEqual({ broughtForward: 0, ...back });
  expect(lossesToSend({ ...answers, choice: 'sideways' }, 1000)).toEqual({ broughtForward: 0, choice: 'sideways' });
  expect(lossesToSend(answers, 0)).toEqual({ broughtForward: 0 });
});

test('what is changed after it went has to go again, also where that was while it was on its way', () => {
  const year = { losses: { at: '2026-06-28T09:00:00Z', broughtForward: 100 }, refunded: { amount: 0 } };
  const changed = { broughtForward: '150', refunded: '20' };
  expect(leftToDo(year, changed)).toEqual(['send your losses again', 'send the tax refunded again']);
  expect(leftToDo(year, { broughtForward: '100' })).toEqual([]);
  expect(leftToDo({ ...year, losses: undefined, missing: ['losses'] }, changed)).toHaveLength(2);
  expect(changesLeft(changed, 'refunded', { ...NOTHING, refunded: '20' })).toEqual({ broughtForward: '150' });
  expect(changesLeft(changed, 'refunded', { ...NOTHING, refunded: '2' })).toEqual(changed);
});
