/** An answer from the records on this phone. */
export type LocalAnswer = { text: string };

/** The question with plain apostrophes and single spaces, in lower case: however a phone's keyboard wrote it. */
const plain = (question: string) =>
  question
    .replace(/[’‘ʼ`´]/g, "'")
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

/** Answers a common question from the farm's own records; null leaves it to the service host. */
export async function answerLocally(question: string): Promise<LocalAnswer | null> {
  const asked = plain(question);
  if (!asked) return null;
  return null;
}
