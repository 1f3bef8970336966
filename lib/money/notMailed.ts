import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { NotSent, Refused } from '@/lib/link/failures';

/** What became of a mail to a customer whose request failed. */

/** The phone itself failed, before anything was sent. */
export async function neverLeft(): Promise<never> {
  throw new Told("Didn't send", (await fullPhone()) ?? 'Nothing was sent. Try again in a minute.');
}

/** The service host's own words; a machine in between has none, or something else in their place. */
export const saidBy = ({ reply: { error } }: Refused) => (typeof error === 'string' ? error : '');

/** A machine in between that failed doesn't know what became of the request. */
export const mayHaveGone = (error: unknown) =>
  error instanceof Refused ? error.status >= 500 && !saidBy(error) : !(error instanceof NotSent);
