import { isOffline, isRefusedAs, NoAnswer, NotSent, Refused } from '@/lib/link/failures';

const NO_SIGNAL = "No signal out here. I'll be ready when you're back in range.";
const TOO_LONG = "That took too long and I've given up on it. Ask me again — it's usually quick.";
const OFF_SHIFT = "I'm not on shift just yet — the office is sorting my wages. Try me again shortly.";

/** What the assistant says where a question failed. */
export function excuse(error: unknown): string {
  // A phone with the best signal can lack the key to ask with.
  const why = (error instanceof NotSent && error.cause) || error;
  if (isOffline(why)) return NO_SIGNAL;
  if (why instanceof NoAnswer && why.isLate) return TOO_LONG;
  if (isRefusedAs(why, 'credit')) return OFF_SHIFT;
  return `Couldn't get an answer just then — that's my end, not your signal. Try me again. [${briefly(why)}]`;
}

/** For the support team, whom the farmer may read it to. */
function briefly(error: unknown) {
  if (error instanceof Refused || (error instanceof NoAnswer && error.status)) return error.status;
  return ((error instanceof Error && error.message) || String(error)).slice(0, 60);
}
