import {
  allIn,
  byNameIn,
  listIn,
  maybe,
  numberIn,
  oneOf,
  shape,
  textIn,
  wordsIn,
  yesNoIn,
  type Reader,
} from '@/lib/base/shape';
import type { LedgerKind, LedgerProvider } from '@/lib/store/money/ledgerSent';

/** What the service host is asked about a ledger, and what it says: the same for each ledger, at a path of its own. */

export type LedgerLinkStatus = {
  connected?: boolean;
  /** The linked organisation's name. */
  org?: string;
  /** It is the ledger's practice company. */
  sandbox?: boolean;
  /** How many papers have gone to it. */
  sent?: number;
  /** What the sign-in gave access to. */
  tenants?: { id: string; name: string }[];
  /** It is settled where whatever isn't matched goes. */
  hasDefaults?: boolean;
  /** How many of the farm's money categories have an account. */
  matched?: number;
  /** The sign-in has run out. */
  needsReconnect?: boolean;
};

/** `type` is the ledger's own word. */
export type LedgerAccount = { id: string; code: string; name: string; type: string };
export type LedgerCategory = { key: string; label: string; side: 'cost' | 'capital' | 'income' };
/** Where what isn't matched goes: the ids of accounts, or empty. */
export type LedgerDefaults = { sale: string; purchase: string };

export type LedgerAccountsReply = {
  accounts: LedgerAccount[];
  categories: LedgerCategory[];
  /** The account's id for each category that has one. */
  map: Record<string, string>;
  defaults: LedgerDefaults;
  /** Papers go to Xero as drafts. */
  asDrafts: boolean;
};

export type LedgerSuggestion = { account: string; sure: boolean };

/** `say` is why the ledger hasn't got it, in words for the farmer; with `mayHaveIt` nobody can tell whether it has. */
export type LedgerSendResult = { ok: boolean; say?: string; mayHaveIt?: true };

/** A paper of the farm, as the ledger knows it again. */
export type LedgerPaper = { kind: LedgerKind; id: string };
export type LedgerPaperResult = LedgerSendResult & LedgerPaper;

/** `remaining` is how many are to go after this batch. */
type LedgerBatchReply = { results: LedgerPaperResult[]; remaining?: number };

export type LedgerActions = {
  status: { ask: object; reply: LedgerLinkStatus };
  connect: { ask: object; reply: { url?: string; returnUrl?: string } };
  disconnect: { ask: object; reply: object };
  pickTenant: { ask: { tenantId: string }; reply: object };
  accounts: { ask: object; reply: LedgerAccountsReply };
  suggest: { ask: object; reply: { suggestions: Record<string, LedgerSuggestion> } };
  saveMap: {
    ask: { accounts: Record<string, string>; defaults: LedgerDefaults; asDrafts?: boolean };
    reply: object;
  };
  send: { ask: LedgerPaper; reply: LedgerSendResult };
  /** `from` is a day, and `skip` the papers to pass over, each as "bill:its id". */
  sendSince: { ask: { from: string; limit: number; skip: string[] }; reply: LedgerBatchReply };
};

export const LEDGERS = ['xero', 'quickbooks'] as const satisfies LedgerProvider[];

const papersIn: Reader<LedgerPaperResult[]> = allIn(
  shape({ kind: oneOf(['invoice', 'bill', 'receipt']), id: textIn, ok: maybe(yesNoIn, false) }, { say: textIn }),
);

/** How each reply is read. What is saved again as it came is whole, or no answer. */
export const READ: { [A in keyof LedgerActions]: Reader<LedgerActions[A]['reply']> } = {
  status: shape(
    {},
    {
      connected: yesNoIn,
      org: textIn,
      sandbox: yesNoIn,
      sent: numberIn,
      tenants: listIn(shape({ id: textIn, name: wordsIn })),
      hasDefaults: yesNoIn,
      matched: numberIn,
      needsReconnect: yesNoIn,
    },
  ),
  connect: shape({}, { url: textIn, returnUrl: textIn }),
  disconnect: shape({}),
  pickTenant: shape({}),
  accounts: shape({
    accounts: allIn(shape({ id: textIn, code: wordsIn, name: wordsIn, type: wordsIn })),
    categories: allIn(shape({ key: textIn, label: textIn, side: oneOf(['cost', 'capital', 'income']) })),
    map: maybe(byNameIn(wordsIn), {}),
    defaults: maybe(shape({ sale: wordsIn, purchase: wordsIn }), { sale: '', purchase: '' }),
    asDrafts: maybe(yesNoIn, false),
  }),
  suggest: shape({ suggestions: byNameIn(shape({ account: textIn, sure: maybe(yesNoIn, false) })) }),
  saveMap: shape({}),
  send: shape({ ok: yesNoIn }, { say: textIn }),
  sendSince: shape({ results: papersIn }, { remaining: numberIn }),
};
