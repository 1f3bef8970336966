import type { ImapError, MailServer } from './mailbox';

type Help = { steps: readonly string[]; page?: string };

/** How a provider's customers come by the password that is wanted, by its server's key. */
export const SERVER_HELP: Record<string, Help> = {
  yahoo: {
    steps: [
      'Yahoo needs an app password here, not your normal one.',
      'In Yahoo: your name → Account info → Account security → Generate app password.',
      'Call it Tavrel, tap Generate, and type the code it shows into the box below.',
    ],
    page: 'https://help.yahoo.com/kb/SLN15241.html',
  },
  aol: {
    steps: [
      'AOL needs an app password here, not your normal one.',
      'In AOL: Account info → Account security → Generate app password.',
      'Call it Tavrel, then type the code it shows into the box below.',
    ],
    page: 'https://help.aol.com/articles/Create-and-manage-app-password',
  },
  icloud: {
    steps: [
      'Apple needs an app-specific password here, not your Apple password.',
      'Go to account.apple.com → Sign-In and Security → App-Specific Passwords → the + button.',
      'Call it Tavrel and type the password it shows into the box below.',
      'If you ever change your Apple password, connect again here.',
    ],
    page: 'https://support.apple.com/en-gb/102654',
  },
  virgin: {
    steps: [
      'Virgin Media email has its own email password, separate from My Virgin Media.',
      'You set it in the My Virgin Media app or website, under Email settings.',
    ],
    page: 'https://www.virginmedia.com/help/manage-your-email-settings',
  },
  gmx: {
    steps: [
      'In GMX, switch on POP3 & IMAP access in Settings first.',
      'Then Security options → Application-specific passwords → Create, and type it below.',
    ],
    page: 'https://support.gmx.com/security/2fa/application-specific-passwords.html',
  },
  bt: { steps: ['Use your normal BT email password.'] },
  talktalk: { steps: ['Use your normal TalkTalk email password.'] },
};

export const NOT_SUPPORTED =
  "Tavrel can't connect that email yet. Forward your bills instead, or ask your suppliers to send them to your Tavrel address.";

/** Why a mailbox couldn't be linked. */
export function connectError(error: ImapError, server?: MailServer | null, appPassword = server?.appPassword) {
  const turnedDown = `${server?.label ?? 'Your email'} turned that password down.`;
  const WORDS: Record<ImapError, string> = {
    login_failed: appPassword
      ? `${turnedDown} It needs the app password from the steps above, not your normal password.`
      : `${turnedDown} Check it and try again.`,
    too_many: "Too many tries for now. Wait an hour and try again, so your email account doesn't get locked.",
    not_supported: NOT_SUPPORTED,
    server: `Couldn't get through to ${server?.label ?? 'your email'} just now. Try again in a few minutes.`,
    offline: 'Needs signal. Try again when you have bars.',
    not_ready: "This isn't switched on yet. Try again later.",
  };
  return WORDS[error];
}

/** Whether a text can be an e-mail address, so that its mail server is worth asking for. */
export const isAddress = (text: string) => /^[^\s@]+@[^\s@]+\.[a-z]{2,}$/i.test(text);
