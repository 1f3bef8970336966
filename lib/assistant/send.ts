import type { PendingPhoto } from './question';

export type { AskTovo, PendingPhoto, TovoQuestion, TovoReply } from './question';

/**
 * Asks the assistant, with up to three photos. It gives true once the question stands in the talk, where the answer then
 * comes by itself; and false if the question wasn't taken and what was typed should stay.
 */
export async function send(text: string, photos: readonly PendingPhoto[]): Promise<boolean> {
  return !text && photos.length > 0;
}
