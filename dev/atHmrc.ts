import { call, type SignInActions } from '@/lib/books/hmrc';
import {
  itsaDraft,
  itsaSubmit,
  itsaYeAccounting,
  itsaYeAdjust,
  itsaYearEnd,
  itsaYeLosses,
  itsaYeOther,
  itsaYePeriods,
  itsaYeRefunded,
  setNino,
} from '@/lib/books/incomeTax/itsa';
import { obligations } from '@/lib/books/vat/returns';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { setBusinessDetails, setBusinessProfile } from '@/lib/store/money/business';

/** Puts the farm on the service host, signs it in to HMRC's test service, and gives the quarter that wants a return now. */
export async function farmAtHmrc(vatAccounting: 'cash' | 'standard' = 'standard') {
  await createFarmBackup('Hill Farm');
  await setBusinessDetails({ vatNumber: 'GB 980 7806 84' });
  await setBusinessProfile({ vatAccounting });
  await syncNow();
  await signInThere();
  const [due] = await obligations();
  return due!;
}

/** The same for a sole trader's Income Tax. */
export async function soleTraderAtHmrc() {
  await setBusinessProfile({ type: 'sole' });
  await createFarmBackup('Hill Farm');
  await setNino('QQ 12 34 56 C');
  await signInThere();
}

/** Sends what a tax year's end takes from the books: "2025-26" and its last day. */
export async function closeBooks(taxYear: string, end: string) {
  await itsaSubmit(taxYear, end, (await itsaDraft(taxYear, end)).fingerprint);
  await itsaYeAccounting(taxYear);
  await itsaYePeriods(taxYear);
  await itsaYeAdjust(taxYear, (await itsaYearEnd(taxYear)).adjustments!.fingerprint);
}

/** Sends what only the farmer knows of that year. */
export async function answerYearEnd(taxYear: string, { broughtForward = 0, refunded = 0 } = {}) {
  await itsaYeLosses(taxYear, { broughtForward });
  await itsaYeOther(taxYear, 'none');
  await itsaYeRefunded(taxYear, refunded);
}

/** As the farmer does on the page that opens. */
export async function signInThere() {
  const { url } = await call<SignInActions['connect']>({ action: 'connect' });
  await fetch(`${url}&go=on`, { redirect: 'manual' });
}
