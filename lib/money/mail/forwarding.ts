import { fmtCount } from '@/lib/base/format';
import type { MailKind } from './mailbox';
import { byDomain } from './mailProviders';

/** Whose mail is forwarded to the farm's bills address, and how that is switched on there. */
export const FORWARD_CHOICES = [
  { key: 'gmail', label: 'Gmail' },
  { key: 'outlook', label: 'Outlook / Hotmail' },
  { key: 'bt', label: 'BT' },
  { key: 'icloud', label: 'iCloud' },
  { key: 'yahoo', label: 'Yahoo' },
  { key: 'other', label: 'Something else' },
] as const;
export type ForwardChoice = (typeof FORWARD_CHOICES)[number]['key'];

export const FORWARD_STEPS: Record<ForwardChoice, { steps: readonly string[]; note?: string }> = {
  gmail: {
    steps: [
      "Open Gmail in a web browser — it can't be done in the Gmail app. On a phone, open mail.google.com in Safari and choose the desktop version.",
      'Settings (the cog) → See all settings → Forwarding and POP/IMAP.',
      'Add a forwarding address, paste your Tavrel address, then Next.',
      'Google sends a confirmation here. It pops up in Tavrel — tap Confirm forwarding.',
      'Back in Gmail, choose "Forward a copy of incoming mail to" your Tavrel address and Save Changes.',
    ],
  },
  outlook: {
    steps: [
      'Open outlook.live.com in a web browser and sign in.',
      'Settings → Mail → Forwarding and IMAP.',
      'Tick Enable forwarding, paste your Tavrel address, tick keep a copy, then Save.',
    ],
    note: "No confirmation needed. If it's a work Microsoft account, your business may block forwarding outside it — if your test bounces back, that's why.",
  },
  bt: {
    steps: [
      'Open BT Mail in a web browser and sign in.',
      'Settings → Mail → Auto forward.',
      'Tick "Auto forward all incoming emails", paste your Tavrel address, tick Keep copy, then Save.',
    ],
    note: "BT Basic email accounts can't forward at all. If yours is one, forward bills one at a time instead.",
  },
  icloud: {
    steps: [
      'Go to icloud.com/mail and sign in.',
      'The settings icon above your mailboxes → Settings → Mail Forwarding.',
      'Tick "Forward my email to", paste your Tavrel address, then Save.',
    ],
  },
  yahoo: {
    steps: [
      'Yahoo only lets paying Yahoo Mail Plus accounts forward automatically.',
      'So forward bills one at a time: open the bill, tap Forward, paste your Tavrel address, send.',
    ],
  },
  other: {
    steps: [
      'Look for "Forwarding" or "Auto forward" in your email\'s settings — usually only in a web browser, not the app.',
      'Paste your Tavrel address there and save.',
      "If it asks for a confirmation, it comes here — let us know through Ask us and we'll sort it.",
    ],
    note: 'Work email often blocks forwarding outside the business. If your test bounces back, ask whoever runs your email, or forward bills one at a time.',
  },
};

const CHOICE_DOMAINS = [
  [['gmail', 'googlemail'], 'gmail'],
  [['outlook', 'hotmail', 'live', 'msn'], 'outlook'],
  [['btinternet', 'btopenworld', 'talk21', 'btconnect'], 'bt'],
  [['icloud', 'me', 'mac'], 'icloud'],
  [['yahoo', 'ymail', 'rocketmail'], 'yahoo'],
] as const satisfies [readonly string[], ForwardChoice][];

/** Whose mail the farm's own address is. */
export const choiceFor = (email?: string | null): ForwardChoice =>
  email ? (byDomain<ForwardChoice>(CHOICE_DOMAINS, email) ?? 'other') : 'gmail';

/** Whether that mail is linked by address and password rather than by a sign-in page. */
export const isByPassword = (choice: ForwardChoice) => choice !== 'gmail' && choice !== 'outlook';

/** The sign-in pages offered, that of the farm's own mail first. */
export const signInKinds = (offered: readonly MailKind[], choice: ForwardChoice) =>
  offered.filter((kind) => kind !== 'imap').sort((a, b) => Number(b === choice) - Number(a === choice));

/** What became of a mail to the bills address. */
export const MAIL_OUTCOMES: Record<string, string> = {
  filed: 'filed under Bills for you to check',
  duplicate: 'already had that bill, so not filed twice',
  forwarding: 'a forwarding confirmation',
  not_a_bill: "not a bill, so nothing to file — that's fine",
};

/** How long ago a moment was: "3 minutes ago". */
export function ago(moment: string, now: number) {
  const minutes = Math.round((now - Date.parse(moment)) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${fmtCount(minutes, 'minute')} ago`;
  const hours = Math.round(minutes / 60);
  return hours < 48 ? `${fmtCount(hours, 'hour')} ago` : `${Math.round(hours / 24)} days ago`;
}

/** Mail that came within half an hour of the check shows that forwarding works. */
export const isFresh = (moment: string, now: number) => now - Date.parse(moment) < 30 * 60_000;
