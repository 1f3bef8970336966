import { tagsFromWand } from '@/lib/herd/tags/wand';
import { americanDayIn, dayIn, isPounds, numberIn } from './sessionCells';

/** Which columns of a session hold the tag, the weight and its day: every weigh head has its own, and its own names. */

type Cells = readonly string[];
type Columns = { tags: readonly number[]; weight: number; date: number };

const WEIGHT = /weight|wt(?![a-z])|kg|kilo|lbs?(?![a-z])|pound|gewicht|pwysau/i;
const DAY = /date|datum|dyddiad|weighed on|\bday\b/i;

/** What is told in kilos too, but isn't what the animal weighs. */
const NO_WEIGHT =
  /gain|growth|adg|dlwg|\bper\b|\/ ?d|target|expected|average|change|differ|carcas|dead|tare|price|£|unit|date|datum|dyddiad/i;
/** Numbers that may look like weights where no column is named for those. */
const NO_KILOS = /\bage\b|days|number|\bno\b|\blot\b|\bpen\b|score/i;
/** Other days of an animal's life. */
const NO_DAY = /birth|born|geburt|geni|bought|purchase|sold|sale|next|\bdue|kg|\bper\b/i;
const EARLIER = /last|prev|birth/i;

/** What it weighed when it came, or its day: "Old weight" beside "New weight", or "In" beside "Out". */
const isOld = (name: string, header: Cells) =>
  /start|first|(?<![a-z])old/i.test(name) || (IN.test(name) && header.some((other) => OUT.test(other)));
const IN = /(?<![a-z])in(?![a-z])/i;
const OUT = /(?<![a-z])out(?![a-z])/i;

/** A name that says what is looked for and nothing else, unlike "Weaning weight" or "Date moved". */
const isPlain = (name: string) => !/[\p{L}\d]/u.test(name.replace(PLAIN, ''));
const PLAIN =
  /live|animal|current|net|weigh(t|ing|ed on)?|wt|kgs?|kilos?|lbs?|pounds?|gewicht|pwysau|session|date|datum|dyddiad|day|time/gi;

/** The first line is a header where it names something. An animal's "412 kg" holds such a word too, and so may its group. */
export const hasNames = (cells: Cells) =>
  !cells.some(isData) && cells.some((cell) => /eid|tag|vid/i.test(cell) || WEIGHT.test(cell) || DAY.test(cell));
const isData = (cell: string) => /^\d[\d.,\s]*(kg|lbs?)?$/i.test(cell) || tagsFromWand(cell).length > 0;

/** One cell that names both is a line that was cut at the wrong places. */
export function namesTagAndWeight(cells: Cells) {
  const { tags, weight } = namedColumns(cells);
  return tags.length > 0 && weight >= 0 && !tags.includes(weight);
}

/** The columns by their names in the header; -1 where none has such a name. */
function namedColumns(header: Cells): Columns {
  const columns = [...header.keys()];
  const best = (fits: (name: string) => boolean, drawback: (name: string) => number) =>
    columns.filter((i) => fits(header[i]!)).sort((a, b) => drawback(header[a]!) - drawback(header[b]!))[0] ?? -1;
  const lessPlain = (name: string) => (EARLIER.test(name) ? 4 : 0) + (isPlain(name) ? 0 : 2);

  const weight = best(
    (name) => WEIGHT.test(name) && !NO_WEIGHT.test(name) && !isOld(name, header),
    (name) => lessPlain(name) + (isPounds(name) ? 1 : 0),
  );
  const isEarlier = EARLIER.test(header[weight] ?? '');
  // Without such a weight, a "Start date" is the session's own.
  const hasOld = header.some((name) => isOld(name, header) && !DAY.test(name) && !/time/i.test(name));
  const date = best(
    (name) =>
      DAY.test(name) && !NO_DAY.test(name) && (isEarlier || !EARLIER.test(name)) && !(hasOld && isOld(name, header)),
    lessPlain,
  );
  const electronic = header.findIndex((name) => /eid|rfid|electronic/i.test(name));
  const visual = header.findIndex(
    (name, i) =>
      /vid|visual|animal|\b(tag|ear|id)|id\b/i.test(name) && i !== electronic && !WEIGHT.test(name) && !DAY.test(name),
  );
  return { tags: [electronic, visual].filter((column) => column >= 0), weight, date };
}

/** The same, with those found from the data that have no name. */
export function findColumns(header: Cells, data: readonly Cells[]): Columns {
  const named = namedColumns(header);
  const sample = data.slice(0, 20);
  const tags = named.tags.length ? named.tags : tagColumns(data, sample);
  const isNamed = named.weight >= 0 && !tags.includes(named.weight); // "Weights of 5 March" names no column
  const date = header.length ? named.date : dayColumn(data, sample);
  const others = [...header.keys()].filter(
    (column) => NO_WEIGHT.test(header[column]!) || NO_KILOS.test(header[column]!) || isOld(header[column]!, header),
  );
  return { tags, weight: isNamed ? named.weight : weightColumn(data, sample, [...tags, ...others]), date };
}

const columnsOf = (data: readonly Cells[]) => [
  ...Array(data.reduce((most, { length }) => Math.max(most, length), 0)).keys(),
];

const tagColumns = (data: readonly Cells[], sample: readonly Cells[]) =>
  columnsOf(data).filter((column) => sample.some((cells) => tagsFromWand(cells[column]).length));

/** The first column that reads as the weights of livestock, but for those that hold something else. */
function weightColumn(data: readonly Cells[], sample: readonly Cells[], others: readonly number[]) {
  const found = columnsOf(data).find((column) => {
    if (others.includes(column)) return false;
    const read = sample.map((cells) => numberIn(cells[column])).filter((value) => !Number.isNaN(value));
    return read.length * 2 >= sample.length && read.every((kg) => kg >= 10 && kg <= 1600);
  });
  return found ?? -1;
}

/** The one column of days. Of two, nobody can tell which is the day of the weighing. */
function dayColumn(data: readonly Cells[], sample: readonly Cells[]) {
  const found = columnsOf(data).filter((column) => {
    const given = sample.map((cells) => cells[column] ?? '').filter(Boolean);
    return given.length > 0 && given.every((cell) => dayIn(cell) ?? americanDayIn(cell));
  });
  return found.length === 1 ? found[0]! : -1;
}
