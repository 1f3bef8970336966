import type { DeskActions, DeskRequest } from '@/lib/account/desk';
import { Refused } from '@/lib/link/failures';
import { isAddress } from '@/lib/money/mail/mailServers';
import { farmOf } from '../asker';
import { isFresh, type Desk } from '../deskPage';
import { first, newKey, type Answer, type Host } from '../host';
import { notPlayed } from '../play';

/** Lets computers in to the farm and out again; what they show is in deskPage.ts. */
const ACTIONS: { [A in keyof DeskActions]: Answer<DeskRequest<A>> } = {
  emails: (host, _, { farm }) => ({ emails: emailsOf(host, farm), sessions: sessionsOf(host, farm) }),

  approve: (host, { code, label }, { farm, phone }) => {
    const desk = first<Desk>(host.db, 'SELECT * FROM desks WHERE code = ?', String(code));
    // A code works once. The same phone's request, come twice, changes nothing.
    const isRepeat = desk?.farm === farm && desk.phone === phone;
    if (!desk || (desk.farm ? !isRepeat : !isFresh(host, desk))) throw new Refused(400, { error: USED });
    if (!isRepeat)
      host.db
        .prepare('UPDATE desks SET farm = ?, phone = ?, token = ?, label = ?, since = ? WHERE code = ?')
        .run(farm, phone!, newKey(), String(label), new Date().toISOString(), desk.code);
    return { farm: farmOf(host, farm).name };
  },

  signOut: (host, { token }, { farm }) => {
    host.db.prepare('DELETE FROM desks WHERE farm = ? AND token = ?').run(farm, String(token));
    return { sessions: sessionsOf(host, farm) };
  },

  emailAdd: (host, { email }, { farm }) => {
    if (typeof email !== 'string' || !isAddress(email))
      throw new Refused(422, { error: 'That email address doesn’t look right' });
    host.db.prepare('INSERT OR IGNORE INTO desk_emails VALUES (?, ?)').run(farm, email);
    return { emails: emailsOf(host, farm) };
  },

  emailRemove: (host, { email }, { farm }) => {
    host.db.prepare('DELETE FROM desk_emails WHERE farm = ? AND email = ?').run(farm, String(email));
    return { emails: emailsOf(host, farm) };
  },
};

export const desk: Answer<DeskRequest> = (host, body, from) => {
  if (!from.farm) throw new Refused(404, { error: 'Unknown farm code' });
  if (!Object.hasOwn(ACTIONS, body.action)) return notPlayed(`"${String(body.action)}"`);
  return (ACTIONS[body.action] as Answer)(host, body, from);
};

const emailsOf = ({ db }: Host, farm: string) =>
  (db.prepare('SELECT email FROM desk_emails WHERE farm = ? ORDER BY rowid').all(farm) as { email: string }[]).map(
    ({ email }) => email,
  );

const sessionsOf = ({ db }: Host, farm: string) =>
  (db.prepare('SELECT * FROM desks WHERE farm = ? ORDER BY since').all(farm) as Desk[]).map(
    ({ token, label, since, lastSeen }) => ({
      token: token!,
      label: label!,
      since: since!,
      ...(lastSeen && { lastSeen }),
    }),
  );

const USED = 'That code was used already, or is too old. Show a new one on the computer.';
