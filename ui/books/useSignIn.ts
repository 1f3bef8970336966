import { useState } from 'react';
import { tell } from '@/lib/device/dialogs';

type SignIn = {
  /** Where the farmer signs in. */
  name: string;
  connect: () => Promise<{ ok: true } | { ok: false; error: string }>;
  load: () => Promise<unknown>;
  /** What to say where the farmer took too long. */
  late?: string;
};

const LATER = 'Try again in a minute.';

/** Signs in on another's page and then has the screen load again. */
export function useSignIn({ name, connect, load, late = LATER }: SignIn) {
  const title = `${name} didn't connect`;
  const [opening, setOpening] = useState(false);
  const signIn = async () => {
    setOpening(true);
    try {
      const end = await connect();
      if (!end.ok && end.error !== 'cancelled') await tell(title, end.error === 'expired' ? late : LATER);
      await load().catch(() => {});
    } catch (error) {
      await tell(title, (error instanceof Error && error.message) || LATER);
    } finally {
      setOpening(false);
    }
  };
  return { opening, signIn };
}
