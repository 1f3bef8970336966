import { useState } from 'react';
import { connectHmrc } from '@/lib/books/hmrc';
import { tell } from '@/lib/device/dialogs';

const TITLE = "HMRC didn't connect";
const LATER = 'Try again in a minute.';

/** Signs in to HMRC and then has the screen load again. `late` is what to say where the farmer took too long. */
export function useHmrcSignIn(load: () => Promise<unknown>, late = LATER) {
  const [opening, setOpening] = useState(false);
  const signIn = async () => {
    setOpening(true);
    try {
      const end = await connectHmrc();
      if (!end.ok && end.error !== 'cancelled') await tell(TITLE, end.error === 'expired' ? late : LATER);
      await load().catch(() => {});
    } catch (error) {
      await tell(TITLE, (error instanceof Error && error.message) || LATER);
    } finally {
      setOpening(false);
    }
  };
  return { opening, signIn };
}
