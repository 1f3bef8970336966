import { returned } from '@/lib/base/returned';
import { signIn } from '@/lib/device/links';
import { write } from '@/lib/store/db';
import { connectedLedgers, noteConnected, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { LEDGERS, type LedgerDefaults, type LedgerLinkStatus } from './ledgerActions';
import { call, LedgerSay, needed } from './ledgerSay';

/**
 * The farm's link to its accounting ledger. The service host keeps the link and does all the work with the ledger; a
 * request that fails throws a `LedgerSay`, whose message is for the farmer.
 */

export type {
  LedgerAccount,
  LedgerAccountsReply,
  LedgerCategory,
  LedgerDefaults,
  LedgerLinkStatus,
  LedgerSendResult,
  LedgerSuggestion,
} from './ledgerActions';
export { LEDGERS } from './ledgerActions';
export { sendOne, sendSince } from './ledgerSending';
export { LedgerSay, type LedgerSendSummary } from './ledgerSay';

/** How the farm's links stand; null for a ledger that couldn't be asked, of which nothing is known then. */
export async function ledgerStatus() {
  const ask = (provider: LedgerProvider) => call(provider, 'status', {}).catch(() => null);
  const [xero, quickbooks] = await Promise.all([ask('xero'), ask('quickbooks')]);
  const status: Record<LedgerProvider, LedgerLinkStatus | null> = { xero, quickbooks };
  await noteStatus(status).catch(() => {});
  return status;
}

/** A ledger that couldn't be asked stays as it was noted last. */
const noteStatus = (status: Record<LedgerProvider, LedgerLinkStatus | null>) =>
  write(async (db) => {
    const noted = await connectedLedgers(db);
    const now = LEDGERS.flatMap((provider) => {
      const link = status[provider];
      if (!link) return noted.filter((ledger) => ledger?.provider === provider);
      return link.connected ? [{ provider, org: link.org ?? '', ok: true }] : [];
    });
    await noteConnected(now, db);
  });

/**
 * `choose`: the sign-in gave access to more than one organisation. `error` is "cancelled" where the farmer closed the
 * page, "expired" where it took too long, or anything else.
 */
type LedgerSignIn = { ok: true; choose: boolean } | { ok: false; error: string };

/** Signs in on the ledger's own page. */
export async function connectLedger(provider: LedgerProvider): Promise<LedgerSignIn> {
  const { url, returnUrl } = await call(provider, 'connect', {});
  const end = await signIn(needed(provider, url), returnUrl || 'tavrel://ledger-connected');
  if (end === null) return { ok: false, error: 'cancelled' };
  try {
    if (returned(end, 'ok') === '1') return { ok: true, choose: returned(end, 'choose') === '1' };
    return { ok: false, error: returned(end, 'error') || 'failed' };
  } catch {
    return { ok: false, error: 'failed' };
  }
}

export const disconnectLedger = (provider: LedgerProvider) => call(provider, 'disconnect', {});

export const pickTenant = (provider: LedgerProvider, tenantId: string) => call(provider, 'pickTenant', { tenantId });

/** The ledger's accounts, the farm's money categories, and which goes where. */
export const ledgerAccounts = (provider: LedgerProvider) => call(provider, 'accounts', {});

/** An account for each category that the service host can match. */
export const suggestMatches = (provider: LedgerProvider) => call(provider, 'suggest', {});

/** The screen stands still while it saves, and a dead connection would hold it for a minute. */
const SAVE_SECONDS = 20;

/** Stores which category goes to which account. It can be saved again where the answer was lost. */
export async function saveMatches(
  provider: LedgerProvider,
  accounts: Record<string, string>,
  defaults: LedgerDefaults,
  asDrafts?: boolean,
) {
  try {
    return await call(provider, 'saveMap', { accounts, defaults, asDrafts }, SAVE_SECONDS);
  } catch (error) {
    if (!(error instanceof LedgerSay) || !error.mayHaveArrived) throw error;
    throw new LedgerSay(
      'No answer came back, so it may not be saved. Save again when you have signal.',
      error.code,
      true,
    );
  }
}
