import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';
import { isOffline } from '@/lib/link/failures';

/** For a mail to a customer: something failed before it was sent. */
export async function neverLeft(error: unknown): Promise<never> {
  if (isOffline(error)) throw new Told('No signal', 'Try again when you have bars — nothing was sent.');
  throw new Told("Didn't send", (await fullPhone()) ?? 'Nothing was sent. Try again in a minute.');
}
