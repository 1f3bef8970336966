import type { FieldEventKind } from './fieldEvents';

/** The work that a contractor is asked for. */
export const TASKS = [
  { key: 'silage', label: 'Silage', event: 'cut', priceUnit: 'acre' },
  { key: 'baling', label: 'Baling', event: 'cut', priceUnit: 'bale' },
  { key: 'slurry', label: 'Slurry spreading', event: 'slurry', priceUnit: 'load' },
  { key: 'muck', label: 'Muck spreading', event: 'muck', priceUnit: 'load' },
  { key: 'fertiliser', label: 'Fertiliser', event: 'fertiliser', priceUnit: 'acre', product: true },
  { key: 'spraying', label: 'Spraying', event: 'spray', priceUnit: 'acre', product: true },
  { key: 'hedge', label: 'Hedge cutting', event: 'hedge', priceUnit: 'hour' },
  { key: 'topping', label: 'Topping', event: 'topped', priceUnit: 'acre' },
  { key: 'ploughing', label: 'Ploughing', event: 'job', priceUnit: 'acre' },
  { key: 'drilling', label: 'Drilling', event: 'sown', priceUnit: 'acre', product: true },
  { key: 'reseeding', label: 'Reseeding', event: 'reseeded', priceUnit: 'acre', product: true },
  { key: 'rolling', label: 'Rolling / harrowing', event: 'job', priceUnit: 'acre' },
  { key: 'lime', label: 'Lime spreading', event: 'lime', priceUnit: 'tonne', product: true },
  { key: 'fencing', label: 'Fencing', event: 'job', priceUnit: 'metre' },
  { key: 'other', label: 'Something else', event: 'job', priceUnit: 'hour' },
] as const satisfies readonly TaskShape[];

type TaskShape = {
  key: string;
  label: string;
  /** The field record that the finished job writes. */
  event: FieldEventKind;
  /** What its price is usually quoted by. */
  priceUnit: string;
  /** Whether the job uses up a product. */
  product?: true;
};
export type JobTask = (typeof TASKS)[number]['key'];
type JobTaskRow = TaskShape & { key: JobTask };

export const taskOf = (key?: string | null): JobTaskRow => TASKS.find((task) => task.key === key) ?? TASKS.at(-1)!;

/** The first row that fits the farmer's words is the task. */
const TASK_WORDS: readonly [JobTask, RegExp][] = [
  ['fencing', /fenc|stock ?net|post and wire/i],
  ['hedge', /hedge|flail/i],
  ['slurry', /slurry|dribble|trailing shoe|umbilical/i],
  ['muck', /muck|\bfym\b|manure|dung/i],
  ['lime', /\b(lime|liming)\b/i],
  ['fertiliser', /fertili[sz]|nitrogen|urea|npk|top ?dress/i],
  ['spraying', /spray|herbicide|weed ?kill|glypho/i],
  ['silage', /silage|clamp|\bmow|(first|second|third) cut/i],
  ['baling', /\b(bales?|baling)\b|wrap/i],
  ['topping', /topping|\btop (the|it|them)\b|thistle|rushes/i],
  ['ploughing', /plough|plow/i],
  ['reseeding', /re-?seed|overseed|stitch/i],
  ['drilling', /drill|\bsow|\bseed/i],
  ['rolling', /\broll|harrow|cultivat|\bdisc|chain/i],
];

export const guessTask = (text: string): JobTask => TASK_WORDS.find(([, words]) => words.test(text))?.[0] ?? 'other';
