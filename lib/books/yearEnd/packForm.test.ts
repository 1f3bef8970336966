import { expect, test } from 'vitest';
import { answersOf, formOf, type PackForm } from './packForm';

const row = (name: string, amount: string) => ({ name, amount });
const BLANK = formOf({});
const form = (more: Partial<PackForm>): PackForm => ({ ...BLANK, ...more });

test('only what can be reckoned with is sent', () => {
  const answers = answersOf(
    form({
      bank: [row(' Current ', '£1,250.50'), row('Savings', ''), row('', '− 300')],
      assetsBefore: [row('Tractor', '12 000')],
      partners: [row('Ann', '60'), row('Ned', ''), row('', '40')],
      stockOnHand: '0',
      livestockMarket: { cows: '1400', calves: ' ' },
      office: '12.5',
    }),
    [],
  );
  expect(answers).toEqual({
    bank: [
      { name: 'Current', balance: 1250.5 },
      { name: '', balance: -300 },
    ],
    loans: [],
    assetsBefore: [{ name: 'Tractor', value: 12_000 }],
    partners: [
      { name: 'Ann', share: 60 },
      { name: 'Ned', share: 0 },
    ],
    stockOnHand: 0,
    openingStock: null,
    livestockMarket: { cows: 1400 },
    herdBasis: false,
    privateUse: { vehicle: 0, office: 12.5, power: 0 },
  });
  expect(answersOf(formOf(answers), [])).toEqual(answers);
});

test.each<[string, Partial<PackForm>]>([
  ['“Owed” under “Loans and HP still owed”: “12o”', { loans: [row('Bank', '5'), row('Tractor', '12o')] }],
  ['“Pickup %”: “30%”', { vehicle: ' 30% ' }],
  ['“Worth, all together”: “2,5”', { stockOnHand: '2,5' }],
  ['“Cows”: “1.250”', { livestockMarket: { cows: '1.250' } }],
])('what is no number is named: %s', (named, typed) =>
  expect(() => answersOf(form(typed), [{ key: 'cows', label: 'Cows', count: 3 }])).toThrow(named),
);
