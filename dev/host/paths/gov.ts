import { isTag } from '@/lib/base/tags';
import { isCph, type AgentForm } from '@/lib/herd/filing/agent';
import type { CtwsForget, CtwsLookup, CtwsSave, CtwsStatus } from '@/lib/herd/filing/ctws';
import type { SubmitSheep } from '@/lib/herd/filing/filing';
import { Refused } from '@/lib/link/failures';
import { takeForm } from '../agent';
import { keepFile } from '../files';
import { first, type Answer } from '../host';
import { notPlayed } from '../play';
import { cattleOf, herdOf, lookUp } from '../register';

/** The government's registers, each asked by an action. */
export const gov: Answer = (host, body, from) => {
  const { action } = body as { action?: unknown };
  if (typeof action !== 'string' || !Object.hasOwn(ACTIONS, action)) return notPlayed(`"${String(action)}"`);
  if (!from.farm) throw new Refused(401, { error: 'This phone has no farm' });
  return (ACTIONS[action as keyof typeof ACTIONS] as Answer)(host, body, from);
};

const ctsw2: Answer<AgentForm> = (host, { cph, keeper, signature, signedAt }, { farm }) => {
  if (!isCph(cph)) throw new Refused(400, { error: 'BCMS have no holding with that CPH number.' });
  if (!keeper?.name || !keeper.address || !signature?.strokes?.length)
    throw new Refused(400, { error: "The form isn't filled in and signed." });
  const form = JSON.stringify({ cph, keeper, signature, signedAt });
  keepFile(host, farm, 'CTSW2.json', Buffer.from(form));
  takeForm(host, farm);
  return { emailed: true };
};

/** The password itself isn't kept: nothing here needs it again. */
const ctws_save: Answer<CtwsSave> = (host, { usr, pwd, cph }, { farm }) => {
  if (!isCph(cph)) throw new Refused(400, { error: 'BCMS have no holding with that CPH number.' });
  if (!/^\d{3}-\d{3}-\d{3}$/.test(usr) || !pwd)
    throw new Refused(400, { error: "BCMS didn't accept that user ID and password." });
  const checkedAt = new Date().toISOString();
  host.db.prepare('INSERT OR REPLACE INTO ctws_logins VALUES (?, ?, ?, ?)').run(farm, usr, cph, checkedAt);
  return { checked: true, live: true, count: herdOf(host, farm).length };
};

type Login = { user: string; cph: string; checkedAt: string };
const loginOf = (...[host, , { farm }]: Parameters<Answer>) =>
  first<Login>(host.db, 'SELECT user, cph, checkedAt FROM ctws_logins WHERE farm = ?', farm);

const ctws_status: Answer<CtwsStatus> = (...asked) => {
  const login = loginOf(...asked);
  return login ? { saved: true, works: true, live: true, ...login } : { saved: false };
};

const ctws_forget: Answer<CtwsForget> = (host, _, { farm }) => {
  host.db.prepare('DELETE FROM ctws_logins WHERE farm = ?').run(farm);
  return {};
};

const ctws_lookup: Answer<CtwsLookup> = (host, body, from) => {
  if (!loginOf(host, body, from)) throw new Refused(409, { error: 'No BCMS login is saved' });
  const cattle = cattleOf(host, from.farm);
  return { animals: body.tags.filter(isTag).map((tag) => lookUp(cattle, tag)) };
};

/** Livestock Information keeps the sheep: it takes any with a tag, from and to any holding. */
const lis_submit_movement: Answer<SubmitSheep> = (_, { userHolding, tags, transferDate }) => {
  if (!isCph(userHolding))
    throw new Refused(400, { error: 'Livestock Information has no holding with that CPH number.' });
  if (!tags?.length) throw new Refused(400, { error: 'No sheep were named.' });
  return { ok: true, requestId: `played-${transferDate}`, trackingId: `played-${tags[0]}` };
};

const ACTIONS = { ctsw2, ctws_status, ctws_save, ctws_forget, ctws_lookup, lis_submit_movement };
