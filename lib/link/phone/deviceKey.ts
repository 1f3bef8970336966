import { getSecret, removeSecret, setSecret } from '@/lib/device/secrets';
import type { Reply } from '@/lib/link/actions';
import { Refused } from '@/lib/link/failures';
import { post } from '@/lib/link/request';
import { meta, setMeta } from '@/lib/store/meta';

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
  const asked = (pending ??= find());
  try {
    const key = await asked;
    if (pending === asked) known = key;
    return key;
  } finally {
    if (pending === asked) pending = undefined;
  }
}

/** Drops the key held in memory, as after the settings were wiped, and one that is still being looked up. */
export const forgetDeviceKey = () => void (known = pending = undefined);

export const apiHeaders = async () => headersOf(await deviceKey());

const headersOf = (key: string): Record<string, string> => ({
  'content-type': 'application/json',
  authorization: `Bearer ${key}`,
});

async function find() {
  const stored = await meta('deviceKey');
  if (!stored) return register();
  if (stored !== MARK) return keep(stored); // as older versions left it: in the clear
  // A keychain that can't be read fails here. One that lost the key belongs to a phone that took another's place.
  return (await getSecret(SECRET)) ?? register(await meta('farmCode'));
}

async function keep(key: string) {
  await setSecret(SECRET, key);
  await setMeta('deviceKey', MARK);
  return key;
}

/** A new phone's key; a phone that holds a farm's code goes back on that farm with it. */
async function register(farmCode?: string | null) {
  await removeSecret(SECRET);
  const reply = await post<Reply<'register'>>('/api/sync', { action: 'register' });
  const key = reply.deviceKey;
  if (!key) throw new Refused(200, reply);
  if (farmCode)
    await post('/api/sync', { action: 'join', joinCode: farmCode }, headersOf(key)).catch((error) => {
      if (!(error instanceof Refused)) throw error; // a farm that was closed meanwhile: the next run will say so
    });
  return keep(key);
}
