import { bcmsAnswer, billsAnswer, deadlinesAnswer, rotaAnswer, withdrawalAnswer } from './answers';
import { has, isGeneral } from './words';

type Rule = {
  /** Whether a question is of this kind. */
  fits: (question: string) => boolean;
  /** The words that it may hold beside everyday ones. */
  own: string;
  /** Null where what the records say isn't what was asked. */
  answer: (question: string) => Promise<string | null>;
};

/** Advice, people and firms are for the service host, whatever else is asked. */
const GUARDED = [
  'know of|recommend|explain|why|weather|forecast|prices?|news|vets?|contractors?|suppliers?|hauliers?',
  'where (?:is|are|can|do|does)',
  'who (?:is|are|does|do|sells)',
  'how (?:do|should|can|would) (?:i|you|we)',
  'what (?:is|are) (?:a|an|the)',
].join('|');

export const isGuarded = (question: string) => has(question, GUARDED);

const STOCK = 'animals?|beasts?|cattle|stock|livestock';
const TELLING = 'owe|owed|owing|report|reports|reported|tell|told|due|overdue|outstanding';
const AGE = '(?:thirty|sixteen|30|16)[ -]?months?';
// "Is 30 months too old?" asks for advice.
const TOO_OLD = `(?<!months? )too old|out of spec|${AGE}(?: deadlines?)?`;

/** The kinds of question, in the order in which they are tried. */
const RULES: readonly Rule[] = [
  {
    // "BCMS" alone may ask what that is, or for its number.
    fits: (question) => has(question, 'bcms|to report') && has(question, TELLING) && !question.includes('how many'),
    own: `(?:with )?bcms|${TELLING}|late|left|need|been|today`,
    answer: bcmsAnswer,
  },
  {
    // "The withdrawal" is a medicine's, and so many days.
    fits: (question) => has(question, 'withdrawals?|withheld'),
    own: [
      '(?:in|on|under|of)(?: a| any| the)?(?: meat| milk)? withdrawal(?: periods?| list)?',
      `withdrawals|withheld|being|running|clear|free|out|today|meat|milk|whos?|${STOCK}`,
    ].join('|'),
    answer: withdrawalAnswer,
  },
  {
    // An age limit in figures asks for a head count.
    fits: (question) =>
      has(question, `deadlines?|${TOO_OLD}`) && !/\b(?:over|above|older than|more than)\s+\d/.test(question),
    own: [
      `(?:an?|any|age) deadline|deadlines|${TOO_OLD}|bulls(?=.*(?:16|sixteen))|${STOCK}`,
      'age|old|over|past|near|nearly|close|coming|up|soon|hit|hitting|reach|reaching|turning',
    ].join('|'),
    answer: deadlinesAnswer,
  },
  {
    fits: (question) => has(question, "rota|who's on|whos on"),
    own: 'rota|whos?|todays?|tomorrows?(?: morning)?|down|working',
    answer: rotaAnswer,
  },
  {
    // A man may be called Bill.
    fits: (question) => has(question, 'bills?'),
    own: '(?:an?|any|next|what|which) bill|bills|in the next month|due|coming|up|soon|next|when|pay|need|owe|owing',
    answer: billsAnswer,
  },
];

/** The first kind of question that this is one of, with every word understood. */
export const ruleFor = (question: string) => RULES.find(({ fits, own }) => fits(question) && isGeneral(question, own));
