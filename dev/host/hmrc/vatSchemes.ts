import { addDays } from '@/lib/base/days';
import { vatSchemeIn, vatTimes, type VatSchemes } from '@/lib/store/money/vatAndYearEnd';
import { first, type Host } from '../host';
import { businessOf, changedOn } from './actions';

/** The farm's VAT schemes, as its phones sent them. */
export function schemesOf(host: Host, farm: string): VatSchemes {
  const sql = "SELECT value FROM settings WHERE farm = ? AND key = 'vatBefore'";
  const vatBefore = first<{ value: string | null }>(host.db, sql, farm)?.value ?? '';
  return { scheme: vatSchemeIn(businessOf(host, farm).vatScheme), vatBefore };
}

/** When it was VAT registered. One that left VAT and has no day for it did so when its scheme was changed last. */
export function registeredTimes(host: Host, farm: string) {
  const { scheme, vatBefore } = schemesOf(host, farm);
  const changed = scheme !== 'registered' && changedOn(host, farm, 'vatScheme');
  const left = changed ? `registered ${addDays(changed, 1)}` : '';
  return vatTimes({ scheme, vatBefore: vatBefore || left }).filter((time) => time.scheme === 'registered');
}
