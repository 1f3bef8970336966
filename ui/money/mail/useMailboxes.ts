import { useState } from 'react';
import { fmtCount } from '@/lib/base/format';
import { choose, isSure, tell, type Words } from '@/lib/device/dialogs';
import { hostUrl } from '@/lib/link/request';
import {
  connectMailbox,
  disconnectMailbox,
  fileThis,
  keepLinks,
  lastLinks,
  lookForBills,
  MAIL_KINDS,
  mailLinks,
  passedMail,
  type MailboxLink,
  type MailKind,
  type PassedMail,
} from '@/lib/money/mail/mailbox';
import { useWatched } from '@/ui/kit/useWatched';
import { useAsked } from '@/ui/useAsked';

const askAll = async () => {
  const { links } = await mailLinks();
  return links.length ? passedMail() : [];
};

/** The farm's mailboxes as the service host tells of them, and what the farmer can do with them. */
export function useMailboxes(businessEmail?: string) {
  const known = useWatched(lastLinks);
  const { answer: passed = [], tried, keep: keepPassed } = useAsked(askAll);
  /** How many bills the look under way has found so far; null while none is. */
  const [found, setFound] = useState<number | null>(null);
  const [filing, setFiling] = useState<PassedMail>();
  const links = known?.links ?? [];

  const reloadPassed = () => passedMail().then(keepPassed, () => {});

  const look = async () => {
    setFound(0);
    let outcome: Words = NOTHING_LOST;
    try {
      const filed = await lookForBills((soFar, seen) => {
        setFound(soFar);
        if (seen) keepLinks(seen);
      });
      void reloadPassed();
      outcome = outcomeOf(filed, lastLinks.get()?.links ?? []);
    } catch {}
    setFound(null);
    await tell(...outcome);
  };

  /** Signs in on the provider's own page. */
  const connect = async (kind: Exclude<MailKind, 'imap'>) => {
    if (kind === 'gmail') {
      const answer = await choose(...GOOGLE_WARNS, [{ label: 'Cancel', style: 'cancel' }, 'Carry on']);
      if (answer === 'Cancel') return;
    }
    const end = await connectMailbox(kind, businessEmail);
    if (end.ok) {
      await mailLinks().catch(() => {});
      return look();
    }
    if (end.error === 'cancelled') return;
    await tell(...(end.error === 'not_ticked' ? notTicked(kind) : FAILED));
  };

  const disconnect = async ({ provider, account }: MailboxLink) => {
    const message = 'Tavrel stops looking in it. Bills already filed stay where they are.';
    if (!(await isSure(`Disconnect ${account}?`, message, 'Disconnect'))) return;
    try {
      keepLinks(await disconnectMailbox(provider, account));
      void reloadPassed();
    } catch {
      await tell(...NEEDS_SIGNAL);
    }
  };

  const file = async (mail: PassedMail) => {
    setFiling(mail);
    try {
      const { filed, failed } = await fileThis(mail);
      await reloadPassed(); // first, or it could be filed twice
      await tell(...(filed ? FILED : failed ? KEPT : NOT_FILED));
    } catch {
      await tell(...NEEDS_SIGNAL);
    } finally {
      setFiling(undefined);
    }
  };

  return {
    links,
    offered: MAIL_KINDS.filter((kind) => known?.ready[kind]),
    works: links.some(({ status }) => status === 'ok'),
    /** It is known how the mailboxes stand, or that there is no signal to ask. */
    asked: tried || !!known,
    passed,
    found,
    filing,
    look,
    connect,
    disconnect,
    file,
  };
}

export type Mailboxes = ReturnType<typeof useMailboxes>;

export const NEEDS_SIGNAL: Words = ['Needs signal', 'Try again when you have bars.'];
const NOTHING_LOST: Words = [
  'Needs signal',
  "Try again when you have bars. Nothing's lost — it carries on where it stopped.",
];
const UP_TO_DATE: Words = [
  'All up to date',
  'No new bills in your email. Missing one? Look under "Looked at, not filed" below.',
];

/** What a look has brought. A mailbox that must be connected again wasn't looked at. */
function outcomeOf(filed: number, links: readonly MailboxLink[]): Words {
  const shut = links.filter(({ status }) => status !== 'ok').map(({ account }) => account);
  const notSeen = shut.length > 0 && `Not looked at: ${shut.join(', ')}. Connect again first.`;
  if (!filed) return notSeen ? ['No new bills found', notSeen] : UP_TO_DATE;
  const found = "They're under Bills on the Money page for you to check.";
  return [`Found ${fmtCount(filed, 'bill')}`, notSeen ? `${found} ${notSeen}` : found];
}
const FAILED: Words = ["That didn't work", 'Try again. If it keeps happening, tell us through Ask us.'];
const FILED: Words = ['Filed', "It's under Bills to check."];
const KEPT: Words = ["Couldn't read it just now", "It's kept. Tavrel will try it again on its own."];
const NOT_FILED: Words = ["Couldn't file it", 'Nothing to read in that email.'];

const notTicked = (kind: MailKind): Words => [
  'The box needs ticking',
  `On ${kind === 'gmail' ? "Google's" : "Microsoft's"} page, tick the box to let Tavrel read your email, then Continue. Without it there's nothing for Tavrel to look at.`,
];

/** What Google calls the service that wants to read the mail. */
const DOMAIN = process.env.EXPO_PUBLIC_SERVICE_DOMAIN ?? /\/\/([^/:]+)/.exec(hostUrl(''))?.[1] ?? 'Tavrel';
const GOOGLE_WARNS: Words = [
  'Google shows a warning first',
  `It says "Google hasn't verified this app" — that's because Google's still checking Tavrel. Tap the small "Advanced" link, then the small link that appears at the bottom: "Go to ${DOMAIN} (unsafe)". Then tap Continue.`,
];
