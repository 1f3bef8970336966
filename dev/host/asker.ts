import { Refused } from '@/lib/link/failures';
import { digest, first, type Asker, type Host } from './host';

/** The phone with this key. One that lost its farm, or never had one, is known all the same. */
export const phoneOf = (host: Host, key: string | undefined) =>
  key ? first<{ id: number }>(host.db, 'SELECT id FROM phones WHERE key = ?', digest(key))?.id : undefined;

export const known = (phone: number | undefined) => {
  if (phone === undefined) throw new Refused(401, { error: 'Unknown phone' });
  return phone;
};

/** Who asks about a farm's data must be one of its phones. */
export function memberOf(host: Host, key: string | undefined, body: Record<string, unknown>, joining = false): Asker {
  const phone = known(phoneOf(host, key));
  const farm = String(body.joinCode ?? '');
  if (!first(host.db, 'SELECT 1 FROM farms WHERE code = ?', farm))
    throw new Refused(404, { error: 'Unknown farm code' });
  if (!joining && !first(host.db, 'SELECT 1 FROM members WHERE farm = ? AND phone = ?', farm, phone))
    throw new Refused(403, { error: 'This phone is not on that farm' });
  return { phone, farm };
}

/** The farm that a phone means when it names none: the one that it made or joined last, or none once that is closed. */
export const lastFarmOf = (host: Host, phone: number | undefined) =>
  first<{ farm: string }>(host.db, 'SELECT farm FROM last_farms WHERE phone = ?', phone ?? null)?.farm ?? '';

type Farm = {
  name: string;
  workerCode: string | null;
  business: string | null;
  refCode: string;
  referredBy: string | null;
  settingsAt: number;
};
export const farmOf = (host: Host, code: string) => first<Farm>(host.db, 'SELECT * FROM farms WHERE code = ?', code)!;
