import { forgetDeviceKey } from '@/lib/link/call';
import { isRefusedAs } from '@/lib/link/failures';
import { closeAccount } from '@/lib/link/farm/farm';
import { wipePhone } from './wipe';

/** Deletes the farm for good: first its copy on the service host, then all that is on this phone but the file to `keep`. */
export async function closeForGood(keep?: string) {
  await closeAccount();
  await wipePhone(keep);
  forgetDeviceKey();
}

/** What to tell the farmer when it didn't work. */
export const whyNotClosed = (error: unknown) =>
  isRefusedAs(error, 'not on that farm')
    ? 'This phone is not the one that set the farm up. Close it from that phone, or sync this one first.'
    : 'Needs signal to remove the cloud copy. Try again when you have bars.';
