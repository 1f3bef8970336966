import { expect, test } from 'vitest';
import { formOf, type PackForm } from './packForm';
import { takeIn } from './packMerge';

const row = (name: string, amount: string) => ({ name, amount });
const form = (more: Partial<PackForm>): PackForm => ({ ...formOf({}), ...more });

test('an answer leaves alone what it knows nothing of', () => {
  const sent = form({ bank: [row('Current', ''), row('Savings', '500')], stockOnHand: '1,200', vehicle: '0' });
  const typedSince = { ...sent, vehicle: '30', loans: [row('Tractor', '')] };
  const stored = formOf({ bank: [{ name: 'Savings', balance: 500 }], stockOnHand: 1200, openingStock: 900 });
  expect(takeIn(typedSince, sent, stored)).toEqual(
    form({
      bank: [row('Current', ''), row('Savings', '500')],
      ...{ stockOnHand: '1200', openingStock: '900', vehicle: '30', loans: [row('Tractor', '')] },
    }),
  );
});

test('what two phones have changed stays of both', () => {
  const was = form({ bank: [row('Current', '100'), row('Old', '5')], livestockMarket: { cows: '900' } });
  const typed = form({
    ...was,
    bank: [row('Current', '£150'), row('Old', '5'), row('Cash', '')],
    livestockMarket: { cows: '950' },
  });
  const now = form({ ...was, bank: [row('Current', '120'), row('Savings', '70')], livestockMarket: { calves: '300' } });
  expect(takeIn(typed, was, now)).toEqual(
    form({
      bank: [row('Current', '£150'), row('Cash', ''), row('Savings', '70')],
      livestockMarket: { cows: '950', calves: '300' },
    }),
  );
});
