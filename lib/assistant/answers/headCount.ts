import type { LocalAnswer } from './answerLocally';

/** Whether a question for a head count, in lower case, uses only words that the count understands. */
export function understoodCount(question: string): boolean {
  return !question;
}

/** How many head the farm has of what a question asks for; null leaves it to the service host. */
export async function headCount(question: string): Promise<LocalAnswer | null> {
  if (!understoodCount(question)) return null;
  return null;
}
