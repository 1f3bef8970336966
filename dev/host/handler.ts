import type { Action, Paths } from '@/lib/link/messages';
import { ACTIONS, notHere, Refused, type Asker } from './actions';
import { keepFile } from './files';
import { digest, first, type Host } from './host';

export type Answered = { status: number; reply: object };

/** Actions that a phone may ask without being on a farm. */
const FARMLESS = new Set<string>([
  'register',
  'crash',
  'create',
  'testHerd',
  'pushToken',
  'aboutYou',
  'setCountry',
  'setFarmTypes',
]);

/** Answers one request: all of it is kept, or nothing. */
export function answer(host: Host, path: string, key: string | undefined, body: Record<string, unknown>): Answered {
  host.db.exec('BEGIN');
  try {
    const reply = path === '/api/sync' ? act(host, key, body) : otherPath(host, path, key, body);
    host.db.exec('COMMIT');
    return { status: 200, reply };
  } catch (error) {
    host.db.exec('ROLLBACK');
    if (error instanceof Refused) return { status: error.status, reply: { error: error.message } };
    throw error;
  }
}

function act(host: Host, key: string | undefined, body: Record<string, unknown>) {
  const action = body.action as Action;
  if (!Object.hasOwn(ACTIONS, action)) throw notHere(`"${String(action)}"`);
  const asker = FARMLESS.has(action)
    ? { phone: phoneOf(host, key), farm: '' }
    : memberOf(host, key, body, action === 'join');
  return (ACTIONS[action] as (host: Host, ask: object, from: Asker) => object)(host, body, asker);
}

const phoneOf = (host: Host, key: string | undefined) =>
  key ? first<{ id: number }>(host.db, 'SELECT id FROM phones WHERE key = ?', digest(key))?.id : undefined;

/** Who asks about a farm's data must be one of its phones. */
export function memberOf(host: Host, key: string | undefined, body: Record<string, unknown>, joining = false): Asker {
  const phone = phoneOf(host, key);
  if (phone === undefined) throw new Refused(401, 'Unknown phone');
  const farm = String(body.joinCode ?? '');
  if (!first(host.db, 'SELECT 1 FROM farms WHERE code = ?', farm)) throw new Refused(404, 'Unknown farm code');
  if (!joining && !first(host.db, 'SELECT 1 FROM members WHERE farm = ? AND phone = ?', farm, phone))
    throw new Refused(403, 'This phone is not on that farm');
  return { phone, farm };
}

function otherPath(host: Host, path: string, key: string | undefined, body: Record<string, unknown>): object {
  const laid = host.answers[path as keyof Paths];
  if (path === '/api/photo') {
    const { receiptId, imageBase64 } = body as Paths['/api/photo']['ask'];
    const { farm } = memberOf(host, key, body);
    return { path: keepFile(host, farm, `${receiptId}.jpg`, Buffer.from(imageBase64, 'base64')) };
  }
  if (path === '/api/inbound') {
    memberOf(host, key, body);
    return laid ?? { notices: [], duplicates: [], recent: null };
  }
  if (phoneOf(host, key) === undefined) throw new Refused(401, 'Unknown phone');
  if (laid) return laid;
  throw notHere(path === '/api/transcribe' ? 'Turning speech into words' : `"${path}"`);
}
