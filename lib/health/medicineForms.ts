import { fmtShortDate } from '@/lib/base/format';
import {
  addMedicineDisposal,
  addMedicinePurchase,
  productKey,
  type MedicinePurchaseRecord,
} from '@/lib/store/health/medicines';

/** What the forms for a medicine bought and one got rid of have been told, as typed. */

export type PurchaseAnswers = Record<
  'product' | 'purchasedAt' | 'quantity' | 'batch' | 'expiry' | 'supplier' | 'bottleNo',
  string
>;

/** `route` is where it went. */
export type DisposalAnswers = Record<'product' | 'batch' | 'bottleNo' | 'quantity' | 'disposedAt' | 'route', string>;

/** A box left blank is nothing: printed records mark it as missing. */
const orNone = (typed: string) => typed.trim() || null;

export const savePurchase = (bought: PurchaseAnswers) =>
  addMedicinePurchase({
    product: bought.product.trim(),
    purchasedAt: bought.purchasedAt,
    quantity: orNone(bought.quantity),
    batch: orNone(bought.batch.toUpperCase()),
    expiry: orNone(bought.expiry),
    supplier: orNone(bought.supplier),
    bottleNo: orNone(bought.bottleNo),
  });

export const saveDisposal = (gone: DisposalAnswers) =>
  addMedicineDisposal({
    product: gone.product.trim(),
    disposedAt: gone.disposedAt,
    batch: orNone(gone.batch.toUpperCase()),
    bottleNo: orNone(gone.bottleNo),
    quantity: orNone(gone.quantity),
    route: orNone(gone.route),
  });

/** How many bought medicines the farmer is offered to pick from. */
const OFFERED = 12;

/** The last purchase of each product and batch, the newest first. */
export function lastBought(purchases: readonly MedicinePurchaseRecord[]) {
  const last = new Map<string, MedicinePurchaseRecord>();
  for (const bought of purchases) {
    if (last.size === OFFERED) break;
    const key = `${productKey(bought.product)}\n${(bought.batch ?? '').trim().toUpperCase()}`;
    if (!last.has(key)) last.set(key, bought);
  }
  return [...last.values()];
}

/** batch B2241 · bottle 3 · bought 05/10/26 */
export const aboutPurchase = ({ batch, bottleNo, purchasedAt }: MedicinePurchaseRecord) =>
  [batch && `batch ${batch}`, bottleNo && `bottle ${bottleNo}`, purchasedAt && `bought ${fmtShortDate(purchasedAt)}`]
    .filter(Boolean)
    .join(' · ');

/** Where medicines go that aren't used up. */
export const WAYS_OUT = ['Back to the vet or supplier', 'Clinical waste collection'] as const;
