/** Words and phrases are given as the alternatives of a pattern, and found only as whole words. */
export const whole = (phrases: string, flags?: string) => new RegExp(`\\b(?:${phrases})\\b`, flags);

export const has = (question: string, phrases: string) => whole(phrases).test(question);

const PLEASANTRIES = whole(
  [
    'hello|hey|hi|so|then|tovo|ok|please|thanks|thank you|cheers',
    '(?:can|could|will|would) you(?= (?:please )?(?:tell|show|give|remind|check|list|count))',
    '(?:tell|show|give|remind) (?:me|us)(?! to\\b)',
  ].join('|'),
  'g',
);

/** The question as everything here reads it: in lower case, without apostrophes, and no more polite than it need be. */
export const plain = (question: string) =>
  question
    .toLowerCase()
    .replace(/['’‘ʼ′´`]/g, '')
    .replace(/\s+/g, ' ')
    .replace(PLEASANTRIES, ' ')
    .replace(/\s+/g, ' ')
    .replace('how may ', 'how many ') // as thumbs and ears have it
    .trim();

export const wordSet = (...lines: string[]): ReadonlySet<string> => new Set(lines.flatMap((line) => line.split(' ')));

/** Words that ask for nothing by themselves. */
const EVERYDAY = wordSet(
  'a all am an are at do does got has have how i in is ive many my of on our the there theres we weve whats',
  'currently farm here holding just minute moment now place present right still yard',
);

/**
 * Whether a question holds nothing but everyday words, `more` such words and what `known` finds. Any other word may be a
 * medicine, a firm, a worker, a field or a day, for which what holds for the whole farm may be wrong; so may a number.
 */
export const isUnderstood = (question: string, known: RegExp, more: ReadonlySet<string>) =>
  (question.replace(known, ' ').match(/[\p{L}\p{M}\p{N}_&+/]+/gu) ?? []).every(
    (word) => EVERYDAY.has(word) || more.has(word),
  );
