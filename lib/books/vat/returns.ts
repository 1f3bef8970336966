import { allIn, shape, textIn, wordsIn, type Reader } from '@/lib/base/shape';
import { metaOrNone } from '@/lib/store/meta';
import { call, hmrcStatus, needed, sendNewest, type HmrcStatus } from '../hmrc';

/** VAT returns at HMRC. Amounts are pounds, days "YYYY-MM-DD", and times ISO timestamps. */

/** A period for which HMRC wants a return. */
export type VatObligation = {
  periodKey: string;
  start: string;
  end: string;
  due: string;
  /** "O" to send, "F" sent. */
  status: string;
  /** The day that HMRC had it. */
  received?: string;
};

/** The nine boxes of a return, under HMRC's names. */
export type VatBoxes = {
  vatDueSales: number;
  vatDueAcquisitions: number;
  totalVatDue: number;
  vatReclaimedCurrPeriod: number;
  netVatDue: number;
  totalValueSalesExVAT: number;
  totalValuePurchasesExVAT: number;
  totalValueGoodsSuppliedExVAT: number;
  totalAcquisitionsExVAT: number;
};

/** A sale or purchase behind the boxes. `kind` and `id` name the record that it comes from. */
export type VatLine = { kind: string; id: string; date: string; who: string; net: number; vat: number };

/** A record that is paid, on no day that is known: "bill", "receipt", or anything else for an invoice. */
export type VatGap = { kind: string; id: string; who: string; total: number };

/** A return as the service host works it out from the farm's books. */
export type VatDraft = {
  boxes: VatBoxes;
  /** Above zero the farm owes HMRC, below zero HMRC owes the farm. */
  owed: number;
  /** The service host lets it be sent. */
  ready: boolean;
  /** "cash" counts each paper on the day it was paid, anything else on its own day. */
  accounting: string;
  /** What must be answered first. */
  holes: { vatUnknown: unknown[]; billsToConfirm: unknown[]; paidNoDate: VatGap[] };
  notes: { outsideScope: number; marketDeductions: number };
  sales: VatLine[];
  purchases: VatLine[];
};

/** A return that went to HMRC from here. */
export type VatSent = { at: string; formBundle?: string; boxes: VatBoxes };

/** The reply to a draft; `declaration` is what the farmer ticks. */
export type VatDraftReply = { vat: VatDraft; declaration: string; sent?: VatSent };

/** HMRC's receipt. */
export type VatReceipt = {
  formBundle: string;
  processingDate: string;
  /** "DD": HMRC takes what is owed by Direct Debit. */
  paymentIndicator?: string;
  chargeRef?: string;
};

export type VatPeriod = Pick<VatObligation, 'periodKey' | 'start' | 'end'>;

/** What is asked about VAT, by action. */
export type VatActions = {
  obligations: { ask: object; reply: { obligations?: VatObligation[] } };
  draft: { ask: VatPeriod; reply: Partial<VatDraftReply> };
  submit: { ask: VatPeriod & { owed: number; declaration: true }; reply: { receipt?: VatReceipt } };
};

const obligationsIn: Reader<VatObligation[]> = allIn(
  shape({ periodKey: textIn, start: textIn, end: textIn, due: wordsIn, status: wordsIn }, { received: textIn }),
);

export const obligations = async () =>
  needed(obligationsIn((await call<VatActions['obligations']>({ action: 'obligations' })).obligations));

/** Has the return worked out from the farm's books as they are now. */
export async function draftReturn({ start, end, periodKey }: VatPeriod) {
  const hasNewest = await sendNewest();
  const { vat, declaration = '', sent } = await call<VatActions['draft']>({ action: 'draft', start, end, periodKey });
  return { vat: needed(vat), declaration, sent, hasNewest };
}

/** Sends the return whose sum the farmer saw and declared to be true. Only HMRC's receipt proves that they have it. */
export async function submitReturn({ periodKey, start, end, owed }: VatPeriod & { owed: number }) {
  const fields = { periodKey, start, end, owed, declaration: true } as const;
  const reply = await call<VatActions['submit']>({ action: 'submit', ...fields });
  return { ...reply, receipt: needed(reply.receipt) };
}

export type VatAtHmrc = { status: HmrcStatus; periods?: VatObligation[] };

/** Shows how the farm's link to HMRC stands, and then its VAT periods, where it can have any. */
export async function askVat(show: (part: Partial<VatAtHmrc>) => void) {
  let status = await hmrcStatus();
  // A number that was only just typed in may still be on its way to the service host.
  if (!status.vrn && (await metaOrNone('vatNumber')) && (await sendNewest())) status = await hmrcStatus();
  show({ status });
  if (status.connected && status.vrn) show({ periods: await obligations() });
}
