/** What the part of an address after its @ sign begins with, and whose mail that is. */
const PROVIDER_DOMAINS = [
  [['yahoo', 'ymail', 'rocketmail'], 'Yahoo'],
  [['aol', 'aim'], 'AOL'],
  [['btinternet', 'btopenworld', 'talk21'], 'BT'],
  [['icloud', 'me', 'mac'], 'iCloud'],
  [['virginmedia', 'virgin', 'blueyonder', 'ntlworld'], 'Virgin Media'],
  [['talktalk', 'tiscali'], 'TalkTalk'],
  [['gmx'], 'GMX'],
] as const;

/** The first of the rows that names the domain of an address. */
export const byDomain = <Name>(rows: readonly (readonly [readonly string[], Name])[], account?: string | null) => {
  const domain = (account ?? '').toLowerCase().split('@')[1] ?? '';
  return rows.find(([words]) => words.some((word) => domain.startsWith(`${word}.`)))?.[1];
};

/** What the farmer calls a mailbox. */
export function providerName(provider: string, account?: string | null) {
  if (provider === 'gmail') return 'Gmail';
  if (provider === 'outlook') return 'Outlook';
  return byDomain(PROVIDER_DOMAINS, account) ?? 'Email';
}
