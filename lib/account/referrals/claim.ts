import { Told } from '@/lib/device/dialogs';
import { mayHaveGone, NotSent } from '@/lib/link/failures';
import { claimReferral, getReferrals } from '@/lib/link/farm/referrals';

/** Records whose code brought this farm here. It counts once, so where no answer came, how it stands is asked first. */
export async function claim(code: string) {
  try {
    await claimReferral(code);
  } catch (error) {
    // Whatever but the signal kept it here says so itself.
    if (error instanceof NotSent && !error.cause)
      throw new Told(NOT_NOW, 'Nothing was sent. Try again when you have signal.');
    if (!mayHaveGone(error)) throw error;
    const status = await getReferrals().catch(() => null);
    if (!status) throw new Told('No answer came', PERHAPS);
    if (status.canClaim) throw new Told(NOT_NOW, 'Try again in a minute.');
  }
}

const NOT_NOW = "Couldn't add that just now";
const PERHAPS = 'Their code may have gone in all the same. Look here again when you have signal.';
