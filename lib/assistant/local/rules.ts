import { ALL_STOCK } from './stockWords';
import { AGE, bcmsAnswer, billsAnswer, deadlinesAnswer, rotaAnswer, withdrawalAnswer } from './wholeFarm';
import { has, isUnderstood, whole, wordSet } from './words';

/** A kind of question, known by the words that it holds. */
type Rule = {
  asks: string;
  /** Words with which it is another question. */
  unless?: string;
  /** What else the question may say, beside everyday words. */
  own: string;
  /** Null where what the records say isn't what was asked. */
  answer: (question: string) => Promise<string | null>;
};

/** Advice, people and firms are for the service host, whatever else is asked; and so is what is no question, or several. */
const GUARDED = [
  'know of|recommend|explain|why|weather|forecast|prices?|news|vets?|contractors?|suppliers?|hauliers?',
  'where (?:is|are|can|do|does)',
  'who (?:is|are|does|do|sells)',
  'how (?:do|should|can|would) (?:i|you|we)',
  'what (?:is|are) (?:a|an|the)|whats an?',
  'how to|^(?:do|have) (?:i|we) (?:(?:have|need|got) )?to',
  '^(?:i|we|ive|weve)(?!.* (?:any|owt))', // "I have movements to report", "We've told BCMS"
  '[?!.;]+ .*|(?:how many|wh\\w+|any\\w*) .*how many',
].join('|');

export const isGuarded = (question: string) => has(question, GUARDED);

const WITHDRAWALS = 'withdraw[ae]?ls?'; // as hurried thumbs spell it

/** In the order in which they are tried. */
const RULES: readonly Rule[] = [
  {
    asks: 'bcms|to report',
    // What has been told isn't what is still to tell, and "Can you tell BCMS?" asks for more than an answer.
    unless: 'how many|wh\\w+ .*(?:told|reported)|^(?:tell|report)',
    own: [
      // "BCMS" alone may ask what that is, or for its number.
      '(?:owe|tell|to|with) bcms|bcms (?:reports?|been told)|(?:told|reported)(?: bcms)?',
      'owe|owed|owing|due|overdue|outstanding|late|up to date|left|been|today|movements|report|reports|tell',
      '(?:do|anything|owt) (?:i|we) need', // "I need to tell BCMS" is of something new
    ].join('|'),
    answer: bcmsAnswer,
  },
  {
    asks: `${WITHDRAWALS}|withheld`,
    unless: [
      // Asked which animals are clear, nobody should be read a list of those that aren't.
      '^(?!(?:am|are|is)\\b|.*(?:coming|next)).*(?:clear|free|out)',
      'whats the withdrawals|what.* withdrawals for', // a medicine's
    ].join('|'),
    own: [
      // "The withdrawal" is a medicine's, and so many days.
      `(?:in|on|under|of)(?: a| any| the| its| their)?(?: meat| milk)? ${WITHDRAWALS}(?: periods?| list)?`,
      'withdrawals|withheld|being|running|today|meat|milk|whos?|whose',
      '(?:i|we|all|everything|coming|next) (?:clear|free|out)|next',
      ALL_STOCK.source,
    ].join('|'),
    answer: withdrawalAnswer,
  },
  {
    asks: `deadlines?|too old|out of spec|${AGE}`,
    // An age limit asks for a head count, and "Is 30 months too old?" for advice.
    unless: '(?:over|above|older than|more than) \\d.*|months? too old',
    own: [
      `(?:an?|any|age) deadline|(?:age )?deadlines|too old|out of spec|${AGE}(?: old| deadlines?)?`,
      'animals?|beasts?|cattle|stock|bulls(?=.*(?:16|sixteen))',
      'over|past|near|nearly|nearing|close|coming(?: up)?|going|getting|soon|hit|hitting|reach|reaching|turning',
    ].join('|'),
    answer: deadlinesAnswer,
  },
  {
    asks: 'rota|whos on|whose on|whos working',
    own: 'rota|whos|whose|todays?|tomorrows?(?: morning)?|working|down|anyone|anybody',
    answer: rotaAnswer,
  },
  {
    asks: 'bills?',
    unless: 'to check', // those that came in by e-mail
    // A man may be called Bill.
    own: '(?:an?|any|next|what|which) bill|bills|in the next month|due|coming|up|soon|next|whens?|pay|paying|need|owe|owing|unpaid|outstanding',
    answer: billsAnswer,
  },
];

export const ruleFor = (question: string) =>
  RULES.find(({ asks, unless }) => has(question, asks) && !(unless && has(question, unless)));

const GENERAL = wordSet(
  'any anything anythings check everything for if list nothing nowt ones owt to what whatve which yet',
);

/** Whether a question is about the whole farm. */
export const isOfWholeFarm = (question: string, { own }: Rule) => isUnderstood(question, whole(own, 'g'), GENERAL);
