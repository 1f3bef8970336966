import { schemeFor, templateFor, type Template } from '@/lib/base/documentStyle';
import { isObject } from '@/lib/base/json';
import { timeIn } from '@/lib/base/shape';
import { save, write, type Db } from '@/lib/store/db';
import { metasOrNone, setMeta, setMetaText } from '@/lib/store/meta';
import { BUSINESS_KEYS, type Setting } from '@/lib/store/settings';

/**
 * The business's own settings travel with every push as one block. Each is dated, and only when it changed: a new phone
 * that saves an e-mail must not blank the farm's VAT details.
 */
type BlockFields = { [Key in (typeof BUSINESS_KEYS)[number]]?: string };

/** `changedAt` says when each field was last changed or emptied; a block from elsewhere may lack it. */
export type BusinessSnapshot = { fields: BlockFields; updatedAt: string | null; changedAt?: BlockFields };

export const BUSINESS_TYPES = [
  { key: 'sole', label: 'Just me (sole trader)' },
  { key: 'partnership', label: 'A partnership' },
  { key: 'company', label: 'A limited company' },
] as const;

export type BusinessType = (typeof BUSINESS_TYPES)[number]['key'];
export type VatAccounting = 'standard' | 'cash';
export type BusinessProfile = { type: BusinessType | ''; vatAccounting: VatAccounting };

/** What invoices and other documents print of the business, each with the setting that holds it. */
const DETAILS = {
  tradingName: 'tradingName',
  email: 'businessEmail',
  address: 'holdingAddress',
  vatNumber: 'vatNumber',
  logo: 'businessLogo',
  colour: 'businessColour',
  banner: 'businessBanner',
  bankAccountName: 'bankAccountName',
  bankSortCode: 'bankSortCode',
  bankAccountNumber: 'bankAccountNumber',
  payTerms: 'payTerms',
  phone: 'businessPhone',
  template: 'invoiceTemplate',
  payDays: 'payDays',
} as const;
type Detail = keyof typeof DETAILS;

export type BusinessDetails = { [Member in Exclude<Detail, 'template'>]: string } & { template: Template };

export async function getBusinessProfile(open?: Db): Promise<BusinessProfile> {
  const { businessType, vatAccounting } = await businessSnapshot(open);
  const type = BUSINESS_TYPES.find(({ key }) => key === businessType)?.key ?? '';
  return { type, vatAccounting: vatAccounting === 'cash' ? 'cash' : 'standard' };
}

export const setBusinessProfile = ({ type, vatAccounting }: Partial<BusinessProfile>, open?: Db) =>
  saveBusiness({ businessType: type, vatAccounting }, open);

export async function getBusinessDetails(open?: Db): Promise<BusinessDetails> {
  const found = await metasOrNone([...Object.values(DETAILS), 'farmName'], open);
  const members = (Object.keys(DETAILS) as Detail[]).map((member) => [member, found[DETAILS[member]]]);
  const details = Object.fromEntries(members) as { [Member in Detail]: string };
  return {
    ...details,
    tradingName: details.tradingName || found.farmName,
    colour: schemeFor(details.colour).id,
    template: templateFor(details.template),
    payDays: details.payDays || '30',
  };
}

/** Stores the details that are given; one given empty is emptied. */
export const setBusinessDetails = (given: Partial<BusinessDetails>, open?: Db) =>
  saveBusiness(
    Object.fromEntries((Object.keys(DETAILS) as Detail[]).map((member) => [DETAILS[member], given[member]?.trim()])),
    open,
  );

/** Stores settings of the business, and dates those of the block that it changed. */
export const saveBusiness = (settings: { [Key in Setting]?: string }, open?: Db) =>
  save(async (db) => {
    const before = await businessForSync(db);
    for (const [key, text] of Object.entries(settings))
      if (text !== undefined) await setMetaText(key as Setting, text, db);
    await touchBusiness(db, before);
  }, open);

/** The block for the push, in one read so that fields and dates belong together. One never dated is older than any other. */
export async function businessForSync(open?: Db): Promise<Required<BusinessSnapshot>> {
  const found = await metasOrNone([...BUSINESS_KEYS, 'businessUpdatedAt', 'businessChangedAt'], open);
  const fields = setFields(found);
  const updatedAt = found.businessUpdatedAt || (Object.keys(fields).length ? NEVER : null);
  const changedAt = datesOf({ fields, updatedAt, changedAt: found.businessChangedAt ?? undefined });
  return { fields, updatedAt, changedAt };
}

const NEVER = new Date(0).toISOString();

/** When each field was last changed. In a block that doesn't say so, those that are set are as old as the block. */
const datesOf = ({ fields, updatedAt, changedAt }: BusinessSnapshot): BlockFields =>
  changedAt ?? Object.fromEntries(Object.keys(fields).map((key) => [key, updatedAt ?? NEVER]));

