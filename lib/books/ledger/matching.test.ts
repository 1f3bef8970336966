import { expect, test } from 'vitest';
import type { LedgerAccount, LedgerCategory } from './ledgerLink';
import { accountName, fits, pillOf, REST, withPick, withSuggestions, type Matches } from './matching';

const account = (id: string, type: string, code = ''): LedgerAccount => ({ id, code, name: `The ${id}`, type });
const accounts = [account('feed', 'DIRECTCOSTS', '310'), account('milk', 'Revenue'), account('vet', 'Expense')];
const category = (key: string, side: LedgerCategory['side'] = 'cost') => ({ key, label: key, side });
const none: Matches = { map: {}, defaults: { sale: '', purchase: '' }, asDrafts: false, unsure: [] };

test.each([
  ['Cost of Goods Sold', ['cost']],
  ['DIRECTCOSTS', ['cost']],
  ['Other Expense', ['cost']],
  ['OTHERINCOME', ['income']],
  ['Fixed Asset', ['capital']],
  ['BANK', []],
])('an account of type %s is offered for %j', (type, sides) => {
  const offered = (['cost', 'capital', 'income'] as const).filter((side) =>
    fits(category('a', side), account('a', type)),
  );
  expect(offered).toEqual(sides);
});

test('an account goes by its code and name, or by its name alone', () => {
  expect(accounts.map(accountName)).toEqual(['310 · The feed', 'The milk', 'The vet']);
});

test('Tovo fills in only what has no account that the ledger still has, and with none that it lacks', () => {
  const categories = ['own', 'gone', 'sure', 'guess', 'unheard of'].map((key) => category(key));
  const start = { ...none, map: { own: 'feed', gone: 'closed' } };
  expect(pillOf(accounts, start, categories[1]!)).toEqual({ words: 'Pick one', look: 'open' });

  const matches = withSuggestions(
    start,
    { accounts, categories },
    {
      own: { account: 'vet', sure: true },
      gone: { account: 'vet', sure: true },
      sure: { account: 'feed', sure: true },
      guess: { account: 'milk', sure: false },
      'unheard of': { account: 'closed', sure: false },
      'not a category': { account: 'feed', sure: false },
    },
  );
  expect(matches.map).toEqual({ own: 'feed', gone: 'vet', sure: 'feed', guess: 'milk' });
  expect(categories.map((line) => pillOf(accounts, matches, line).look)).toEqual([
    'settled',
    'settled',
    'settled',
    'guessed',
    'open',
  ]);
  expect(matches.unsure).toEqual(['guess']);
  expect(withPick(matches, categories[3]!, accounts[1]!)).toEqual({ ...matches, unsure: [] });
});

test('where the rest goes is picked apart from the categories', () => {
  const [costs, income] = REST;
  const matches = withPick({ ...none, map: { sale: 'vet' }, unsure: ['sale'] }, income!, accounts[1]!);
  expect(matches).toMatchObject({ map: { sale: 'vet' }, defaults: { sale: 'milk', purchase: '' }, unsure: ['sale'] });
  expect(pillOf(accounts, matches, income!)).toEqual({ words: 'The milk', look: 'settled' });
  expect(pillOf(accounts, matches, costs!)).toEqual({ words: 'Pick', look: 'open' });
});
