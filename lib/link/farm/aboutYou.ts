import { setPack } from '@/lib/base/regions';
import { call } from '@/lib/link/call';
import { write } from '@/lib/store/db';
import { meta, metasOrNone, metaTexts, removeMeta, setMeta } from '@/lib/store/meta';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';

declare module '@/lib/link/actions' {
  interface SyncActions {
    aboutYou: { ask: { name: string; phone: string; joinCode?: string }; reply: object };
    setCountry: { ask: { region: string }; reply: object };
    setFarmTypes: { ask: { types: string }; reply: object };
  }
}

/** Who uses this phone, and where and what the farm is. */

export async function getAboutYou() {
  const { userName, userPhone } = await metasOrNone(['userName', 'userPhone']);
  return { name: userName, phone: userPhone };
}

/** Whether the farmer is still to be asked for a name and a number. */
export async function needsAboutYou(): Promise<boolean> {
  if (await meta('aboutYouAsked')) return false;
  const { name, phone } = await getAboutYou();
  return !name.trim() || !phone.trim();
}

export const skipAboutYou = () => setMeta('aboutYouAsked', true);

const oneLine = (text: string) => text.trim().replace(/\s+/g, ' ');

/** Stores the details that are given, and has them sent anew. The farm's documents get the number if they have none. */
export async function saveAboutYou(name: string, phone: string) {
  const given = { userName: oneLine(name), userPhone: oneLine(phone) };
  await write(async (db) => {
    if (given.userName) await setMeta('userName', given.userName, db);
    if (given.userPhone) await setMeta('userPhone', given.userPhone, db);
    await setMeta('aboutYouAsked', true, db);
    await removeMeta('aboutYouSentFor', db);
  });
  if (given.userPhone) await fillBusinessPhone(given.userPhone).catch(() => {});
  flushAboutYou().catch(() => {});
}

const fillBusinessPhone = (phone: string) =>
  write(async (db) => {
    const business = await getBusinessDetails(db);
    if (!business.phone.trim()) await setBusinessDetails({ phone }, db);
  });

/** Sends the name and the number, once for each farm code and once before there is one; says whether it sent any. */
export async function sendAboutYou(): Promise<boolean> {
  let sent = false;
  // What changed while it was on its way goes after it.
  while (true) {
    const keys = ['userName', 'userPhone', 'farmCode', 'aboutYouSentFor'] as const;
    const { userName, userPhone, farmCode = '', aboutYouSentFor } = await metaTexts(keys);
    if (!userName || !userPhone || aboutYouSentFor === farmCode) return sent;
    const joinCode = farmCode || undefined;
    await call({ action: 'aboutYou', name: userName, phone: userPhone, ...(joinCode && { joinCode }) });
    sent = true;
    await write(async (db) => {
      const now = await metaTexts(keys, db);
      if (now.userName === userName && now.userPhone === userPhone) await setMeta('aboutYouSentFor', farmCode, db);
    });
  }
}

let sending: Promise<boolean> | undefined;

/** The same, one at a time: whoever asks meanwhile gets the outcome of the one under way. */
export const flushAboutYou = () => (sending ??= sendAboutYou().finally(() => (sending = undefined)));

export const getRegion = () => meta('region');

/** Brings the rules of the farm's region into force. */
export const loadRegion = async () => setPack((await getRegion()) || 'GB-ENG');

export async function saveRegion(region: string) {
  await setMeta('region', region);
  setPack(region);
  sendRegion(region).catch(() => {});
}

export const sendRegion = async (region: string) => void (await call({ action: 'setCountry', region }));

export const FARM_TYPES = [
  { key: 'dairy', label: 'Dairy' },
  { key: 'beef', label: 'Beef' },
  { key: 'sheep', label: 'Sheep' },
  { key: 'arable', label: 'Arable' },
  { key: 'roots', label: 'Potatoes & roots' },
  { key: 'veg', label: 'Veg & fruit' },
  { key: 'pigs', label: 'Pigs' },
  { key: 'poultry', label: 'Poultry' },
  { key: 'hill', label: 'Hill & moor' },
] as const;

export const getFarmTypes = async () => (await meta('farmTypes')).split(',').filter(Boolean);

export async function saveFarmTypes(types: readonly string[]) {
  await setMeta('farmTypes', types.join(','));
  sendFarmTypes(types).catch(() => {});
}

export const sendFarmTypes = async (types: readonly string[]) =>
  void (await call({ action: 'setFarmTypes', types: types.join(',') }));