/** One block out of two that were changed apart: of each field the later change holds, and of two at one time theirs. */
export function settleBusiness(mine: BusinessSnapshot, theirs: BusinessSnapshot) {
  const [here, there] = [datesOf(mine), datesOf(theirs)];
  const fields: BlockFields = {};
  const changedAt: BlockFields = {};
  for (const key of BUSINESS_KEYS) {
    const isTheirs = (there[key] ?? '') >= (here[key] ?? '');
    fields[key] = (isTheirs ? theirs : mine).fields[key];
    changedAt[key] = (isTheirs ? there : here)[key];
  }
  const isNewer = (theirs.updatedAt ?? '') >= (mine.updatedAt ?? '');
  return { fields, updatedAt: (isNewer ? theirs : mine).updatedAt, changedAt };
}

/**
 * Settles the service host's block with this phone's. One that doesn't date its fields counts only when it is newer, or
 * as new and different.
 */
export const applyBusinessFromServer = (block: BusinessSnapshot | null | undefined, open?: Db) =>
  write(async (db) => {
    const mine = await businessForSync(db);
    const theirs = block && readBlock(block, mine);
    if (!theirs) return;
    const { changedAt } = theirs;
    if (!changedAt && mine.updatedAt && isOlder(theirs, mine)) return;
    const next = settleBusiness(mine, theirs);
    // What their block lacks is news to the farm; but in one without dates it may have been emptied, and stays here alone.
    const isNewsThere = !isSame(next.fields, theirs.fields) && (!!changedAt || mine.updatedAt === NEVER);
    if (isNewsThere) next.updatedAt = later(next.updatedAt);
    const isNewsHere = !isSame(next.fields, mine.fields);
    if (!isNewsHere && next.updatedAt === mine.updatedAt) return;
    for (const key of BUSINESS_KEYS)
      if (next.fields[key] !== mine.fields[key]) await setMeta(key, next.fields[key] ?? '', db);
    await stamp(db, next);
    if (isNewsHere || isNewsThere) db.changed();
  }, open);

const isSame = (one: BlockFields, other: BlockFields) => BUSINESS_KEYS.every((key) => one[key] === other[key]);

/** Whether a block without dates holds nothing that is newer. */
function isOlder(theirs: BusinessSnapshot, mine: BusinessSnapshot) {
  const adds = BUSINESS_KEYS.some((key) => theirs.fields[key] && theirs.fields[key] !== mine.fields[key]);
  return adds ? theirs.updatedAt! < mine.updatedAt! : theirs.updatedAt! <= mine.updatedAt!;
}

/** A block from outside. A field that doesn't read is as it is here, and no words pass for later than any time. */
function readBlock({ fields, updatedAt, changedAt }: BusinessSnapshot, mine: Required<BusinessSnapshot>) {
  const time = timeIn(updatedAt);
  if (!time || !isObject(fields ?? {})) return null;
  const odd = BUSINESS_KEYS.filter((key) => typeof (fields?.[key] ?? '') !== 'string');
  const ours = (block: BlockFields) => Object.fromEntries(odd.map((key) => [key, block[key]]));
  const dates = changedAt && setFields({ ...changedAt, ...ours(mine.changedAt) });
  return {
    fields: setFields({ ...fields, ...ours(mine.fields) }),
    updatedAt: time,
    changedAt: dates && Object.fromEntries(Object.entries(dates).filter(([, date]) => timeIn(date))),
  };
}

/** The block's fields that aren't empty, always in the same order. */
const setFields = (found: BlockFields): BlockFields =>
  Object.fromEntries(
    BUSINESS_KEYS.filter((key) => found[key] && typeof found[key] === 'string').map((key) => [key, found[key]]),
  );

const businessSnapshot = async (open?: Db) => setFields(await metasOrNone(BUSINESS_KEYS, open));

/** Now, or just after the time given: with a clock that is behind, this phone's change would lose to what it replaces. */
const later = (time: string | null) => new Date(Math.max(Date.now(), (Date.parse(time ?? '') || 0) + 1)).toISOString();

async function touchBusiness(db: Db, before: Required<BusinessSnapshot>) {
  const fields = await businessSnapshot(db);
  const changed = BUSINESS_KEYS.filter((key) => fields[key] !== before.fields[key]);
  if (!changed.length) return;
  const updatedAt = later(before.updatedAt);
  const dates = Object.fromEntries(changed.map((key) => [key, updatedAt]));
  await stamp(db, { fields, updatedAt, changedAt: { ...before.changedAt, ...dates } });
}

async function stamp(db: Db, { fields, updatedAt, changedAt }: Required<BusinessSnapshot>) {
  await setMeta('businessSnap', fields, db);
  await setMeta('businessUpdatedAt', updatedAt!, db);
  await setMeta('businessChangedAt', changedAt, db);
}
