import { Told } from '@/lib/device/dialogs';
import { ownHost } from '@/lib/device/links';
import { getAboutYou } from '@/lib/link/aboutYou';
import { ask } from '@/lib/link/ask';
import { getFarmCode } from '@/lib/link/call';
import { mayHaveGone, Refused } from '@/lib/link/failures';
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

async function askDesk<A extends DeskAction>(action: A, fields: DeskActions[A]['ask']) {
  const joinCode = await getFarmCode();
  if (!joinCode) throw new Error('This phone isn’t on a farm yet.');
  return ask<DeskRequest<A>>('/api/desk', { action, ...fields, joinCode });
}

/** Where a computer shows its sign-in code, as the farmer types it there. */
export const deskAddress = () => (hostUrl('') || ownHost()).replace(/^https?:\/\//, '') + '/desk';

/** What a computer's QR code says of its sign-in, whatever address stands before it; null for any other code. */
export const signInCode = (text: string) => /[?&]c=([a-z0-9]+)/i.exec(text)?.[1]?.toUpperCase() ?? null;

/** The computers that are signed in, and the addresses whose owners may ask for a way in. */
export async function readDesk() {
  const { emails = [], sessions = [] } = await askDesk('emails', {});
  return { emails, sessions };
}

/** Signs in the computer that shows the code, and gives the name of the farm that it then has. */
export async function letIn(code: string) {
  const { name } = await getAboutYou();
  const label = name ? `Let in by ${name}` : 'Computer';
  try {
    return (await askDesk('approve', { code, label })).farm || 'the farm';
  } catch (error) {
    throw mayHaveGone(error) ? new Told(...PERHAPS_IN) : error;
  }
}

export const signOut = ({ token }: DeskSession) =>
  askDesk('signOut', { token }).then(({ sessions = [] }) => ({ sessions }), stillIn('It may still be signed in'));

export const addEmail = async (typed: string) => {
  const { emails = [] } = await askDesk('emailAdd', { email: typed.trim().toLowerCase() });
  return { emails };
};

export const removeEmail = (email: string) =>
  askDesk('emailRemove', { email }).then(({ emails = [] }) => ({ emails }), stillIn(`${email} may still get in`));

/** Whoever is thought to be locked out must be. So a failure says what may still be open. */
const stillIn = (title: string) => (error: unknown) => {
  throw new Told(title, error instanceof Refused ? error.message : 'No answer came. Try again when you have signal.');
};

const PERHAPS_IN = [
  'No answer came',
  'The computer may be signed in all the same: look at its screen. If it still shows a code, scan that.',
] as const;
