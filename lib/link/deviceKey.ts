import { getSecret, removeSecret, setSecret } from '@/lib/device/secrets';
import { write } from '@/lib/store/db';
import { metaValue, setMeta } from '@/lib/store/meta';
import { post, refusal } from './request';

/**
 * The key that names this phone to the service host, and opens the farm's records there. It lies in the phone's
 * keychain; the settings hold only a mark that this installation has one, so that a wiped phone registers anew.
 */
const SECRET = 'deviceKey';
const MARK = 'keychain';

let known: string | undefined;
let pending: Promise<string> | undefined;

/** The phone's key, got from the service host the first time. Whoever needs it meanwhile waits for the same answer. */
export async function deviceKey(): Promise<string> {
  if (known) return known;
  pending ??= find().finally(() => (pending = undefined));
  return (known = await pending);
}

/** Drops the key held in memory, as after the settings were wiped. */
export const forgetDeviceKey = () => void (known = undefined);

export async function apiHeaders(): Promise<Record<string, string>> {
  return { 'content-type': 'application/json', authorization: `Bearer ${await deviceKey()}` };
}

async function find() {
  const stored = await metaValue('deviceKey');
  if (!stored) return register();
  if (stored !== MARK) return keep(stored); // as older versions left it: in the clear
  // A keychain that can't be read fails here. One that lost the key belongs to a phone that took another's place.
  return (await getSecret(SECRET)) ?? register(await metaValue('farmCode'));
}

async function keep(key: string) {
  await setSecret(SECRET, key);
  await write((db) => setMeta(db, 'deviceKey', MARK));
  return key;
}

/** A new phone's key; a phone that holds a farm's code goes back on that farm with it. */
async function register(farmCode?: string | null) {
  await removeSecret(SECRET);
  const { ok, status, reply } = await post<{ deviceKey?: string }>('/api/sync', { action: 'register' });
  if (!ok || !reply.deviceKey) throw refusal(status, reply);
  const headers = { 'content-type': 'application/json', authorization: `Bearer ${reply.deviceKey}` };
  // A farm that was closed meanwhile refuses; the next run will say so.
  if (farmCode) await post('/api/sync', { action: 'join', joinCode: farmCode }, headers);
  return keep(reply.deviceKey);
}
