import { bareTag } from '@/lib/base/compareTags';
import { groupBy } from '@/lib/base/groupBy';
import { readSeparated } from '@/lib/base/separated';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { americanDayIn, dayIn, kilosIn } from './sessionCells';
import { findColumns, hasNames, namesTagAndWeight } from './sessionColumns';

/** A session that a weigh head or a spreadsheet wrote: an animal a line, with its tag, its weight and often the day. */

export type WeighFileRow = {
  tag: string;
  kg: number;
  /** None where the file has none that reads. */
  date: string | null;
  /** None where the tag isn't on the farm. */
  animal: AnimalRecord | null;
};

/**
 * The weighings of a session up to today, each with its animal among those given, and how many lines had no tag or no
 * weight.
 */
export function parseSession(text: string, animals: readonly AnimalRecord[], today: string) {
  const lines = readSeparated(text, (cells) => hasNames(cells) && namesTagAndWeight(cells));
  const header = hasNames(lines[0] ?? []) ? lines[0]! : [];
  const data = header.length ? lines.slice(1) : lines;
  const columns = findColumns(header, data);
  const { readDay, unsure } = dayReader(
    data.map((cells) => cells[columns.date] ?? ''),
    today,
  );
  const byTag = new Map(animals.map((animal) => [bareTag(animal.tag), animal] as const).reverse()); // the first stays
  const endedBy = tagEnds(animals);
  const rows = data.flatMap((cells): WeighFileRow[] => {
    const read = columns.tags.map((column) => cells[column] ?? '');
    const tag = read.flatMap(tagsFromWand)[0] ?? read.map(endedBy).findLast(Boolean);
    const kg = kilosIn(cells, columns.weight, header[columns.weight]);
    if (!tag || !(kg > 0)) return [];
    return [{ tag, kg, date: readDay(cells[columns.date]), animal: byTag.get(bareTag(tag)) ?? null }];
  });
  return { rows, skipped: data.length - rows.length, unsure };
}

/**
 * Reads all days alike, the month first only where more of them then read. Where as many do, it gives one to tell of. Nobody
 * was weighed on a day that is still to come.
 */
function dayReader(written: readonly string[], today: string) {
  const past = (read: typeof dayIn) => (cell?: string) => {
    const day = read(cell);
    return day && day <= today ? day : null;
  };
  const [british, american] = [past(dayIn), past(americanDayIn)];
  const count = (read: typeof dayIn) => written.filter(read).length;
  const days = written.map((cell) => ({
    written: cell.replace(/\s.*/, ''),
    day: british(cell),
    other: american(cell),
  }));
  const open = days.find(({ day, other }) => day && other && day !== other);
  return {
    readDay: count(american) > count(british) ? american : british,
    unsure: count(british) === count(american) && open ? { written: open.written, day: open.day! } : null,
  };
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
