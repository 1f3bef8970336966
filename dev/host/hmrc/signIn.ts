import { addMonths } from '@/lib/base/days';
import type { SignInActions } from '@/lib/books/hmrc';
import { cleanVrn } from '@/lib/money/vatNumber';
import { first, newKey, type Host } from '../host';
import { todayOf } from '../play';
import { businessOf, refuse, type Acts } from './actions';

type Link = {
  since: string;
  signedInOn: string | null;
  /** Signed in with the permission for Income Tax, which only a sole trader is asked for. */
  itsa: number;
};

/** HMRC wants a new sign-in after so many months. */
const MONTHS = 18;

export function linkOf(host: Host, farm: string) {
  const link = first<Link>(host.db, 'SELECT since, signedInOn, itsa FROM hmrc_links WHERE farm = ?', farm);
  const works = !!link?.signedInOn && todayOf(host) < addMonths(link.signedInOn, MONTHS);
  return { since: link?.since, works, hasRunOut: !!link?.signedInOn && !works, hasItsa: works && !!link.itsa };
}

/** What only a farm that is signed in may ask. */
export function signedIn(host: Host, farm: string) {
  const { works, since } = linkOf(host, farm);
  if (!works) throw refuse('not_connected', 'Sign in to HMRC first, on the VAT returns page.', 409);
  return since!;
}

const isSoleTrader = (host: Host, farm: string) => businessOf(host, farm).businessType === 'sole';

export const signIn: Acts<SignInActions> = {
  status: (host, _, { farm }) => {
    const { works, hasRunOut } = linkOf(host, farm);
    const vrn = cleanVrn(businessOf(host, farm).vatNumber) ?? '';
    return { connected: works, vrn, sandbox: true, needsReconnect: hasRunOut, itsa: isSoleTrader(host, farm) };
  },

  connect: (host, _, { farm, page }) => {
    const token = newKey();
    const returnUrl = page?.origin ? `${page.origin}/hmrc-connected` : 'tavrel://hmrc-connected';
    host.db.prepare('INSERT INTO sign_ins VALUES (?, ?, ?, ?, ?)').run(token, farm, 'hmrc', '', returnUrl);
    return { url: `${page?.host}/sign-in/hmrc?token=${token}`, returnUrl };
  },

  disconnect: (host, _, { farm }) => {
    host.db.prepare('UPDATE hmrc_links SET signedInOn = NULL WHERE farm = ?').run(farm);
    return {};
  },
};

/** The page on which the farmer lets Tavrel act at HMRC; then the way back to the app. */
export function hmrcPage(host: Host, { searchParams }: URL): { page?: string; back?: string } {
  const token = searchParams.get('token') ?? '';
  const sql = "SELECT farm, returnUrl FROM sign_ins WHERE token = ? AND provider = 'hmrc'";
  const asked = first<{ farm: string; returnUrl: string }>(host.db, sql, token);
  if (!asked) return {};
  const go = searchParams.get('go');
  if (!go)
    return {
      page: `<!doctype html><meta name="viewport" content="width=device-width"><title>Made-up sign-in</title>
        <body style="font: 18px sans-serif; margin: 24px"><h1>Made-up sign-in</h1><p>HMRC's test service</p>
        <form><input type="hidden" name="token" value="${token}">
        <button name="go" value="on">Let Tavrel send returns</button> <button name="go" value="off">Cancel</button></form>`,
    };
  host.db.prepare('DELETE FROM sign_ins WHERE token = ?').run(token);
  if (go !== 'on') return { back: `${asked.returnUrl}?error=cancelled` };
  const today = todayOf(host);
  host.db
    .prepare(
      `INSERT INTO hmrc_links VALUES (?, ?, ?, ?)
       ON CONFLICT (farm) DO UPDATE SET signedInOn = excluded.signedInOn, itsa = excluded.itsa`,
    )
    .run(asked.farm, today, today, Number(isSoleTrader(host, asked.farm)));
  return { back: `${asked.returnUrl}?ok=1` };
}
