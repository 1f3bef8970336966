import { fmtMoney, fmtQty } from '@/lib/base/format';
import type { ReferralStatus } from '@/lib/link/farm/referrals';

/** What the farmer reads of the farms that they brought to the app, and of the share they earn by it. */

export const TIER_LABELS: Record<string, { label: string; a: 'a' | 'an' }> = {
  referrer: { label: 'Referrer', a: 'a' },
  affiliate: { label: 'Affiliate', a: 'an' },
  official: { label: 'Official affiliate', a: 'an' },
};

/** Sums here are in pence, or in the smallest coin of their currency. */
export function coins(amount: number, currency = 'GBP') {
  if (currency === 'GBP') return fmtMoney(amount / 100);
  return `${amount < 0 ? '−' : ''}${fmtQty(Math.abs(amount) / 100)} ${currency}`;
}

/** 0.125 is 12.5%. */
export const share = (rate: number) => `${Math.round(rate * 1000) / 10}%`;

/** How far a referrer is from the next tier: how full the bar is, and what stands under it. */
export function wayToAffiliate({ paying, affiliateAfter }: Pick<ReferralStatus, 'paying' | 'affiliateAfter'>) {
  const missing = Math.max(0, affiliateAfter - paying);
  const more = missing === 1 ? 'One more' : `${missing} more`;
  return {
    full: affiliateAfter > 0 ? Math.min(paying, affiliateAfter) / affiliateAfter : 1,
    words: `${paying} of ${affiliateAfter} paying farms. ${more} and you're an Affiliate on 15%.`,
  };
}

const NOTHING: ReferralStatus['totals'][number] = { earned: 0, paid: 0, owed: 0, payable: false };

/** The farm's earnings: in its main currency, each under what it is called, and a line for each other currency. */
export function earnings({ totals }: Pick<ReferralStatus, 'totals'>) {
  const [{ earned, paid, owed, ready = 0, payable, currency } = NOTHING, ...others] = totals;
  return {
    sums: [
      ['Earned', coins(earned, currency)],
      ['Paid to you', coins(paid, currency)],
      ['Owed to you', coins(owed, currency)],
    ] as const,
    ready: coins(ready, currency),
    payable,
    others: others.map(
      ({ owed, currency = 'GBP' }) => `Plus ${coins(owed, currency)} owed from purchases in ${currency}.`,
    ),
  };
}

export const payoutRules = ({ payoutMin = 2000, quarterMin = 500, holdDays = 30 }: Partial<ReferralStatus>) =>
  `We pay by bank transfer in the first week of each month once ${coins(payoutMin)} or more is ready — and every January, April, July and October, anything over ${coins(quarterMin)}. Money is ready ${holdDays} days after their payment, in case it's refunded.`;

/** What goes to a friend with the link. */
export const invitation = ({ link, code }: Pick<ReferralStatus, 'link' | 'code'>) =>
  `I do my farm paperwork on Tavrel — movements, the medicine book, invoices. ${link}\n\nIf it asks who told you, my code is ${code}. (I get a small thank-you from Tavrel if you sign up.)`;
