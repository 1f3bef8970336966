/*
 * Plays the mailboxes that a farm links, over one fixed list of mails that every box shares.
 * `mailbox` picks the handler for the action asked for; signing in goes through `signInPage`, or
 * straight through `connectImap`, and both end in `link`. A box's row holds how far it has read in
 * `MAILS`, and scanning moves that on and files the bills it passes. What was passed over is
 * worked out from the same position, so `MAILS` must keep its order while boxes are stored.
 */
import { addDays } from '@/lib/base/days';
import { Refused } from '@/lib/link/failures';
import {
  type MailActions,
  type MailboxLink,
  type MailboxRequest,
  type MailServer,
  type PassedMail,
} from '@/lib/money/mail/mailbox';
import { byDomain } from '@/lib/money/mail/mailProviders';
import { first, newKey, type Asker, type Host } from './host';
import { notPlayed, todayOf } from './play';
import { writeRecords } from './records';

type Mail = Pick<PassedMail, 'sender' | 'subject'> & {
  reason?: string;
  bill?: { payee: string; amount: number; vat: number; category: string; reference: string };
  /** A seed on the bill. */
  seed?: { product: string; variety: string; quantity: string };
};

/** What lies in every mailbox, the oldest first. A mail without a `reason` is a bill. */
const MAILS: readonly Mail[] = [
  {
    sender: 'Border Feeds <accounts@border-feeds.example>',
    subject: 'Invoice BF-20417',
    bill: { payee: 'Border Feeds', amount: 1184.5, vat: 0, category: 'feed', reference: 'BF-20417' },
  },
  {
    sender: 'Farm & Country Store <offers@fcs.example>',
    subject: 'Wellies half price until Sunday',
    reason: 'not_bill',
  },
  { sender: 'Marches Vets <office@marches-vets.example>', subject: 'Your statement', reason: 'statement' },
  {
    sender: 'Severn Agronomy <sales@severn-agronomy.example>',
    subject: 'Invoice 8812',
    bill: { payee: 'Severn Agronomy', amount: 642, vat: 107, category: 'seed', reference: '8812' },
    seed: { product: 'Made-up winter wheat', variety: 'Pretence', quantity: '500kg' },
  },
  { sender: 'yard@neighbour.example', subject: 'Photo of that bill', reason: 'unread' },
  {
    sender: 'Arrow Fuels <billing@arrow-fuels.example>',
    subject: 'Red diesel, invoice 55-310',
    bill: { payee: 'Arrow Fuels', amount: 913.2, vat: 43.49, category: 'fuel', reference: '55-310' },
  },
];
/**
 * How many mails one scan reads in each box. The six mails take two scans: the first files one
 * bill, the second two.
 */
const A_LOOK = 3;

/**
 * Domain names, without their endings, beside the server that takes their mail. Where
 * `appPassword` is left out, a failed login reports it as false.
 */
const SERVERS: [string[], MailServer][] = [
  [['yahoo', 'ymail'], { key: 'yahoo', label: 'Yahoo', appPassword: true }],
  [['aol'], { key: 'aol', label: 'AOL', appPassword: true }],
  [['icloud', 'me', 'mac'], { key: 'icloud', label: 'iCloud', appPassword: true }],
  [['btinternet', 'talk21'], { key: 'bt', label: 'BT' }],
  [['virginmedia', 'ntlworld'], { key: 'virgin', label: 'Virgin Media' }],
  [['talktalk'], { key: 'talktalk', label: 'TalkTalk' }],
  [['gmx'], { key: 'gmx', label: 'GMX', appPassword: true }],
];

/**
 * A row of the mailboxes table. `seen` counts mails from the start of `MAILS`, so it is also the
 * index of the next one to read. `filedToo` holds the indexes, parted by spaces, of passed mails
 * that the farmer had filed after all.
 */
type Box = {
  provider: string;
  account: string;
  seen: number;
  filed: number;
  lastScanAt: string | null;
  filedToo: string;
};
/**
 * Mapped over `MailActions`, so an action that is added there without a handler here fails the
 * type check.
 */
type Acts = {
  [A in keyof MailActions]: (host: Host, body: MailActions[A]['ask'], from: Asker) => MailActions[A]['reply'];
};

