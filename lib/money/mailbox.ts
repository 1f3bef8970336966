/** One of the farm's mailboxes, in which the service host looks for bills. */
export type MailboxLink = {
  /** "gmail", "outlook", or "imap" where it was linked by address and password. */
  provider: string;
  account: string;
  /** "ok", or "reconnect" once it must be linked again. */
  status: string;
};

export type MailboxScan = {
  /** How many bills this look has found. */
  filed?: number;
  links?: MailboxLink[];
};

/** Has the service host look for new bills. No mailbox can be linked yet, so there is none to look through. */
export const scanMailboxes = async (_force = false): Promise<MailboxScan> => ({ filed: 0, links: [] });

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

/** What the farmer calls a mailbox. */
export function providerName(provider: string, account?: string | null) {
  if (provider === 'gmail') return 'Gmail';
  if (provider === 'outlook') return 'Outlook';
  const domain = (account ?? '').toLowerCase().split('@')[1] ?? '';
  const found = PROVIDER_DOMAINS.find(([words]) => words.some((word) => domain.startsWith(`${word}.`)));
  return found?.[1] ?? 'Email';
}
