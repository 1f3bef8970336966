import { isDay } from '@/lib/base/days';
import { readJson, readList } from '@/lib/base/json';
import { timeIn } from '@/lib/base/shape';

/**
 * Every setting, a line for each. **To add one, write its line under the heading that says whose it is**, with what it
 * holds; `meta` and `setMeta` then take it. The file and other phones keep it as text, so a kind can't be changed later
 * unless the old texts still read.
 */

const kind = <Value>(read: (text: string) => Value, write: (value: NonNullable<Value>) => string = String) => ({
  read,
  write,
});
const orNull = (value: number) => (Number.isFinite(value) ? value : null);

// What a setting can hold. One that isn't set, or whose text doesn't read as its kind, is '', null, false or [].
const text = kind((stored) => stored);
const number = kind((stored) => orNull(parseFloat(stored)));
const whole = kind((stored) => orNull(parseInt(stored, 10)));
const yesNo = kind(
  (stored) => stored === '1',
  (yes) => (yes ? '1' : '0'),
);
const day = kind((stored) => (isDay(stored) ? stored : null));
const time = kind((stored) => timeIn(stored) ?? ''); // ISO-8601 UTC, compared as it is
const texts = kind((stored) => readList(stored).filter((entry) => typeof entry === 'string'), JSON.stringify);
const list = kind((stored) => readList<unknown>(stored), JSON.stringify); // its reader says of what
const object = kind((stored) => {
  const value = readJson(stored);
  return value instanceof Object && !Array.isArray(value) ? (value as Record<string, unknown>) : null;
}, JSON.stringify); // likewise

/** The farm's: they follow it across its phones, and travel in this order. */
const FARM = {
  // cattle ages and moves
  finishAgeFemale: whole,
  finishAgeMale: whole,
  finishAgeMonths: whole, // one age for both, from older versions: only ever read
  weanWeeks: whole,
  storeMonths: whole,
  heiferFinish: text,
  steerFinish: text,
  weanMove: text,
  storeMove: text,
  // the holding
  farmName: text,
  cph: text,
  keeperName: text,
  holdingAddress: text,
  // farm facts
  dairy: yesNo,
  farmAssured: yesNo,
  lastHerdCheck: day,
  grassFactor: number,
  // the fallen-stock collector
  collectorName: text,
  collectorPhone: text,
  // staff
  payday: whole,
  hiddenWorkers: texts,
  archivedWorkers: texts,
  // invoices and bank
  businessEmail: text,
  businessPhone: text,
  businessColour: text,
  businessLogo: text, // a picture
  businessBanner: text, // a picture
  invoiceTemplate: text,
  bankAccountName: text,
  bankSortCode: text,
  bankAccountNumber: text,
  payTerms: text,
  payDays: text,
  // the books and the land
  dupsNotDups: texts,
  vatBefore: text, // the VAT schemes before today's, each with the next one's first day: "none 2024-04-01 registered 2026-09-14"
  areaUnit: text,
};

/** The business's: they too are on all the farm's phones, but travel with the records, each dated. */
const BUSINESS = {
  businessType: text,
  vatScheme: text,
  vatAccounting: text,
  vatNumber: text,
  yearEnd: text,
  tradingName: text,
};

/** This phone's, about the farm that it is on: they go when it joins another one. */
const PHONE_AND_FARM = {
  farmCode: text,
  joining: text, // the code of the farm that a change of farm was cut off on its way to
  closedFarm: text, // the code of this phone's farm, once it was closed on another phone
  newcomer: yesNo, // joined the farm and hasn't taken over its settings yet
  arrival: text, // how the farm's first records come, until they have: see arrival.ts
  farmTypes: text,
  filingManagedByUs: yesNo,
  ctsBirths: list,
  agentFormSentAt: day, // when the form that makes us the farm's agent went to BCMS
  ctwsLookedAt: time,
  uploadFile: texts, // the reports in the last file made for the cattle register, by their ids
  invoiceSeq: whole,
  invoiceUnderWay: object, // one that may have gone out and isn't recorded: see lib/money/invoice/invoiceSending.ts
  suppliersAsked: object,
  businessSnap: object,
  businessUpdatedAt: time,
  businessChangedAt: object,
  ledgerConnected: list,
  ledgerPaidAt: time,
  billAddress: text,
  workerCode: text,
  pendingRef: text,
  referrals: object,
  supportLastSeen: time,
  aboutYouSentFor: text,
  tovoChat: list,
  tovoAsked: text, // the question that the assistant is at work on
  'tovo:look': object,
  snoozed_reminders: list,
  handledPresses: texts,
  weighing: object, // the weights that aren't saved yet, and where tags are read: see lib/weighing/session/keptWeights.ts
  photosTooLarge: texts, // the files of which the farmer was told that they stay on this phone
};

/** What the land's look-ups brought. Who shows it asks for it, so a change of one is no news for an open screen. */
const LOOKED_UP = {
  'land:facts': object,
  'space:true': object, // the last photo from space
  'space:green': object,
  'space:fieldGreen': object,
  weather: object,
};

/** What a sync run notes for itself. Every run writes these, so a change of one is no news for an open screen. */
const RUN = {
  lastSync: time,
  pullTaken: whole,
  settingsSnap: object,
  settingsSince: text, // by the service host's clock
};

/** This phone's, or of the person who holds it: they stay when it joins another farm. */
const PHONE = {
  deviceKey: text,
  userName: text,
  userPhone: text,
  aboutYouAsked: yesNo,
  region: text,
  pushTokenSent: text,
  referralAsked: text,
  hmrcDeviceId: text,
  role: text,
  workerName: text,
  workerFarm: text,
  booking: object, // a worker's hours that aren't known to be with the farm: see lib/staff/putDown.ts
  booked: object, // those that are, or may be, until the farm's list has shown that they are there once at most
  wandOkAt: time,
  scaleDevice: text,
  mapColourBy: text,
};

export const SETTINGS = { ...FARM, ...BUSINESS, ...PHONE_AND_FARM, ...LOOKED_UP, ...RUN, ...PHONE };
export type Setting = keyof typeof SETTINGS;
export type SettingValue<Key extends Setting> = ReturnType<(typeof SETTINGS)[Key]['read']>;

const keysOf = <Key extends Setting>(settings: Record<Key, unknown>) => Object.keys(settings) as Key[];

export const SETTING_KEYS = keysOf(FARM);
/** Those of the farm's that hold a list, to which each phone adds and from which each takes out. */
export const FARM_LISTS = SETTING_KEYS.filter((key) => (FARM[key] as unknown) === texts);
export const BUSINESS_KEYS = keysOf(BUSINESS);
export const RUN_NOTES = keysOf(RUN);
export type LookedUp = keyof typeof LOOKED_UP;
/** Those that are stored without open screens reading anew. The screens that change the last two show it already. */
export const QUIET: readonly Setting[] = [...RUN_NOTES, ...keysOf(LOOKED_UP), 'mapColourBy', 'weighing'];
export const OWN_SETTINGS = keysOf(PHONE);
