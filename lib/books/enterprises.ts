import { deleteEnterprise, listEnterprises, type EnterpriseRecord } from '@/lib/store/money/enterprises';

/** Offered by name where an enterprise is added. */
export const COMMON_ENTERPRISES = [
  'Beef',
  'Suckler herd',
  'Dairy',
  'Sheep',
  'Arable',
  'Grassland',
  'Contracting',
  'Pigs',
  'Poultry',
  'Haulage',
  'Holiday lets',
  'Diversification',
] as const;

const MOST = 6;

/** What can be added for what was typed so far: the common names that fit and, where it is none of them, the text itself. */
export function enterprisesToOffer(typed: string, there: readonly Pick<EnterpriseRecord, 'name'>[]) {
  const text = typed.trim().toLowerCase();
  const names = new Set(there.map(({ name }) => name.toLowerCase()));
  const isKnown = names.has(text) || COMMON_ENTERPRISES.some((name) => name.toLowerCase() === text);
  return {
    common: COMMON_ENTERPRISES.filter(
      (name) => name.toLowerCase().includes(text) && !names.has(name.toLowerCase()),
    ).slice(0, MOST),
    own: text && !isKnown ? typed.trim() : null,
  };
}

/** Takes the enterprise of that name away, unless another phone has done it already. */
export async function takeAwayEnterprise(name: string) {
  const enterprise = (await listEnterprises()).find((one) => one.name === name);
  if (enterprise) await deleteEnterprise(enterprise);
}
