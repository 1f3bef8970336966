import { watched } from '@/lib/base/watched';

/** Whether something that a screen is made of waits for signal. A phone has it all from the start; a browser fetches it. */
export const lacksSignal = watched(false);

/** Milliseconds from one try to the next, unless the browser says before that it is connected again. */
const PAUSE = 5000;

/** Whether the server has a file no more. Most then give the app's page in its place, as for any address. */
const isMissing = ({ ok, status, headers }: Response) =>
  status === 404 || (ok && /html/.test(headers.get('content-type') ?? ''));

/** Fetches a file that the app is made of: without signal it waits for that. It fails only where the server has it no more. */
export async function onceSignal<Got>(address: string, fetchIt: () => Promise<Got>): Promise<Got> {
  for (;;) {
    try {
      const got = await fetchIt();
      lacksSignal.set(false);
      return got;
    } catch (error) {
      const answer = await fetch(address, { method: 'HEAD', cache: 'no-store' }).catch(() => null);
      if (answer && isMissing(answer)) throw error;
      lacksSignal.set(!answer);
      await new Promise<unknown>((again) => {
        setTimeout(again, PAUSE);
        addEventListener('online', again, { once: true });
      });
    }
  }
}
