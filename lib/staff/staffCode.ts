import { Told } from '@/lib/device/dialogs';
import { getFarmCode } from '@/lib/link/call';
import { isUnknownFarm } from '@/lib/link/failures';
import { getWorkerCode } from '@/lib/link/farm/farm';

/** The code that staff join the farm by, or the failure with what to tell the farmer: signal alone is no help without a backup. */
export async function askStaffCode() {
  try {
    return await getWorkerCode();
  } catch (error) {
    const isBackedUp = !isUnknownFarm(error) && (await getFarmCode().catch(() => true));
    throw isBackedUp
      ? new Told('Needs signal', 'Just for this first bit — try again when you have bars.')
      : new Told('Needs cloud backup', 'Turn on cloud backup first (More → Your data).');
  }
}
