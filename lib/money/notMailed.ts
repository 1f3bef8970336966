import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';

/** What became of a mail to a customer whose request failed. */
export { mayHaveGone, saidBy } from '@/lib/link/failures';

/** The phone itself failed, before anything was sent. */
export async function neverLeft(): Promise<never> {
  throw new Told("Didn't send", (await fullPhone()) ?? 'Nothing was sent. Try again in a minute.');
}
