import { exactNumber } from '@/lib/base/readNumber';
import { isSame } from '@/lib/base/same';
import { LISTS, type AnswerRow, type ListName, type PackForm } from './packForm';

/** What the farmer types meets what the service host has, from this phone or another. */

const isBlank = ({ name, amount }: AnswerRow) => !name.trim() && !amount.trim();

/** Whether a row can't be sent yet. */
const isHalf = (list: ListName) => (row: AnswerRow) => !(list === 'partners' ? row.name : row.amount).trim();

const forLists = <Value>(make: (list: ListName) => Value) =>
  Object.fromEntries((Object.keys(LISTS) as ListName[]).map((list) => [list, make(list)])) as Record<ListName, Value>;

/** Tells whether rows hold a row, however its amount is typed. */
function among(rows: readonly AnswerRow[]) {
  const keyOf = ({ name, amount }: AnswerRow) => JSON.stringify([name.trim(), exactNumber(amount)]);
  const keys = new Set(rows.map(keyOf));
  return (row: AnswerRow) => keys.has(keyOf(row));
}

/** What isn't as it was. */
const changed = <Value>(form: Record<string, Value>, was: Record<string, Value>) =>
  Object.fromEntries(Object.entries(form).filter(([name, value]) => !isSame(value, was[name])));

/** A list as it is stored, but that rows which couldn't be sent yet keep their places. */
function asStored(list: ListName, was: readonly AnswerRow[], now: readonly AnswerRow[]) {
  const stored = [...now];
  const isTyped = (row: AnswerRow) => isHalf(list)(row) && !isBlank(row);
  return [...was.flatMap((row) => (isTyped(row) ? row : (stored.shift() ?? []))), ...stored];
}

/** A list that was changed here, with what another phone has changed in it too; of the same row, ours stays. */
function withTheirs(list: ListName, form: readonly AnswerRow[], was: readonly AnswerRow[], now: readonly AnswerRow[]) {
  const [wasThere, isThere] = [among(was), among(now)];
  const left = form.filter((row) => isHalf(list)(row) || isThere(row) || !wasThere(row));
  const ours = left.filter((row) => !wasThere(row)).map(({ name }) => name.trim());
  return [...left, ...now.filter((row) => !wasThere(row) && !(row.name && ours.includes(row.name)))];
}

/**
 * The form once an answer has come. `was` is what the form said of the answers that the service host had by then, `now`
 * what it has stored, perhaps from another phone. What was changed here since stays.
 */
export function takeIn(form: PackForm, was: PackForm, now: PackForm): PackForm {
  const lists = forLists((list) =>
    isSame(form[list], was[list])
      ? asStored(list, was[list], now[list])
      : withTheirs(list, form[list], was[list], now[list]),
  );
  const livestockMarket = { ...now.livestockMarket, ...changed(form.livestockMarket, was.livestockMarket) };
  return { ...now, ...changed(form, was), ...lists, livestockMarket };
}

/** Whether all that the form says is stored. */
export function isStored(form: PackForm, stored: PackForm) {
  const filled = forLists((list) => form[list].filter((row) => !isBlank(row)));
  const livestockMarket = Object.fromEntries(Object.entries(form.livestockMarket).filter(([, typed]) => typed.trim()));
  return isSame({ ...form, ...filled, livestockMarket }, stored);
}
