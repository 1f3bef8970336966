import { schemeFor, templateFor, type Template } from '@/lib/base/documentStyle';
import { save, write, type Db } from './db';
import { nowIso } from './ids';
import { getMetaValue, getMetaValues, setMeta } from './meta';

/**
 * Six settings travel with every push as one block, and the newer block wins on the farm's other phones. So the block
 * is dated, and only when it changed: a new phone that saves an e-mail must not blank the farm's VAT details.
 */
const BLOCK = ['businessType', 'vatScheme', 'vatAccounting', 'vatNumber', 'yearEnd', 'tradingName'] as const;
type BlockFields = { [Key in (typeof BLOCK)[number]]?: string };

export type BusinessSnapshot = { fields: BlockFields; updatedAt: string | null };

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
  const found = await getMetaValues([...Object.values(DETAILS), 'farmName'], open);
  const members = (Object.keys(DETAILS) as Detail[]).map((member) => [member, found[DETAILS[member]] ?? '']);
  const details = Object.fromEntries(members) as { [Member in Detail]: string };
  return {
    ...details,
    tradingName: details.tradingName || found.farmName || '',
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
export const saveBusiness = (settings: { [key: string]: string | undefined }, open?: Db) =>
  save(async (db) => {
    const before = JSON.stringify(await businessSnapshot(db));
    for (const [key, value] of Object.entries(settings)) if (value !== undefined) await setMeta(db, key, value);
    await touchBusiness(db, before);
  }, open);

/** The block for the push, in one read so that fields and date belong together. One never dated is older than any other. */
export async function businessForSync(open?: Db): Promise<BusinessSnapshot> {
  const found = await getMetaValues([...BLOCK, 'businessUpdatedAt'], open);
  const fields = setFields(found);
  const never = Object.keys(fields).length ? new Date(0).toISOString() : null;
  return { fields, updatedAt: found.businessUpdatedAt ?? never };
}

/**
 * Takes over the service host's block when it is newer; what that leaves empty stays as it is here. Of two with one date
 * the service host's holds, so that all phones agree. Details that were never dated, as a phone brings them to a farm
 * that it joins, fill what the farm lacks.
 */
export const applyBusinessFromServer = (block: BusinessSnapshot | null | undefined, open?: Db) =>
  write(async (db) => {
    if (!block?.updatedAt) return;
    const { fields, updatedAt } = await businessForSync(db);
    const theirs = setFields(block.fields ?? {});
    const isSame = BLOCK.every((key) => !theirs[key] || theirs[key] === fields[key]);
    if (updatedAt && (isSame ? updatedAt >= block.updatedAt : updatedAt > block.updatedAt)) return;
    const isDated = await getMetaValue('businessUpdatedAt', db);
    for (const [key, value] of Object.entries(theirs)) await setMeta(db, key, value);
    await stamp(db, JSON.stringify(await businessSnapshot(db)), block.updatedAt);
    if (!isDated) await touchBusiness(db, JSON.stringify(theirs));
    db.changed();
  }, open);

/** The block's fields that aren't empty, always in the same order. */
const setFields = (found: BlockFields): BlockFields =>
  Object.fromEntries(BLOCK.filter((key) => found[key]).map((key) => [key, found[key]]));

const businessSnapshot = async (open?: Db) => setFields(await getMetaValues(BLOCK, open));

async function touchBusiness(db: Db, before: string) {
  const after = JSON.stringify(await businessSnapshot(db));
  if (after === before) return;
  // Later than the stamp it replaces even when this phone's clock is behind, or the change would lose to it.
  const last = Date.parse((await getMetaValue('businessUpdatedAt', db)) ?? '');
  const next = last >= Date.now() ? new Date(last + 1).toISOString() : nowIso();
  await stamp(db, after, next);
}

async function stamp(db: Db, fields: string, updatedAt: string) {
  await setMeta(db, 'businessSnap', fields);
  await setMeta(db, 'businessUpdatedAt', updatedAt);
}
