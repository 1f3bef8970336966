import { watched } from '@/lib/base/watched';

/**
 * Since when the assistant is at work on a question or a recording, in ms; null while he is free. He takes one at a time,
 * and goes on when his screen is left.
 */
export const busySince = watched<number | null>(null);

export async function whileBusy<Result>(work: () => Promise<Result>) {
  busySince.set(Date.now());
  try {
    return await work();
  } finally {
    busySince.set(null);
  }
}