const ACTIONS: Acts = {
  links: (host, _, { farm }) => ({
    links: linksOf(host, farm),
    ready: farm ? { gmail: true, outlook: true, imap: true } : {},
  }),

  connect: (host, { provider, hint }, { farm, page }) => {
    const token = newKey();
    const account = hint ?? `farm@${provider}.example`;
    const returnUrl = page?.origin ? `${page.origin}/mail-connected` : 'tavrel://mail-connected';
    host.db.prepare('INSERT INTO sign_ins VALUES (?, ?, ?, ?, ?)').run(token, farm, provider, account, returnUrl);
    return { url: `${page?.host}/sign-in?token=${token}`, returnUrl };
  },

  // The box's reading position goes with its row, while the bills already filed from it stay.
  disconnect: (host, { provider, account }, { farm }) => {
    const sql = 'DELETE FROM mailboxes WHERE farm = ? AND provider = ? AND account = ?';
    host.db.prepare(sql).run(farm, provider, account);
    return { links: linksOf(host, farm) };
  },

  scan: (host, _, { farm }) => {
    let filed = 0;
    for (const box of boxesOf(host, farm)) {
      // Near the end the slice simply comes out shorter. With `seen` at 6 it is empty, and the
      // scan only sets the time.
      const bills = MAILS.slice(box.seen, box.seen + A_LOOK).filter(({ bill }) => bill);
      for (const mail of bills) fileMail(host, farm, box, mail);
      filed += bills.length;
      host.db
        .prepare(
          'UPDATE mailboxes SET seen = ?, filed = ?, lastScanAt = ? WHERE farm = ? AND provider = ? AND account = ?',
        )
        .run(
          Math.min(box.seen + A_LOOK, MAILS.length),
          box.filed + bills.length,
          new Date().toISOString(),
          farm,
          box.provider,
          box.account,
        );
    }
    // The boxes are read again, since those in the loop still hold the positions from before the
    // updates.
    return { filed, more: boxesOf(host, farm).some(({ seen }) => seen < MAILS.length), links: linksOf(host, farm) };
  },

  imapServer: (_, { email }) => ({ server: byDomain(SERVERS, email) ?? null }),

  /** Any password is taken but "wrong". */
  connectImap: (host, { email, password }, { farm }) => {
    const server = byDomain(SERVERS, email);
    if (!server) throw new Refused(400, { error: 'not_supported' });
    if (password === 'wrong') throw new Refused(400, { error: 'login_failed', appPassword: !!server.appPassword });
    link(host, farm, 'imap', email);
    return { ok: true, account: email, links: linksOf(host, farm) };
  },

  // Only mails already read can have been passed over. After a full read those are 1, 2 and 4,
  // less any in `filedToo`, which is split so that whole numbers are compared.
  passed: (host, _, { farm }) => ({
    passed: boxesOf(host, farm).flatMap(({ provider, account, seen, filedToo }) =>
      MAILS.slice(0, seen).flatMap(({ sender, subject, reason }, i) =>
        reason && !filedToo.split(' ').includes(String(i))
          ? [{ provider, account, id: String(i), sender, subject, reason }]
          : [],
      ),
    ),
  }),

  /** A mail that can't be read yet can't be filed either; any other is taken for a bill. */
  fileThis: (host, { provider, account, id }, { farm }) => {
    const box = boxesOf(host, farm).find((one) => one.provider === provider && one.account === account);
    // The id is the index that `passed` gave out. One that isn't a number, or lies beyond the
    // list, finds no mail and counts as neither filed nor failed.
    const mail = MAILS[Number(id)];
    if (!box || !mail) return { filed: 0, failed: 0 };
    if (mail.reason === 'unread') return { filed: 0, failed: 1 };
    const payee = mail.sender.replace(/ <.*/, '');
    // Such a mail has no bill of its own, so one is made up for 50. The payee is the sender's name
    // without the address: "Marches Vets" for mail 2, with the reference m2.
    fileMail(host, farm, box, { ...mail, bill: { payee, amount: 50, vat: 0, category: 'other', reference: `m${id}` } });
    const sql = `UPDATE mailboxes SET filed = filed + 1, filedToo = filedToo || ' ' || ?
                 WHERE farm = ? AND provider = ? AND account = ?`;
    host.db.prepare(sql).run(id, farm, provider, account);
    return { filed: 1, failed: 0 };
  },
};

