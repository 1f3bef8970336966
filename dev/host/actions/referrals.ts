import { daysBetween } from '@/lib/base/days';
import { Refused } from '@/lib/link/failures';
import type { ReferralStatus } from '@/lib/link/farm/referrals';
import { farmOf } from '../asker';
import { first, type Actions, type Host } from '../host';
import { todayOf } from '../play';

/** For so many days a new farm can say who told it. */
const FIRST_DAYS = 30;

export const referrals: Actions<'referrals' | 'refClaim'> = {
  referrals: (host, _, { farm }) => referralsOf(host, farm),
  refClaim: (host, { code }, { farm }) => {
    const referrer = first<{ code: string }>(host.db, 'SELECT code FROM farms WHERE refCode = ?', code);
    if (!referrer || referrer.code === farm)
      throw new Refused(400, { error: "We don't know that code. Check it and try again." });
    const { referredBy, canClaim } = referralsOf(host, farm);
    if (referredBy && farmOf(host, farm).referredBy === code) return referralsOf(host, farm); // the same, asked again
    if (referredBy) throw new Refused(409, { error: 'Your farm has already said who told it.' });
    if (!canClaim) throw new Refused(409, { error: "A code can only be added in a farm's first 30 days." });
    host.db.prepare('UPDATE farms SET referredBy = ? WHERE code = ?').run(code, farm);
    return referralsOf(host, farm);
  },
};

/** When a farm was first seen here. */
function joinedOn(host: Host, farm: string) {
  host.db.prepare('INSERT OR IGNORE INTO farm_starts VALUES (?, ?)').run(farm, todayOf(host));
  return first<{ day: string }>(host.db, 'SELECT day FROM farm_starts WHERE farm = ?', farm)!.day;
}

/** Nobody pays this host, so nobody earns by it: a test that needs sums lays them ready. */
function referralsOf(host: Host, farm: string): ReferralStatus {
  const { refCode, referredBy } = farmOf(host, farm);
  const brought = host.db.prepare('SELECT code FROM farms WHERE referredBy = ?').all(refCode) as { code: string }[];
  const referrer = first<{ name: string }>(host.db, 'SELECT name FROM farms WHERE refCode = ?', referredBy);
  return {
    code: refCode,
    link: `https://tavrel.example/r/${refCode}`,
    tier: 'referrer',
    rate: 0.1,
    paying: 0,
    affiliateAfter: 3,
    disabled: false,
    totals: [],
    farms: brought.map(({ code }) => ({ joinedAt: `${joinedOn(host, code)}T12:00:00Z`, paying: false, earned: 0 })),
    ...(referrer && { referredBy: { name: referrer.name } }),
    canClaim: !referrer && daysBetween(joinedOn(host, farm), todayOf(host)) < FIRST_DAYS,
  };
}
