import type { Asker, Host } from '../host';
import { todayOf } from '../play';
import { refuse } from './actions';
import { filed } from './itsaFilings';
import { linkOf } from './signIn';
import { taxYears } from './taxYears';

export const ninoOf = (host: Host, farm: string) => filed(host, farm, '', 'nino')?.body ?? '';

/** The tax years of a farm that has done all that HMRC asks first. */
export function yearsOf(host: Host, { farm }: Asker) {
  const { hasItsa, since } = linkOf(host, farm);
  if (!ninoOf(host, farm)) throw refuse('no_nino', 'Add your National Insurance number first.', 409);
  if (!hasItsa || !since) throw refuse('not_connected', 'Sign in to HMRC for Income Tax first.', 409);
  return taxYears(since, todayOf(host));
}

export function yearOf(host: Host, from: Asker, taxYear: string) {
  const year = yearsOf(host, from).find((one) => one.taxYear === taxYear);
  if (!year) throw refuse('no_year', "HMRC doesn't expect anything from you for that tax year.", 404);
  return year;
}

export function yearOver(host: Host, from: Asker, taxYear: string) {
  const year = yearOf(host, from, taxYear);
  if (year.end >= todayOf(host)) throw refuse('not_over', `That can go after the tax year has ended.`);
  return year;
}
