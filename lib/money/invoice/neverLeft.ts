import { Told } from '@/lib/device/dialogs';
import { fullPhone } from '@/lib/device/fullPhone';

/** For a mail to a customer: the phone itself failed, before anything was sent. */
export async function neverLeft(): Promise<never> {
  throw new Told("Didn't send", (await fullPhone()) ?? 'Nothing was sent. Try again in a minute.');
}
