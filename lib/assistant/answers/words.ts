/** Words and phrases are given as the alternatives of a pattern, and found only as whole words. */
const wordsOf = (phrases: string, flags?: string) => new RegExp(`\\b(?:${phrases})\\b`, flags);

export const has = (question: string, phrases: string) => wordsOf(phrases).test(question);

/** The words that any question may hold without asking for one thing alone, and what an apostrophe leaves of them. */
const EVERYDAY = new Set(
  [
    'a any anything everything i my no nothing nowt our owt some something the we s ve ive weve thats theres whats',
    'and are at be do does for got has have how if in is many of on so there to what which yet',
    'currently farm hello here hey hi just moment now ok please present right still thank thanks tovo you',
  ].flatMap((line) => line.split(' ')),
);

const POLITE = '(?:(?:can|could|will|would) you )?(?:please )?(?:tell|show|give|remind) (?:me|us)';

/**
 * Whether a question asks for nothing but what `own` understands. Any other word may be a medicine, a firm, a worker, a
 * field or a day, for which what holds for the whole farm may be wrong; so may a number.
 */
export function isGeneral(question: string, own: string) {
  const rest = question.replace(wordsOf(`${POLITE}|${own}`, 'g'), ' ');
  return (rest.match(/[\p{L}\p{M}\p{N}_]+/gu) ?? []).every((word) => EVERYDAY.has(word));
}