export function mailbox(host: Host, body: MailboxRequest['ask'], from: Asker) {
  // The type allows for undefined because the action comes from a request and may be one that
  // isn't played here.
  const act = ACTIONS[body.action] as Acts[keyof Acts] | undefined;
  return act ? act(host, body as never, from) : notPlayed(`"${String(body.action)}" of a mailbox`);
}

const boxesOf = (host: Host, farm: string) =>
  host.db.prepare('SELECT * FROM mailboxes WHERE farm = ? ORDER BY rowid').all(farm) as Box[];

const linksOf = (host: Host, farm: string): MailboxLink[] =>
  boxesOf(host, farm).map(({ provider, account, seen, filed, lastScanAt }) => ({
    provider,
    account,
    status: 'ok',
    caughtUp: seen >= MAILS.length,
    lastScanAt,
    filed,
  }));

/**
 * A row that clashes with one already there is skipped, so its position and counts stay as they
 * are.
 */
const link = (host: Host, farm: string, provider: string, account: string) =>
  host.db
    .prepare('INSERT OR IGNORE INTO mailboxes (farm, provider, account) VALUES (?, ?, ?)')
    .run(farm, provider, account);

/**
 * The mail must have a bill: `scan` filters for that and `fileThis` puts one in. The id is built
 * from box and reference, so the same mail gets the same id each time, but a different one in
 * another box.
 */
function fileMail(host: Host, farm: string, { provider, account }: Box, { sender, subject, bill, seed }: Mail) {
  const today = todayOf(host);
  const id = `em-${provider}-${account}-${bill!.reference}`;
  const written = { billedOn: addDays(today, -4), createdAt: new Date().toISOString() };
  // On 10 June a bill is dated 6 June and due on 6 July. It starts unconfirmed, which keeps it out
  // of `papersOf` until that changes.
  const due = { dueDate: addDays(today, 26), paid: 0, confirmed: 0, source: 'email' };
  writeRecords(host.db, farm, 'bills', [{ id, ...bill, ...due, ...written, sender, subject }]);
  // A bill for seed also becomes a crop input, tied to it by `billId` and bought on the day of the
  // bill.
  if (!seed) return;
  const bought = { purchasedAt: written.billedOn, supplier: bill!.payee, billId: id, source: 'email' };
  const input = { id: `ci-${id}`, kind: 'seed', ...seed, ...bought, confirmed: 0, createdAt: written.createdAt };
  writeRecords(host.db, farm, 'crop_inputs', [input]);
}

type SignIn = { farm: string; provider: string; account: string; returnUrl: string };

/** The page on which the farmer lets Tavrel read a mailbox, as a provider's own; then the way back to the app. */
export function signInPage(host: Host, { searchParams, pathname }: URL): { page?: string; back?: string } {
  const token = searchParams.get('token') ?? '';
  const asked = first<SignIn>(host.db, 'SELECT * FROM sign_ins WHERE token = ?', token);
  if (!asked) return {};
  const { farm, provider, account, returnUrl } = asked;
  if (pathname !== '/sign-in/end')
    return {
      page: `<!doctype html><meta name="viewport" content="width=device-width"><title>Made-up sign-in</title>
        <body style="font: 18px sans-serif; margin: 24px"><h1>Made-up sign-in</h1><p>${provider === 'gmail' ? 'Gmail' : 'Outlook'}</p>
        <form action="/sign-in/end"><input type="hidden" name="token" value="${token}">
        <p><label><input type="checkbox" name="read"> Let Tavrel read your email</label></p>
        <button name="go" value="on">Continue</button> <button name="go" value="off">Cancel</button></form>`,
    };
  // The token is used up before the answers are looked at, so cancelling or leaving the box
  // unticked also takes a fresh start from the app.
  host.db.prepare('DELETE FROM sign_ins WHERE token = ?').run(token);
  if (searchParams.get('go') !== 'on') return { back: `${returnUrl}?error=cancelled` };
  // A browser leaves an unticked checkbox out of the form altogether, so a missing value means no
  // consent.
  if (!searchParams.get('read')) return { back: `${returnUrl}?error=not_ticked` };
  link(host, farm, provider, account);
  return { back: `${returnUrl}?ok=1&account=${encodeURIComponent(account)}` };
}
