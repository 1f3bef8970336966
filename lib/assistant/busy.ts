import { watched } from '@/lib/base/watched';

/**
 * Since when the assistant is at work on a question or a recording, in ms; null while he is free. He takes one question
 * at a time, beside which recordings may be turned into words, and goes on when his screen is left.
 */
export const busySince = watched<number | null>(null);

let underWay = 0;

export async function whileBusy<Result>(work: () => Promise<Result>) {
  if (!underWay++) busySince.set(Date.now());
  try {
    return await work();
  } finally {
    if (!--underWay) busySince.set(null);
  }
}
