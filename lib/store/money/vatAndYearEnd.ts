import type { Db } from '@/lib/store/db';
import { metaOrNone } from '@/lib/store/meta';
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

export async function getVatScheme(open?: Db): Promise<VatScheme> {
  const stored = await metaOrNone('vatScheme', open);
  return VAT_SCHEMES.find(({ key }) => key === stored)?.key ?? 'registered';
}

/** The scheme that papers of a day count by: after a change those from before it keep theirs. */
export function schemeOn(day: string, now: VatScheme, before = ''): VatScheme {
  const ended = [...before.matchAll(/(\S+) (\S+)/g)].find(([, , end]) => day < end!);
  return VAT_SCHEMES.find(({ key }) => key === ended?.[1])?.key ?? now;
}

export const setVatScheme = (vatScheme: string, open?: Db) => saveBusiness({ vatScheme }, open);

/** "tax" for a year that runs with the tax year, else the month whose last day ends it, "01" to "12". */
export type YearEnd = string;

export async function getYearEnd(open?: Db): Promise<YearEnd> {
  const stored = await metaOrNone('yearEnd', open);
  return /^(0[1-9]|1[0-2])$/.test(stored) ? stored : 'tax';
}

export const setYearEnd = (yearEnd: YearEnd, open?: Db) => saveBusiness({ yearEnd }, open);
