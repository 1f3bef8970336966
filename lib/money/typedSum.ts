import { fmtMoney } from '@/lib/base/format';
import { vatIn, wholePence } from '@/lib/base/money';
import { isUnread, readNumber } from '@/lib/base/readNumber';
import type { Words } from '@/lib/device/dialogs';

export const UNREAD_SUM: Words = ["That amount didn't read", 'Put it in like 1240.50, in pounds.'];
const UNREAD_VAT: Words = ["That VAT didn't read", 'Put it in like 206.67, in pounds.'];

/** Typed money to the penny, null where there is none: VAT off a calculator has more decimals than anybody can pay. */
export function readPounds(typed: string) {
  const pounds = readNumber(typed);
  return pounds === null ? null : wholePence(pounds);
}

/** What is wrong with a sum as it was typed, or with the VAT in it. Empty boxes are no fault. */
export function faultIn(sum: string, vat = ''): Words | null {
  if (isUnread(sum)) return UNREAD_SUM;
  if (isUnread(vat)) return UNREAD_VAT;
  const [pounds, ofIt] = [readNumber(sum), readNumber(vat)];
  if (pounds === null || ofIt === null || vatIn(pounds, ofIt) !== null) return null;
  return ['Check the VAT', `${fmtMoney(ofIt)} can't be the VAT in ${fmtMoney(pounds)}. Is a dot missing?`];
}
