import { cleanVrn } from '@/lib/money/vatNumber';
import { metaOrNone } from '@/lib/store/meta';
import { getVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { askVat, type VatAtHmrc } from './returns';

/** The scheme in Farm settings; and whether the farm may have left VAT for it, with a return still to send. */
export async function vatStanding() {
  const [scheme, vatNumber] = await Promise.all([getVatScheme(), metaOrNone('vatNumber')]);
  return { scheme, mayHaveLeft: scheme !== 'registered' && !!cleanVrn(vatNumber) };
}

/** Whether HMRC still waits for a return of a farm that isn't registered any more; undefined while that isn't known. */
export function isAwaited({ status, periods }: Partial<VatAtHmrc>) {
  if (!status) return undefined;
  if (!status.vrn || !status.connected) return !!status.vrn && !!status.needsReconnect; // it can be seen after signing in
  return periods?.some((period) => period.status === 'O');
}

/** Whether there is one to send: for the way to it, which only a registered farm has otherwise. */
export async function owesLastReturn() {
  const { mayHaveLeft } = await vatStanding();
  const told: Partial<VatAtHmrc> = {};
  if (mayHaveLeft) await askVat((part) => Object.assign(told, part));
  return isAwaited(told) === true;
}
