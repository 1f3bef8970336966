import { bareTag } from '@/lib/base/compareTags';
import { toIsoDay } from '@/lib/base/format';
import { readSeparated } from '@/lib/base/separated';
import { tagsFromWand } from '@/lib/herd/wand';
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
  const lines = readSeparated(text);
  const hasHeader = isHeader(lines[0] ?? []);
  const data = hasHeader ? lines.slice(1) : lines;
  const columns = findColumns(hasHeader ? lines[0]! : [], data);
  const byTag = new Map(animals.map((animal) => [bareTag(animal.tag), animal] as const).reverse()); // the first stays
  const endedBy = tagEnds(animals);
  const rows = data.flatMap((cells): WeighFileRow[] => {
    const read = columns.tags.map((column) => cells[column] ?? '');
    const tag = read.flatMap(tagsFromWand)[0] ?? read.map(endedBy).findLast(Boolean);
    const kg = numberIn(cells[columns.weight]);
    if (!tag || !(kg > 0)) return [];
    return [{ tag, kg, date: dayIn(cells[columns.date]), animal: byTag.get(bareTag(tag)) ?? null }];
  });
  return { rows, skipped: data.length - rows.length };
}

/** The first animal's "412 kg" holds one of the words too, and so may its group: a header has no data in it. */
const isHeader = (cells: Cells) =>
  !cells.some(isData) && cells.some((cell) => /weight|kg|eid|tag|vid|date/i.test(cell));
const isData = (cell: string) => /^\d[\d.,\s]*(kg)?$/i.test(cell) || tagsFromWand(cell).length > 0;

function findColumns(header: Cells, data: readonly Cells[]): Columns {
  const named = (words: RegExp, taken: readonly number[] = []) =>
    header.findIndex((cell, i) => words.test(cell) && !taken.includes(i));
  const sample = data.slice(0, 20);
  const electronic = named(/eid|electronic/i);
  const weight = named(/weight|kg|wt/i);
  const visual = named(/vid|visual|tag|(?<!y)ear|animal|id/i, [electronic, weight]);
  const byName = [electronic, visual].filter((column) => column >= 0);
  const tags = byName.length ? byName : tagColumns(data, sample);
  return { tags, weight: weight < 0 ? weightColumn(data, sample, tags) : weight, date: named(/date/i) };
}

const columnsOf = (data: readonly Cells[]) => [...Array(Math.max(0, ...data.map(({ length }) => length))).keys()];

const tagColumns = (data: readonly Cells[], sample: readonly Cells[]) =>
  columnsOf(data).filter((column) => sample.some((cells) => tagsFromWand(cells[column]).length));

/** The first column that reads as the weights of livestock. */
function weightColumn(data: readonly Cells[], sample: readonly Cells[], tags: readonly number[]) {
  const found = columnsOf(data).find((column) => {
    if (tags.includes(column)) return false;
    const read = sample.map((cells) => numberIn(cells[column])).filter((value) => !Number.isNaN(value));
    return read.length * 2 >= sample.length && read.every((kg) => kg >= 10 && kg <= 1600);
  });
  return found ?? -1;
}

const numberIn = (cell = '') => parseFloat(cell.replace(',', '.'));

/** Weigh heads write the time behind the day, and some the year first. */
const dayIn = (cell = '') => toIsoDay(cell.replace(/[\sT].*/, '').replace(/^(\d{4})[/.](\d\d)[/.](\d\d)$/, '$1-$2-$3'));

const close = (text?: string | null) => (text ?? '').replace(/\s/g, '');

/** Finds the one tag that ends with what was typed into a weigh head; none where several do. */
function tagEnds(animals: readonly AnimalRecord[]) {
  const tags = animals.map(({ tag }) => ({ tag, closed: close(tag) }));
  return (cell: string) => {
    const end = close(cell);
    const fitting = end.length < 4 ? [] : tags.filter(({ closed }) => closed.endsWith(end));
    return fitting.length === 1 ? fitting[0]!.tag : undefined;
  };
}
