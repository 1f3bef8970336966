import { watched } from '@/lib/base/watched';
import type { VatReceipt, VatSent } from './returns';
import { owedBy } from './vatWords';

/** How many returns have gone since the app was opened: a list of the periods from before is out of date. */
export const returnsSent = watched(0);

/** A return that has just gone. The sum is the one that was sent, whatever the books say by now. */
export type VatGone = {
  owed: number;
  reference?: string;
  receivedAt: string;
  /** How it is paid: by Direct Debit, by the farmer, or nobody said. */
  pay: 'debit' | 'farmer' | 'unknown';
  chargeRef?: string;
};

export const goneWithReceipt = (
  owed: number,
  { formBundle, processingDate, paymentIndicator, chargeRef }: VatReceipt,
): VatGone => ({
  owed,
  reference: formBundle,
  receivedAt: processingDate,
  pay: paymentIndicator === 'DD' ? 'debit' : 'farmer',
  chargeRef,
});

/** The same for one whose receipt got lost on its way here. */
export const goneWithoutReceipt = ({ at, formBundle, boxes }: VatSent): VatGone => ({
  owed: owedBy(boxes),
  reference: formBundle,
  receivedAt: at,
  pay: 'unknown',
});

/** 7 May 2026 at 14:03, by the phone's clock; what is no time stays as it came. */
export function momentWords(time: string) {
  const at = new Date(time);
  if (Number.isNaN(Number(at))) return time;
  const day = { day: 'numeric', month: 'long', year: 'numeric' } as const;
  return at.toLocaleString('en-GB', { ...day, hour: '2-digit', minute: '2-digit' });
}
