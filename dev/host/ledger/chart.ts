/*
 * Turns one table of a farm's accounts into two answers: the accounts that a ledger lists, and a
 * suggested account for each money category. Both go through the same rows and build an id from
 * the provider and the account's code, as `x-310` or `q-310` for feed, so a suggestion names an
 * account in the list. That holds only while the provider's first letter is the prefix that
 * `accountsOf` writes. Nothing is stored; each call builds its result anew.
 */
import type { LedgerAccount, LedgerSuggestion } from '@/lib/books/ledger/ledgerActions';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';

/** A farm's accounts as Xero numbers them: name, type at Xero and at QuickBooks, and the money categories that fit ("?": a guess). */
const CHART = [
  ['090', 'Farm current account', 'BANK', 'Bank', ''],
  ['200', 'Livestock sales', 'REVENUE', 'Income', 'livestockSales'],
  ['205', 'Milk sales', 'REVENUE', 'Income', 'milk'],
  ['210', 'Crop sales', 'SALES', 'Income', 'cropSales'],
  ['215', 'Contracting income', 'REVENUE', 'Income', 'contracting invoiced?'],
  ['260', 'Grants and support', 'OTHERINCOME', 'Other Income', 'delinked schemes'],
  ['270', 'Other income', 'OTHERINCOME', 'Other Income', 'otherIncome compensation?'],
  ['310', 'Feed', 'DIRECTCOSTS', 'Cost of Goods Sold', 'feed bedding?'],
  ['315', 'Vet and medicines', 'DIRECTCOSTS', 'Cost of Goods Sold', 'vet'],
  ['320', 'Livestock purchases', 'DIRECTCOSTS', 'Cost of Goods Sold', 'livestock'],
  ['325', 'Seeds, fertilisers and sprays', 'DIRECTCOSTS', 'Cost of Goods Sold', 'seed fertiliser sprays'],
  ['330', 'Contractors', 'DIRECTCOSTS', 'Cost of Goods Sold', 'contract'],
  ['335', 'Haulage and commission', 'DIRECTCOSTS', 'Cost of Goods Sold', 'haulage'],
  ['400', 'Fuel and oil', 'OVERHEADS', 'Expense', 'fuel'],
  ['405', 'Repairs and renewals', 'OVERHEADS', 'Expense', 'repairs buildings? tools?'],
  ['410', 'Motor expenses', 'OVERHEADS', 'Expense', 'vehicle'],
  ['420', 'Wages', 'EXPENSE', 'Expense', 'wages'],
  ['430', 'Rent and rates', 'OVERHEADS', 'Expense', 'rent'],
  ['435', 'Light, power and water', 'OVERHEADS', 'Expense', 'power'],
  ['440', 'Insurance', 'OVERHEADS', 'Expense', 'insurance'],
  ['450', 'Telephone and office', 'OVERHEADS', 'Expense', 'office'],
  ['460', 'Professional fees', 'OVERHEADS', 'Expense', 'professional'],
  ['470', 'Bank charges and interest', 'OVERHEADS', 'Expense', 'bank interest?'],
  ['499', 'General expenses', 'EXPENSE', 'Expense', 'other'],
  ['710', 'Plant and machinery', 'FIXED', 'Fixed Asset', 'capital?'],
] as const;

/** QuickBooks numbers no accounts unless it is told to. */
export const accountsOf = (provider: LedgerProvider): LedgerAccount[] =>
  CHART.map(([code, name, xero, quickbooks]) =>
    provider === 'xero'
      ? { id: `x-${code}`, code, name, type: xero }
      : { id: `q-${code}`, code: '', name, type: quickbooks },
  );

/** What the farm assistant makes of the accounts' names. */
export const suggestionsFor = (provider: LedgerProvider): Record<string, LedgerSuggestion> =>
  Object.fromEntries(
    CHART.flatMap(([code, , , , fits]) =>
      fits.split(' ').flatMap((fit) => {
        // The question mark comes off to leave the category, and comparing the two tells whether
        // there was one. For Xero, 'feed bedding?' gives feed (sure) and bedding (not sure), both
        // on `x-310`.
        const key = fit.replace('?', '');
        // An account that fits no category still yields one empty piece from the split, which is
        // dropped here. A category named on two rows would end up with the later row's account, as
        // `Object.fromEntries` overwrites.
        return key ? [[key, { account: `${provider[0]}-${code}`, sure: key === fit }]] : [];
      }),
    ),
  );
