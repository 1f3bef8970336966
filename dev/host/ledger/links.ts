/*
 * Signs a farm in to a made-up ledger and tells what state that link is in. `startSignIn` stores a
 * token and gives the address of a page; `ledgerPage` shows that page, takes the farmer's choice,
 * uses up the token and writes the link's row. Afterwards `linkOf` reads the row, and
 * `workingLink` refuses unless the sign-in is still good and an organisation is chosen.
 */
import { addDays } from '@/lib/base/days';
import { LEDGERS } from '@/lib/books/ledger/ledgerActions';
import { PROVIDER_LABEL, type LedgerProvider } from '@/lib/store/money/ledgerSent';
import { farmOf } from '../asker';
import { refuse } from '../hmrc/actions';
import { first, newKey, type Asker, type Host } from '../host';
import { todayOf } from '../play';

/** Which farm's link to which ledger. */
export type At = { farm: string; provider: LedgerProvider };

type Tenant = { id: string; name: string };
type Stored = {
  signedInOn: string | null;
  tenants: string;
  org: string | null;
  accounts: string;
  sale: string;
  purchase: string;
  asDrafts: number;
};

/** A ledger wants a new sign-in after so many days. */
const DAYS = 60;

/**
 * A farm that never linked has no row and gets the same shape, with empty lists and nothing
 * chosen, so callers needn't tell the two apart.
 */
export function linkOf(host: Host, { farm, provider }: At) {
  const sql = 'SELECT * FROM ledger_links WHERE farm = ? AND provider = ?';
  const stored = first<Stored>(host.db, sql, farm, provider);
  // Signed in on 1 March, a link works up to and including 29 April: 60 days on is 30 April, and
  // today must come before that.
  const works = !!stored?.signedInOn && todayOf(host) < addDays(stored.signedInOn, DAYS);
  const tenants = JSON.parse(stored?.tenants ?? '[]') as Tenant[];
  return {
    works,
    hasRunOut: !!stored?.signedInOn && !works,
    tenants,
    org: tenants.find(({ id }) => id === stored?.org),
    accounts: JSON.parse(stored?.accounts ?? '{}') as Record<string, string>,
    defaults: { sale: stored?.sale ?? '', purchase: stored?.purchase ?? '' },
    asDrafts: !!stored?.asDrafts,
  };
}

/** What only a farm that is signed in, and has settled on an organisation, may ask. */
export function workingLink(host: Host, at: At) {
  const label = PROVIDER_LABEL[at.provider];
  const link = linkOf(host, at);
  // The sign-in is checked before the organisation, so a link that has run out asks for a new
  // sign-in even where an organisation is still stored.
  if (!link.works) throw refuse('not_connected', `Sign in to ${label} first, on the Xero and QuickBooks page.`, 409);
  if (!link.org) throw refuse('no_org', `Choose which organisation first, on the Xero and QuickBooks page.`, 409);
  return { ...link, org: link.org };
}

export function startSignIn(host: Host, { farm, provider }: At, page: Asker['page']) {
  const token = newKey();
  const returnUrl = page?.origin ? `${page.origin}/ledger-connected` : 'tavrel://ledger-connected';
  // The table is shared with the mailboxes' sign-ins. The empty value stands where those put the
  // account, and the values must keep the order of the columns.
  host.db.prepare('INSERT INTO sign_ins VALUES (?, ?, ?, ?, ?)').run(token, farm, provider, '', returnUrl);
  return { url: `${page?.host}/sign-in/${provider}?token=${token}`, returnUrl };
}

/** The page on which the farmer lets Tavrel into one organisation's ledger, or two; then the way back to the app. */
export function ledgerPage(host: Host, { searchParams, pathname }: URL): { page?: string; back?: string } {
  const provider = LEDGERS.find((name) => pathname === `/sign-in/${name}`);
  const token = searchParams.get('token') ?? '';
  const sql = 'SELECT farm, returnUrl FROM sign_ins WHERE token = ? AND provider = ?';
  const asked = provider && first<{ farm: string; returnUrl: string }>(host.db, sql, token, provider);
  if (!asked) return {};
  const go = searchParams.get('go');
  // The form has no action of its own, so its buttons come back to this address with `go` set.
  // Cancel sends "0", a string that counts as true, and so gets past this check.
  if (!go)
    return {
      page: `<!doctype html><meta name="viewport" content="width=device-width"><title>Made-up sign-in</title>
        <body style="font: 18px sans-serif; margin: 24px"><h1>Made-up sign-in</h1><p>${PROVIDER_LABEL[provider]}</p>
        <form><input type="hidden" name="token" value="${token}">
        <p><button name="go" value="1">Let Tavrel into one organisation</button></p>
        <p><button name="go" value="2">Let Tavrel into two</button></p>
        <p><button name="go" value="0">Cancel</button></p></form>`,
    };
  // The token goes whatever was chosen, Cancel too, but merely opening the page doesn't use it up.
  host.db.prepare('DELETE FROM sign_ins WHERE token = ?').run(token);
  if (go !== '1' && go !== '2') return { back: `${asked.returnUrl}?error=cancelled` };
  const tenants = [
    { id: 'farm', name: `${farmOf(host, asked.farm).name} (made up)` },
    { id: 'lets', name: 'Made-up Holiday Lets' },
  ].slice(0, Number(go));
  // One organisation is chosen at once. With two, `org` goes in as NULL and COALESCE keeps an
  // earlier choice. The accounts and defaults aren't named here, so signing in again leaves them
  // as they were.
  host.db
    .prepare(
      `INSERT INTO ledger_links (farm, provider, signedInOn, tenants, org) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (farm, provider) DO UPDATE SET signedInOn = excluded.signedInOn, tenants = excluded.tenants,
         org = COALESCE(excluded.org, org)`,
    )
    .run(asked.farm, provider, todayOf(host), JSON.stringify(tenants), go === '1' ? 'farm' : null);
  return { back: `${asked.returnUrl}?ok=1${go === '2' ? '&choose=1' : ''}` };
}
