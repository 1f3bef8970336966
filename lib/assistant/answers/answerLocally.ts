import { arrival } from '@/lib/store/arrival';
import { headCount } from './headCount';
import { isGuarded, ruleFor } from './rules';

/** An answer from the records on this phone. */
export type LocalAnswer = { text: string };

/** The question as the rules read it, however a phone's keyboard wrote it. */
const plain = (question: string) =>
  question
    .replace(/[’‘ʼ′´`]/g, "'")
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

/**
 * Answers a common question from the farm's own records; null leaves it to the service host. A wrong "all clear" sends
 * medicated meat to slaughter, so only a question of which every word is understood gets an answer.
 */
export async function answerLocally(question: string): Promise<LocalAnswer | null> {
  const asked = plain(question);
  // While the farm's first records are on their way, nothing here says that there is none.
  if (!asked || isGuarded(asked) || (await arrival())) return null;
  const rule = ruleFor(asked);
  if (!rule) return headCount(asked);
  const text = await rule.answer(asked);
  return text === null ? null : { text };
}
