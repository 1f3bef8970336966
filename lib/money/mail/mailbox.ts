import { returned } from '@/lib/base/returned';
import { listIn, maybe, numberIn, shape, textIn, timeIn, wordsIn, yesNoIn, type Reader } from '@/lib/base/shape';
import { watched } from '@/lib/base/watched';
import { signIn } from '@/lib/device/links';
import { ask } from '@/lib/link/ask';
import { getFarmCode } from '@/lib/link/call';
import { isOffline, Refused, understood } from '@/lib/link/failures';
import { farmsJoined } from '@/lib/link/farm/farm';
import { fetchEmailedBills } from '@/lib/link/papers/emailedBills';

/** One of the farm's mailboxes, in which the service host looks for bills. */
export type MailboxLink = {
  /** "gmail", "outlook", or "imap" where it was linked by address and password. */
  provider: string;
  account: string;
  /** "ok", or "reconnect" once it must be linked again. */
  status: string;
  /** The first look through it is finished. */
  caughtUp?: boolean;
  lastScanAt?: string | null;
  /** How many bills were found in it so far. */
  filed?: number;
};

/** The ways of linking a mailbox that the service host offers. */
export const MAIL_KINDS = ['gmail', 'outlook', 'imap'] as const;
export type MailKind = (typeof MAIL_KINDS)[number];
type MailLinks = { links: MailboxLink[]; ready: Partial<Record<MailKind, boolean>> };

export type MailboxScan = {
  /** How many bills this look has found. */
  filed?: number;
  /** Another look is worth asking for. */
  more?: boolean;
  links?: MailboxLink[];
};

/** A mail that was looked at and not filed. */
export type PassedMail = {
  provider: string;
  account: string;
  id: string;
  sender: string;
  subject: string;
  /** A key of PASSED_WHY, or another word. */
  reason: string;
};

/** The mail server of an address. */
export type MailServer = { key: string; label: string; appPassword?: boolean };

const IMAP_ERRORS = ['login_failed', 'too_many', 'not_supported', 'not_ready', 'server'] as const;

type Login = { email: string; password: string };

/** What is asked of the farm's mailboxes, by action. */
export type MailActions = {
  links: { ask: object; reply: Partial<MailLinks> };
  /** `url` is the sign-in page, which ends at `returnUrl`. */
  connect: { ask: { provider: string; hint?: string }; reply: { url?: string; returnUrl?: string } };
  disconnect: { ask: { provider: string; account: string }; reply: { links?: MailboxLink[] } };
  scan: { ask: { force: boolean }; reply: MailboxScan };
  imapServer: { ask: { email: string }; reply: { server?: MailServer | null } };
  connectImap: {
    ask: Login;
    reply: { ok?: boolean; account?: string; links?: MailboxLink[]; appPassword?: boolean };
  };
  passed: { ask: object; reply: { passed?: PassedMail[] } };
  fileThis: {
    ask: Pick<PassedMail, 'provider' | 'account' | 'id'>;
    reply: { filed?: number; failed?: number };
  };
};
type MailAction = keyof MailActions;

export type MailboxRequest<A extends MailAction = MailAction> = {
  ask: { mode: 'mailbox'; action: A } & MailActions[A]['ask'];
  reply: MailActions[A]['reply'];
};

const linksIn: Reader<MailboxLink[]> = listIn(
  shape(
    { provider: textIn, account: textIn, status: textIn },
    { caughtUp: yesNoIn, lastScanAt: timeIn, filed: numberIn },
  ),
);
const passedIn: Reader<PassedMail[]> = listIn(
  shape({ provider: textIn, account: textIn, id: textIn, sender: wordsIn, subject: wordsIn, reason: wordsIn }),
);

/** How each reply is read. */
const READ: { [A in MailAction]: Reader<MailActions[A]['reply'] & { error?: string }> } = {
  links: shape({
    links: maybe(linksIn, []),
    ready: maybe(shape({}, { gmail: yesNoIn, outlook: yesNoIn, imap: yesNoIn }), {}),
  }),
  connect: shape({}, { url: textIn, returnUrl: textIn }),
  disconnect: shape({ links: maybe(linksIn, []) }),
  scan: shape({}, { filed: numberIn, more: yesNoIn, links: linksIn }),
  imapServer: shape({}, { server: shape({ key: textIn, label: textIn }, { appPassword: yesNoIn }) }),
  connectImap: shape({}, { ok: yesNoIn, account: textIn, links: linksIn, appPassword: yesNoIn, error: textIn }),
  passed: shape({ passed: maybe(passedIn, []) }),
  fileThis: shape({}, { filed: numberIn, failed: numberIn }),
};

/** What looks into a mailbox may take its time, and has papers read on its way. */
const SECONDS: { [A in MailAction]?: number } = { scan: 180, fileThis: 180, connectImap: 180 };

