import { headCount } from './headCount';
import { isOfWholeFarm, isGuarded, ruleFor } from './rules';
import { plain } from './words';

/** An answer from the records on this phone. */
export type LocalAnswer = { text: string };

/**
 * Answers a common question from the farm's own records; null leaves it to the service host. A wrong "all clear" sends
 * medicated meat to slaughter, so only a question of which every word is understood gets an answer.
 */
export async function answerLocally(question: string): Promise<LocalAnswer | null> {
  const asked = plain(question);
  if (!asked || isGuarded(asked)) return null;
  const rule = ruleFor(asked);
  if (rule && !isOfWholeFarm(asked, rule)) return null;
  const text = await (rule?.answer ?? headCount)(asked);
  return text === null ? null : { text };
}
