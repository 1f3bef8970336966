import { expect } from 'vitest';
import { busySince } from '@/lib/assistant/busy';
import { readChat } from '@/lib/assistant/chat';
import type { PendingPhoto } from '@/lib/assistant/photos';
import { send } from '@/lib/assistant/send';

/** Waits until the assistant has answered. */
export const answered = () =>
  new Promise<void>((done) => {
    const look = () => {
      if (busySince.get() !== null) return;
      stop();
      done();
    };
    const stop = busySince.listen(look);
    look();
  });

/** Asks the assistant, and gives what he says to it. */
export async function askTovo(text: string, photos: PendingPhoto[] = []) {
  expect(await send(text, photos)).toBe(true);
  await answered();
  return (await readChat()).at(-1)!;
}
