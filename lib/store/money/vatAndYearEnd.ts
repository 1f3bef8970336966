import { addDays, isDay } from '@/lib/base/days';
import type { Db } from '@/lib/store/db';
import { metaOrNone, metasOrNone } from '@/lib/store/meta';
import { saveBusiness } from './business';

export const VAT_SCHEMES = [
  {
    key: 'registered',
    label: 'VAT registered',
    defaultPct: 20,
    hint: '20% on most things. Change it on any line — feed and straw are zero.',
  },
  {
    key: 'flat',
    label: 'Flat Rate Scheme',
    defaultPct: 4,
    hint: "The 4% flat-rate addition goes on for VAT-registered customers. It isn't VAT and you don't pay it over.",
  },
  { key: 'none', label: 'Not registered', defaultPct: 0, hint: 'No VAT on anything. The VAT boxes disappear.' },
] as const;

export type VatScheme = (typeof VAT_SCHEMES)[number]['key'];

/** The farm's VAT scheme, and with it the setting `vatBefore` on those that it had before. */
export type VatSchemes = { scheme: VatScheme; vatBefore?: string };

export async function getVatSchemes(open?: Db): Promise<VatSchemes> {
  const { vatScheme, vatBefore } = await metasOrNone(['vatScheme', 'vatBefore'], open);
  return { scheme: vatSchemeIn(vatScheme), vatBefore };
}

export const getVatScheme = async (open?: Db) => (await getVatSchemes(open)).scheme;

export const vatSchemeIn = (stored?: string): VatScheme =>
  VAT_SCHEMES.find(({ key }) => key === stored)?.key ?? 'registered';

/** A time in which the farm had one VAT scheme: its first and its last day. */
export type VatTime = { scheme: VatScheme; from: string; to: string };

/**
 * The farm's VAT schemes one after the other. Papers count by the scheme of their own day, so those from before a change
 * stay as they were; a farm without `vatBefore` has one scheme for all days. One picked by mistake and put back the same
 * day leaves no trace.
 */
export function vatTimes({ scheme, vatBefore = '' }: VatSchemes): VatTime[] {
  const times: VatTime[] = [];
  let from = '';
  const add = (scheme: VatScheme, to: string) => {
    const last = times.at(-1);
    if (last?.scheme === scheme) last.to = to;
    else if (from <= to) times.push({ scheme, from, to });
  };
  for (const [, ended, next] of vatBefore.matchAll(/(\w+) (\S+)/g)) {
    if (!isDay(next)) continue;
    add(vatSchemeIn(ended), addDays(next, -1));
    from = next;
  }
  add(scheme, '9999-12-31');
  return times;
}

export const schemeOn = (day: string, times: readonly VatTime[]) => times.find(({ to }) => day <= to)!.scheme;

export const setVatScheme = (vatScheme: string, open?: Db) => saveBusiness({ vatScheme }, open);

/** "tax" for a year that runs with the tax year, else the month whose last day ends it, "01" to "12". */
export type YearEnd = string;

export async function getYearEnd(open?: Db): Promise<YearEnd> {
  const stored = await metaOrNone('yearEnd', open);
  return /^(0[1-9]|1[0-2])$/.test(stored) ? stored : 'tax';
}

export const setYearEnd = (yearEnd: YearEnd, open?: Db) => saveBusiness({ yearEnd }, open);
