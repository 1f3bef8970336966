import { html, type Html } from '@/lib/base/html';
import { qrPicture } from '@/lib/base/qrCode';
import { farmOf } from './asker';
import { digest, first, newCode, newKey, type Host } from './host';
import { timeOf } from './play';
import { page, PRIVATE } from './publicPage';

/**
 * The page at /desk, by which a computer is signed in to a farm. The code that it shows only names it: what makes the
 * computer the farm's own is a key in its cookie, so whoever films the screen has nothing.
 */
export type Desk = {
  /** The cookie's digest. */
  key: string;
  code: string;
  madeAt: number;
  // Once a phone let it in:
  farm: string | null;
  phone: number | null;
  token: string | null;
  label: string | null;
  since: string | null;
  lastSeen: string | null;
};

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Whether the code is young enough to let its computer in. */
export const isFresh = (host: Host, { madeAt }: Desk) => timeOf(host) - madeAt < 5 * MINUTE;

type Shown = { headers: Record<string, string>; content: string };

/** What a browser gets that has this cookie; `anew` where it asks for another code. */
export function atDesk(host: Host, address: string, cookies = '', anew = false): Shown {
  const key = /(?:^|; )desk=([\w-]+)/.exec(cookies)?.[1];
  const desk = key && first<Desk>(host.db, 'SELECT * FROM desks WHERE key = ?', digest(key));
  if (desk && desk.farm) return show(signedIn(host, desk), true);
  if (desk && isFresh(host, desk)) return show(codePage(address, desk.code), true);
  if (key && !anew) return show(ENDED);

  const [cookie, code] = [newKey(), newCode(10)];
  host.db.prepare('DELETE FROM desks WHERE farm IS NULL AND madeAt < ?').run(timeOf(host) - DAY);
  host.db.prepare('INSERT INTO desks (key, code, madeAt) VALUES (?, ?, ?)').run(digest(cookie), code, timeOf(host));
  const { headers, content } = show(codePage(address, code), true);
  return { headers: { ...headers, 'set-cookie': `desk=${cookie}; Path=/desk; HttpOnly; SameSite=Lax` }, content };
}

const codePage = (address: string, code: string) => html`
  <h1>Sign in with your phone</h1>
  <p>In Tavrel open More › Farm settings › Use on a computer, and scan this code. It works once, for five minutes.</p>
  <div role="img" aria-label="Sign-in code" style="max-width: 20rem">${qrPicture(`${address}/desk?c=${code}`)}</div>
`;

function signedIn(host: Host, { key, farm }: Desk) {
  host.db.prepare('UPDATE desks SET lastSeen = ? WHERE key = ?').run(new Date().toISOString(), key);
  return html`
    <h1>Signed in to ${farmOf(host, farm!).name}</h1>
    <p>This page is only for trying it out: it shows no records, and no sign-in links are sent.</p>
    <p>To end this, sign the computer out on the phone.</p>
  `;
}

const ENDED = html`
  <h1>This computer isn’t signed in</h1>
  <p>It was signed out on the phone, or its code got too old.</p>
  <p><a href="/desk/new">Show a new code</a></p>
`;

/** A page that waits looks again by itself. */
const show = (body: Html, waits = false): Shown => ({
  headers: { ...PRIVATE, 'content-type': 'text/html; charset=utf-8' },
  content: page('Tavrel on a computer', body, waits && html`<meta http-equiv="refresh" content="2; url=/desk" />`),
});
