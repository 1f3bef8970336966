import { allIn, maybe, shape, textIn, wordsIn, type Reader } from '@/lib/base/shape';
import { Told } from '@/lib/device/dialogs';
import { ownHost } from '@/lib/device/links';
import { ask } from '@/lib/link/ask';
import { mayHaveGone, NotSent, Refused, understood } from '@/lib/link/failures';
import { getAboutYou } from '@/lib/link/farm/aboutYou';
import { keptFor } from '@/lib/link/farm/closedFarm';
import { hostUrl } from '@/lib/link/request';

/** The farm's records on a computer: which ones are signed in, and who else may be sent a way in. */

/** One computer that is signed in. */
export type DeskSession = {
  /** Names it when it is to be signed out. */
  token: string;
  label: string;
  lastSeen?: string;
  since: string;
};

type Emails = { emails?: string[] };
type Sessions = { sessions?: DeskSession[] };

/** What is asked at /api/desk, by action. */
export type DeskActions = {
  emails: { ask: object; reply: Emails & Sessions };
  approve: { ask: { code: string; label: string }; reply: { farm?: string } };
  signOut: { ask: { token: string }; reply: Sessions };
  emailAdd: { ask: { email: string }; reply: Emails };
  emailRemove: { ask: { email: string }; reply: Emails };
};
type DeskAction = keyof DeskActions;

export type DeskRequest<A extends DeskAction = DeskAction> = {
  ask: { action: A } & DeskActions[A]['ask'] & { joinCode: string };
  reply: DeskActions[A]['reply'];
};

const emailsIn = maybe(allIn(textIn), []);
const sessionsIn = maybe(allIn(shape({ token: textIn, label: wordsIn, since: textIn }, { lastSeen: textIn })), []);

/** How each reply is read. */
const READ: { [A in DeskAction]: Reader<DeskActions[A]['reply']> } = {
  emails: shape({ emails: emailsIn, sessions: sessionsIn }),
  approve: shape({ farm: wordsIn }),
  signOut: shape({ sessions: sessionsIn }),
  emailAdd: shape({ emails: emailsIn }),
  emailRemove: shape({ emails: emailsIn }),
};

async function askDesk<A extends DeskAction>(action: A, fields: DeskActions[A]['ask']) {
  const joinCode = await keptFor();
  if (!joinCode) throw new NotSent(new Error('This phone isn’t on a farm yet.'));
  return understood(READ[action](await ask<DeskRequest<A>>('/api/desk', { action, ...fields, joinCode })));
}

/** Where a computer shows its sign-in code, as the farmer types it there. */
export const deskAddress = () => (hostUrl('') || ownHost()).replace(/^https?:\/\//, '') + '/desk';

/** What a computer's QR code says of its sign-in, whatever address stands before it; null for any other code. */
export const signInCode = (text: string) => /[?&]c=([a-z0-9]+)/i.exec(text)?.[1]?.toUpperCase() ?? null;

/** What the service host told of the farm's computers; a list that it hasn't told yet is missing. */
export type Lists = { emails?: string[]; sessions?: DeskSession[] };

export async function readDesk(): Promise<Lists> {
  if (!(await keptFor())) return { emails: [], sessions: [] };
  const { emails = [], sessions = [] } = await askDesk('emails', {});
  return { emails, sessions };
}

/** Signs in the computer that shows the code, and gives the name of the farm that it then has. */
export async function letIn(code: string) {
  const { name } = await getAboutYou();
  const label = name ? `Let in by ${name}` : 'Computer';
  const { farm } = await askDesk('approve', { code, label }).catch(perhaps(PERHAPS_IN));
  return farm || 'the farm';
}

export async function addEmail(typed: string): Promise<Lists> {
  const email = typed.trim().toLowerCase();
  const { emails = [] } = await askDesk('emailAdd', { email }).catch(
    perhaps(`${email} may be on the list all the same.`),
  );
  return { emails };
}

/** Where no answer came it may have been done all the same, and the farmer is told so. */
const perhaps = (what: string) => (error: unknown) => {
  throw mayHaveGone(error) ? new Told('No answer came', what) : error;
};

export async function signOut({ token }: DeskSession): Promise<Lists> {
  const { sessions = [] } = await askDesk('signOut', { token }).catch(stillOpen('It may still be signed in'));
  return { sessions };
}

export async function removeEmail(email: string): Promise<Lists> {
  const { emails = [] } = await askDesk('emailRemove', { email }).catch(stillOpen(`${email} may still get in`));
  return { emails };
}

/** Whoever the farmer thinks is locked out must be. So any failure says what may still be open. */
const stillOpen = (title: string) => (error: unknown) => {
  throw new Told(title, error instanceof Refused ? error.message : 'No answer came. Try again when you have signal.');
};

const PERHAPS_IN =
  'The computer may be signed in all the same: look at its screen. If it still shows a code, scan that again.';
