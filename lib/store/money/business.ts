import { schemeFor, templateFor, type Template } from '@/lib/base/documentStyle';
import { save, write, type Db } from '@/lib/store/db';
import { meta, metasOrNone, setMeta, setMetaText } from '@/lib/store/meta';
import { BUSINESS_KEYS, type Setting } from '@/lib/store/settings';

/**
 * The business's own settings travel with every push as one block, and the newer block wins on the farm's other phones.
 * So the block is dated, and only when it changed: a new phone that saves an e-mail must not blank the farm's VAT details.
 */
type BlockFields = { [Key in (typeof BUSINESS_KEYS)[number]]?: string };

/** `changedAt` says when each field was last changed or emptied; a block of another program may lack it. */
export type BusinessSnapshot = { fields: BlockFields; updatedAt: string | null; changedAt?: BlockFields };

export type BusinessType = 'sole' | 'partnership' | 'company';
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
  const isType = businessType === 'sole' || businessType === 'partnership' || businessType === 'company';
  return { type: isType ? businessType : '', vatAccounting: vatAccounting === 'cash' ? 'cash' : 'standard' };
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

/** Stores settings of the business, and dates the block if that changed it. */
export const saveBusiness = (settings: { [Key in Setting]?: string }, open?: Db) =>
  save(async (db) => {
    const before = await businessForSync(db);
    for (const [key, text] of Object.entries(settings))
      if (text !== undefined) await setMetaText(key as Setting, text, db);
    await touchBusiness(db, before);
  }, open);

/** The block for the push, in one read so that fields and date belong together. One never dated is older than any other. */
export async function businessForSync(open?: Db): Promise<BusinessSnapshot> {
  const found = await metasOrNone([...BUSINESS_KEYS, 'businessUpdatedAt', 'businessChangedAt'], open);
  const fields = setFields(found);
  const never = Object.keys(fields).length ? NEVER : null;
  const block = { fields, updatedAt: found.businessUpdatedAt || never };
  return found.businessChangedAt ? { ...block, changedAt: found.businessChangedAt } : block;
}

const NEVER = new Date(0).toISOString();

/** When each field was last changed; in a block that doesn't say so, all that are set are as old as the block. */
const datesOf = ({ fields, updatedAt, changedAt }: BusinessSnapshot): BlockFields =>
  changedAt ?? Object.fromEntries(Object.keys(fields).map((key) => [key, updatedAt ?? NEVER]));

/** Of each field the later change holds, and of two at one time theirs. What an undated block leaves empty stays. */
export function settleBusiness(mine: BusinessSnapshot, theirs: BusinessSnapshot) {
  const [here, there] = [datesOf(mine), datesOf(theirs)];
  const fields: BlockFields = {};
  const changedAt: BlockFields = {};
  for (const key of BUSINESS_KEYS) {
    const isTheirs = theirs.changedAt ? (there[key] ?? '') >= (here[key] ?? '') : !!theirs.fields[key];
    fields[key] = (isTheirs ? theirs : mine).fields[key];
    changedAt[key] = (isTheirs ? there : here)[key];
  }
  return { fields, changedAt };
}

/**
 * Settles the service host's block with this phone's: of each field the later change holds, and of two at one time the
 * service host's. A block that doesn't date its fields is taken over as a whole when it is newer, and what it leaves
 * empty stays as it is here.
 */
export const applyBusinessFromServer = (block: BusinessSnapshot | null | undefined, open?: Db) =>
  write(async (db) => {
    if (!block?.updatedAt) return;
    const mine = await businessForSync(db);
    const theirs = { ...block, fields: setFields(block.fields ?? {}) };
    const isNewer =
      mine.updatedAt! <= theirs.updatedAt! && (mine.updatedAt !== theirs.updatedAt || !holds(mine, theirs));
    if (!theirs.changedAt && mine.updatedAt && !isNewer) return;
    const there = datesOf(theirs);
    const { fields, changedAt } = settleBusiness(mine, theirs);
    const isSame = (one: BlockFields, other: BlockFields) => BUSINESS_KEYS.every((key) => one[key] === other[key]);
    const isNews = !isSame(fields, mine.fields);
    const isWhole = isSame(fields, theirs.fields) && isSame(changedAt, there);
    const lacks = !isWhole && (!!theirs.changedAt || mine.updatedAt === NEVER);
    const updatedAt = lacks ? later(theirs.updatedAt!, mine.updatedAt) : theirs.updatedAt!;
    if (!isNews && updatedAt === mine.updatedAt) return;
    for (const key of BUSINESS_KEYS) if (fields[key] !== mine.fields[key]) await setMeta(key, fields[key] ?? '', db);
    await stamp(db, fields, updatedAt, changedAt);
    if (isNews || lacks) db.changed();
  }, open);

const holds = (one: BusinessSnapshot, other: BusinessSnapshot) =>
  BUSINESS_KEYS.every((key) => !other.fields[key] || other.fields[key] === one.fields[key]);

/** The block's fields that aren't empty, always in the same order. */
const setFields = (found: BlockFields): BlockFields =>
  Object.fromEntries(
    BUSINESS_KEYS.filter((key) => found[key] && typeof found[key] === 'string').map((key) => [key, found[key]]),
  );

const businessSnapshot = async (open?: Db) => setFields(await metasOrNone(BUSINESS_KEYS, open));

/** Later than the stamps it replaces even when this phone's clock is behind, or the change would lose to them. */
const later = (...stamps: (string | null)[]) =>
  new Date(Math.max(Date.now(), ...stamps.map((stamp) => (Date.parse(stamp ?? '') || 0) + 1))).toISOString();

async function touchBusiness(db: Db, before: BusinessSnapshot) {
  const after = await businessSnapshot(db);
  const changed = BUSINESS_KEYS.filter((key) => after[key] !== before.fields[key]);
  if (!changed.length) return;
  const now = later(await meta('businessUpdatedAt', db));
  await stamp(db, after, now, { ...datesOf(before), ...Object.fromEntries(changed.map((key) => [key, now])) });
}

async function stamp(db: Db, fields: BlockFields, updatedAt: string, changedAt: BlockFields) {
  await setMeta('businessSnap', fields, db);
  await setMeta('businessUpdatedAt', updatedAt, db);
  await setMeta('businessChangedAt', changedAt, db);
}
