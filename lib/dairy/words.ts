import { fmtExactQty, fmtQty } from '@/lib/base/format';

/** How the costings write their figures. */

const MISSING = '—';

/** £12,345 */
export const pounds = (amount: number | null) => (amount === null ? MISSING : `£${fmtQty(amount, 'each')}`);

/** 38.50p */
export const pence = (ppl: number | null) => (ppl === null ? MISSING : `${ppl.toFixed(2)}p`);

/** 182,000 */
export const litresText = (litres: number | null) =>
  litres === null ? MISSING : fmtExactQty(Math.round(litres * 1000) / 1000, 'each');

export const plain = (value: number | null) => (value === null ? MISSING : String(value));
