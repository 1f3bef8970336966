import { bareTag } from '@/lib/base/compareTags';
import { SHORT_MONTHS } from '@/lib/base/days';
import { toIsoDay } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { readSeparated } from '@/lib/base/separated';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import type { AnimalRecord } from '@/lib/store/herd/animals';

/** A session that a weigh head or a spreadsheet wrote: an animal a line, with its tag, its weight and often the day. */

export type WeighFileRow = {
  tag: string;
  kg: number;
  /** None where the file has none that reads. */
  date: string | null;
  /** None where the tag isn't on the farm. */
  animal: AnimalRecord | null;
};

type Cells = readonly string[];
type Columns = { tags: readonly number[]; weight: number; date: number };

/** The weighings of a session, each with its animal among those given, and how many lines had no tag or no weight. */
export function parseSession(text: string, animals: readonly AnimalRecord[]) {
  const lines = readSeparated(text, (cells) => hasNames(cells) && namesTagAndWeight(namedColumns(cells)));
  const header = hasNames(lines[0] ?? []) ? lines[0]! : [];
  const data = header.length ? lines.slice(1) : lines;
  const columns = findColumns(header, data);
  const byTag = new Map(animals.map((animal) => [bareTag(animal.tag), animal] as const).reverse()); // the first stays
  const endedBy = tagEnds(animals);
  const rows = data.flatMap((cells): WeighFileRow[] => {
    const read = columns.tags.map((column) => cells[column] ?? '');
    const tag = read.flatMap(tagsFromWand)[0] ?? read.map(endedBy).findLast(Boolean);
    const kg = kilosIn(cells[columns.weight]);
    if (!tag || !(kg > 0)) return [];
    return [{ tag, kg, date: dayIn(cells[columns.date]), animal: byTag.get(bareTag(tag)) ?? null }];
  });
  return { rows, skipped: data.length - rows.length };
}

/** The first animal's "412 kg" holds one of the words too, and so may its group: a header has no data in it. */
const hasNames = (cells: Cells) =>
  !cells.some(isData) && cells.some((cell) => /weight|kg|eid|tag|vid|date/i.test(cell));
const isData = (cell: string) => /^\d[\d.,\s]*(kg)?$/i.test(cell) || tagsFromWand(cell).length > 0;

const namesTagAndWeight = ({ tags, weight }: Columns) => tags.length > 0 && weight >= 0;

/** What an animal weighed before, at birth, or gained since, often stands beside what it weighs. */
const OTHER = /last|prev|birth|gain/i;

/** The columns by their names in the header; -1 where none has such a name. */
function namedColumns(header: Cells): Columns {
  const named = (words: RegExp, taken: readonly number[] = []) =>
    header.findIndex((cell, i) => words.test(cell) && !taken.includes(i));
  const ofNow = (words: RegExp) => {
    const now = header.findIndex((cell) => words.test(cell) && !OTHER.test(cell));
    return now < 0 ? named(words) : now;
  };
  const electronic = named(/eid|rfid|electronic/i);
  const weight = ofNow(/^(?!.*date).*(weight|kg|wt)/i);
  const visual = named(/vid|visual|animal|\b(tag|ear|id)|id\b/i, [electronic, weight]);
  return {
    tags: [electronic, visual].filter((column) => column >= 0),
    weight,
    date: ofNow(/^(?!.*birth).*date/i),
  };
}

/** The same, with those found from the data that have no name. */
function findColumns(header: Cells, data: readonly Cells[]): Columns {
  const named = namedColumns(header);
  const sample = data.slice(0, 20);
  const tags = named.tags.length ? named.tags : tagColumns(data, sample);
  const isNamed = named.weight >= 0 && !tags.includes(named.weight); // "Weights of 5 March" names no column
  const date = header.length ? named.date : dayColumn(data, sample);
  return { tags, weight: isNamed ? named.weight : weightColumn(data, sample, tags), date };
}

const columnsOf = (data: readonly Cells[]) => [
  ...Array(data.reduce((most, { length }) => Math.max(most, length), 0)).keys(),
];

const tagColumns = (data: readonly Cells[], sample: readonly Cells[]) =>
  columnsOf(data).filter((column) => sample.some((cells) => tagsFromWand(cells[column]).length));

/** The first column that reads as the weights of livestock. */
function weightColumn(data: readonly Cells[], sample: readonly Cells[], tags: readonly number[]) {
  const found = columnsOf(data).find((column) => {
    if (tags.includes(column)) return false;
    const read = sample.map((cells) => kilosIn(cells[column])).filter((value) => !Number.isNaN(value));
    return read.length * 2 >= sample.length && read.every((kg) => kg >= 10 && kg <= 1600);
  });
  return found ?? -1;
}

/** The one column of days. Of two, nobody can tell which is the day of the weighing. */
function dayColumn(data: readonly Cells[], sample: readonly Cells[]) {
  const found = columnsOf(data).filter((column) => {
    const given = sample.map((cells) => cells[column] ?? '').filter(Boolean);
    return given.length > 0 && given.every(dayIn);
  });
  return found.length === 1 ? found[0]! : -1;
}

/** What a cell begins with, but for a day or a time. A comma is a decimal point, save in the 1,050 kg of a bull. */
const kilosIn = (cell = '') =>
  /^\d+[-/:.]\d+[-/:.]/.test(cell) ? NaN : parseFloat(cell.replace(/^1,(?=\d{3}(?!\d))/, '1').replace(',', '.'));

/** Weigh heads write the time behind the day and some the year first; spreadsheets write 05-Mar-24. */
function dayIn(cell = '') {
  const [, day, name = '', year] = /^(\d\d?)[-/\s]([a-z]{3})[a-z]*[-/\s](\d+)/i.exec(cell) ?? [];
  const month = SHORT_MONTHS.findIndex((short) => short.toLowerCase() === name.toLowerCase()) + 1;
  if (month) return toIsoDay(`${day}/${month}/${year}`);
  return toIsoDay(cell.replace(/[\sT].*/, '').replace(/^(\d{4})[/.]?(\d\d)[/.]?(\d\d)$/, '$1-$2-$3'));
}

const close = (text?: string | null) => (text ?? '').replace(/\s/g, '');

/** Finds the one tag that ends with what was typed into a weigh head; none where several do. */
function tagEnds(animals: readonly AnimalRecord[]) {
  const lastFour = (text: string) => text.slice(-4);
  const tags = groupBy(
    animals.map(({ tag }) => ({ tag, closed: close(tag) })),
    ({ closed }) => lastFour(closed),
  );
  return (cell: string) => {
    const end = close(cell);
    const fitting = end.length < 4 ? [] : (tags.get(lastFour(end)) ?? []).filter(({ closed }) => closed.endsWith(end));
    return fitting.length === 1 ? fitting[0]!.tag : undefined;
  };
}