async function askMail<A extends MailAction>(action: A, fields: MailActions[A]['ask']) {
  const body: MailboxRequest<A>['ask'] = { mode: 'mailbox', action, ...fields };
  return understood(
    READ[action](await ask<MailboxRequest<A>>('/api/receipt-scan', body, { seconds: SECONDS[action] })),
  );
}

/** As the service host last told: the screen opens with them, while it asks anew. */
export const lastLinks = watched<MailLinks | null>(null);
farmsJoined.listen(() => lastLinks.set(null)); // they were another farm's

export async function mailLinks(): Promise<MailLinks> {
  const { links = [], ready = {} } = await askMail('links', {});
  lastLinks.set({ links, ready });
  return { links, ready };
}

/** Keeps what an action on the mailboxes says of them. */
export const keepLinks = (links: MailboxLink[]) => lastLinks.set({ ready: {}, ...lastLinks.get(), links });

export const disconnectMailbox = async (provider: string, account: string) =>
  (await askMail('disconnect', { provider, account })).links ?? [];

/** Has the service host look for new bills, and brings in what it found. Home asks, without `force`, at each visit. */
export async function scanMailboxes(force = false): Promise<MailboxScan> {
  if (!force && !(await getFarmCode())) return { filed: 0, links: [] }; // a phone without a farm there has no mailbox
  const look = await askMail('scan', { force });
  if (look.filed) await fetchEmailedBills().catch(() => {}); // they come with the next look at Home
  return look;
}

/** The most looks in one go: each is one request. */
const LOOKS = 12;

/** Looks until the service host has been through all mail; gives how many bills that brought. */
export async function lookForBills(onLook: (filed: number, links?: MailboxLink[]) => void) {
  let filed = 0;
  for (let look = 0; look < LOOKS; look++) {
    const found = await scanMailboxes(true);
    filed += found.filed ?? 0;
    onLook(filed, found.links);
    if (found.more !== true) break;
  }
  return filed;
}

export const imapServer = async (email: string) => (await askMail('imapServer', { email })).server ?? null;

export const passedMail = async () => (await askMail('passed', {})).passed ?? [];

/** Has one passed mail filed all the same. */
export async function fileThis({ provider, account, id }: PassedMail) {
  const { filed = 0, failed = 0 } = await askMail('fileThis', { provider, account, id });
  if (filed) await fetchEmailedBills().catch(() => {});
  return { filed, failed };
}

type SignedIn =
  { ok: true; account: string } | { ok: false; error: 'cancelled' | 'not_ticked' | 'expired' | 'failed' | 'not_ready' };

/** Links a Gmail or Outlook mailbox through the provider's own sign-in page. `hint` is the address to sign in with. */
export async function connectMailbox(provider: string, hint?: string): Promise<SignedIn> {
  try {
    const { url, returnUrl } = await askMail('connect', { provider, ...(hint && { hint }) });
    if (!url || !returnUrl) return { ok: false, error: 'failed' };
    const end = await signIn(url, returnUrl);
    return end === null ? { ok: false, error: 'cancelled' } : readReturn(end);
  } catch (error) {
    return { ok: false, error: error instanceof Refused && error.message === 'not_ready' ? 'not_ready' : 'failed' };
  }
}

/** How a sign-in ended, by the address that it came back to. One that can't be decoded has failed. */
function readReturn(address: string): SignedIn {
  if (returned(address, 'ok') === '1') return { ok: true, account: returned(address, 'account') };
  const error = returned(address, 'error');
  return {
    ok: false,
    error: error === 'cancelled' || error === 'not_ticked' || error === 'expired' ? error : 'failed',
  };
}

export type ImapError = (typeof IMAP_ERRORS)[number] | 'offline';
type ImapLinked =
  | { ok: true; account: string; links: MailboxLink[] }
  /** `appPassword`: the mail server wants one of those, and not the mailbox's own. */
  | { ok: false; error: ImapError; appPassword?: boolean };

/** Links a mailbox by its address and password. */
export async function connectImap(email: string, password: string): Promise<ImapLinked> {
  try {
    const { ok, account = email, links = [], error, appPassword } = await askMail('connectImap', { email, password });
    return ok === true ? { ok, account, links } : notLinked(error, appPassword);
  } catch (error) {
    if (error instanceof Refused) return notLinked(error.reply.error, error.reply.appPassword as boolean | undefined);
    return { ok: false, error: isOffline(error) ? 'offline' : 'server' };
  }
}

const notLinked = (said: unknown, appPassword?: boolean): ImapLinked => ({
  ok: false,
  error: IMAP_ERRORS.find((error) => error === said) ?? 'server',
  appPassword,
});

/** Why a mail wasn't filed. */
export const PASSED_WHY: Record<string, string> = {
  not_bill: "didn't look like a bill",
  statement: 'a statement — the invoices on it are the bills',
  not_a_bill: 'opened it — no bill in it',
  duplicate: 'already in your bills',
  unread: "couldn't read it yet — it'll try again",
  gone: 'no longer in your inbox',
};
