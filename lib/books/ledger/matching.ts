import type {
  LedgerAccount,
  LedgerAccountsReply,
  LedgerCategory,
  LedgerDefaults,
  LedgerSuggestion,
} from './ledgerLink';

/** Which account of the ledger each of the farm's money categories goes to, while the farmer settles it. */

export type Matches = Pick<LedgerAccountsReply, 'map' | 'defaults' | 'asDrafts'> & {
  /** The categories whose account is a guess that nobody has looked at yet. */
  unsure: readonly string[];
};

/** What takes an account: a category, or `rest`, which is whatever has none. */
export type Line = (LedgerCategory & { rest?: false }) | Rest;
type Rest = { key: keyof LedgerDefaults; label: string; side: LedgerCategory['side']; rest: true };

export const REST: readonly Rest[] = [
  { key: 'purchase', label: 'Costs go to', side: 'cost', rest: true },
  { key: 'sale', label: 'Income goes to', side: 'income', rest: true },
];

/** Words in the ledgers' types of account, by what such an account takes. */
const TYPES = {
  income: ['REVENUE', 'SALES', 'OTHERINCOME', 'INCOME'],
  capital: ['ASSET', 'FIXED'],
  cost: ['EXPENSE', 'DIRECTCOSTS', 'OVERHEADS', 'COST OF GOODS'],
} as const;

export const accountName = ({ code, name }: LedgerAccount) => (code ? `${code} · ${name}` : name);

export const fits = ({ side }: Line, { type }: LedgerAccount) =>
  TYPES[side].some((word) => type.toUpperCase().includes(word));

const idAt = ({ map, defaults }: Matches, line: Line) => (line.rest ? defaults[line.key] : map[line.key]);

/** The line's account, if it has one that the ledger still has. */
export const accountOf = (accounts: readonly LedgerAccount[], matches: Matches, line: Line) =>
  accounts.find(({ id }) => id === idAt(matches, line));

/** What stands beside a line, and whether the farmer can rely on it. */
export function pillOf(accounts: readonly LedgerAccount[], matches: Matches, line: Line) {
  const account = accountOf(accounts, matches, line);
  if (!account) return { words: idAt(matches, line) ? 'Pick one' : 'Pick', look: 'open' } as const;
  const guessed = !line.rest && matches.unsure.includes(line.key);
  return { words: accountName(account), look: guessed ? 'guessed' : 'settled' } as const;
}

export const withPick = (matches: Matches, line: Line, { id }: LedgerAccount): Matches =>
  line.rest
    ? { ...matches, defaults: { ...matches.defaults, [line.key]: id } }
    : {
        ...matches,
        map: { ...matches.map, [line.key]: id },
        unsure: matches.unsure.filter((key) => key !== line.key),
      };

/** Fills in what has no account yet. Suggestions are guesses too: one of an account that the ledger lacks is passed over. */
export function withSuggestions(
  matches: Matches,
  { accounts, categories }: Pick<LedgerAccountsReply, 'accounts' | 'categories'>,
  suggestions: Record<string, LedgerSuggestion>,
): Matches {
  const found = categories.flatMap((line) => {
    const suggestion = suggestions[line.key];
    const isThere = accounts.some(({ id }) => id === suggestion?.account);
    return suggestion && isThere && !accountOf(accounts, matches, line) ? [{ key: line.key, ...suggestion }] : [];
  });
  if (!found.length) return matches;
  return {
    ...matches,
    map: { ...matches.map, ...Object.fromEntries(found.map(({ key, account }) => [key, account])) },
    unsure: [...matches.unsure, ...found.filter(({ sure }) => !sure).map(({ key }) => key)],
  };
}
