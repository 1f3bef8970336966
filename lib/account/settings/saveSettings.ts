import { todayHere } from '@/lib/base/days';
import { setPack } from '@/lib/base/regions';
import { sendRegion } from '@/lib/link/farm/aboutYou';
import { startInvoicesAt } from '@/lib/money/invoice/invoiceNumber';
import { save, type Db } from '@/lib/store/db';
import { setAreaUnitNow } from '@/lib/store/land/areaUnit';
import { metasOrNone, setMeta } from '@/lib/store/meta';
import { saveBusiness } from '@/lib/store/money/business';
import { getVatSchemes } from '@/lib/store/money/vatAndYearEnd';
import { setPayday } from '@/lib/store/staff/workers';
import type { SettingsEdits } from './farmSettings';

/** The whole number above 0 that a text begins with. */
function count(typed = '') {
  const number = parseInt(typed, 10);
  return number > 0 ? String(number) : undefined;
}

/** What was changed, as it is stored. A number that doesn't read changes nothing; neither does one of the finishing ages. */
function textsToStore({ nextInvoice, farmAssured, payDays, ...edits }: SettingsEdits) {
  const { weanWeeks, storeMonths, finishAgeFemale, finishAgeMale, ...plain } = edits;
  const agesRead = [finishAgeFemale, finishAgeMale].every((age) => age === undefined || count(age));
  return {
    ...Object.fromEntries(Object.entries(plain).map(([key, text]) => [key, text.trim()])),
    weanWeeks: count(weanWeeks),
    storeMonths: count(storeMonths),
    ...(agesRead && { finishAgeFemale: count(finishAgeFemale), finishAgeMale: count(finishAgeMale) }),
    payDays: payDays === undefined ? undefined : (count(payDays) ?? '30'),
    farmAssured: farmAssured === undefined ? undefined : farmAssured ? '1' : '0',
  };
}

/** Whether invoices go by the farm's name, so that they are to take its new one. */
async function isTradingAsFarm(db: Db) {
  const { tradingName, farmName } = await metasOrNone(['tradingName', 'farmName'], db);
  return !!tradingName && tradingName === farmName;
}

/**
 * Stores only what the farmer changed: all else may have been changed on another phone meanwhile. A new VAT scheme holds
 * for papers of all days or, where it is new `fromToday`, for those from today on.
 */
export async function saveFarmSettings(edits: SettingsEdits, { fromToday = false } = {}) {
  const { farmName, tradingName, region, areaUnit, nextInvoice, vatScheme } = edits;
  await save(async (db) => {
    const { scheme, vatBefore } = await getVatSchemes(db);
    if (vatScheme && vatScheme !== scheme)
      await setMeta('vatBefore', fromToday ? `${vatBefore} ${scheme} ${todayHere()}`.trim() : '', db);
    const renamed = farmName !== undefined && tradingName === undefined && (await isTradingAsFarm(db));
    await saveBusiness({ ...textsToStore(edits), ...(renamed && { tradingName: farmName.trim() }) }, db);
    if (nextInvoice) await startInvoicesAt(parseInt(nextInvoice, 10), db);
  });
  if (areaUnit) setAreaUnitNow(areaUnit);
  if (!region) return;
  setPack(region);
  sendRegion(region).catch(() => {});
}

/** Stores the pay day as it is typed: blank turns it off, and what is no day of a month changes nothing. */
export async function savePayday(typed: string) {
  const day = parseInt(typed, 10);
  if (day >= 1 && day <= 31) await setPayday(day);
  else if (!typed.trim()) await setPayday(0);
}
