import { Refused } from '@/lib/link/failures';
import { farmOf } from '../asker';
import { first, type Actions, type Host } from '../host';

export const referrals: Actions<'referrals' | 'refClaim'> = {
  referrals: (host, _, { farm }) => referralsOf(host, farm),
  refClaim: (host, { code }, { farm }) => {
    const referrer = first<{ code: string }>(host.db, 'SELECT code FROM farms WHERE refCode = ?', code);
    if (!referrer || referrer.code === farm)
      throw new Refused(400, { error: "We don't know that code. Check it and try again." });
    host.db.prepare('UPDATE farms SET referredBy = ? WHERE code = ?').run(code, farm);
    return referralsOf(host, farm);
  },
};

function referralsOf(host: Host, farm: string) {
  const { refCode, referredBy } = farmOf(host, farm);
  const brought = first<{ n: number }>(host.db, 'SELECT COUNT(*) AS n FROM farms WHERE referredBy = ?', refCode)!;
  const referrer = referredBy
    ? first<{ name: string }>(host.db, 'SELECT name FROM farms WHERE refCode = ?', referredBy)
    : undefined;
  return {
    code: refCode,
    link: `https://tavrel.example/r/${refCode}`,
    tier: 'referrer',
    rate: 0.1,
    paying: 0,
    affiliateAfter: 3,
    disabled: false,
    totals: [],
    farms: Array.from({ length: brought.n }, () => ({ joinedAt: new Date().toISOString(), paying: false, earned: 0 })),
    ...(referrer && { referredBy: { name: referrer.name } }),
    canClaim: !referrer,
  };
}
