import { call, type SignInActions } from '@/lib/books/hmrc';
import { setNino } from '@/lib/books/incomeTax';
import { obligations } from '@/lib/books/vat';
import { createFarmBackup } from '@/lib/link/farm';
import { syncNow } from '@/lib/link/sync';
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

/** As the farmer does on the page that opens. */
export async function signInThere() {
  const { url } = await call<SignInActions['connect']>({ action: 'connect' });
  await fetch(`${url}&go=on`, { redirect: 'manual' });
}
