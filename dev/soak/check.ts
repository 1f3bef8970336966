import type { Host } from '@/dev/host/host';
import { groupBy } from '@/lib/base/groupBy';
import { isWholeTag } from '@/lib/base/tags';
import { columnsOf, type AnyRow } from '@/lib/link/sync/merge';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import type { AnimalEvent } from '@/lib/store/herd/events';
import { isOfArrival, TAKEN_BACK } from '@/lib/store/herd/reportIds';
import { arrivalAmong, isByList, isUnwritten, statusAfter, unwrittenArrival } from '@/lib/store/herd/whereabouts';
import { SYNCED, type Row, type Synced } from '@/lib/store/schema';
import { BUSINESS_KEYS, SETTING_KEYS } from '@/lib/store/settings';
import type { Phone } from './phones';
import { mayBe, type Book, type Change } from './trace';

/** Columns that the runs themselves fill: all must have them alike, whatever they are. */
const FILLED_BY_RUNS = ['photoUrl', 'docPath'];

/** What a run writes down where one phone took back a death or move that another has recorded, too. */
const SETTLED_BY_RUNS = /^reports .*-(death|\d{4}-\d\d-\d\d)(-\d+)?$/;

/** An animal dies once, whatever day each phone gives. */
const whatIs = (kind: string, { happenedAt }: Pick<AnimalEvent, 'happenedAt'>) =>
  kind === 'death' ? kind : `${kind} ${happenedAt}`;

const when = ({ happenedAt, createdAt }: AnimalEvent) => `${happenedAt} ${createdAt}`;

/** What is wrong with a farm when all its phones have made their last run; nothing, it is to be hoped. */
export function check(host: Host, code: string, book: Book, phones: Phone[]): string[] {
  const wrong: string[] = [];
  const found = host.db.prepare('SELECT tbl, id, row FROM records WHERE farm = ?').all(code) as Stored[];
  const rows = new Map(found.map(({ tbl, id, row }) => [`${tbl} ${id}`, JSON.parse(row) as AnyRow]));

  // An e-mailed statement takes along the money that another phone books for it meanwhile.
  const isDeleted = (key: string) => [key, key.replace('money_in mi-', 'milk ')].some((one) => book.deleted.has(one));
  for (const key of book.deleted) if (rows.has(key)) wrong.push(`deleted row is back: ${key}`);
  for (const key of rows.keys())
    if (!book.cells.has(`${key} id`) && !SETTLED_BY_RUNS.test(key)) wrong.push(`row that nobody made: ${key}`);
  for (const [cell, changes] of book.cells) {
    const [, key = '', column = ''] = /^(.*) (\w+)$/.exec(cell) ?? [];
    if (key.startsWith('meta ') || isDeleted(key)) continue;
    const row = rows.get(key);
    if (!row) column === 'id' && wrong.push(`row lost: ${key}`);
    else if (key.startsWith('flock ') && column === 'headCount') {
      const heads = book.heads.get(String(row.id))!;
      if (!Number.isNaN(heads) && row.headCount !== heads)
        wrong.push(`heads lost: ${key} has ${row.headCount}, not ${heads}`);
    } else if (column !== 'photoUri' && !FILLED_BY_RUNS.includes(column) && !mayBe(changes, row[column]!)) {
      if (/^(kind|reportedAt|createdAt|happenedAt|dueDate|animalTag)$/.test(column) && SETTLED_BY_RUNS.test(key))
        continue;
      if (row.kind === TAKEN_BACK) continue; // whatever else stands there
      if (key.startsWith('money_in mi-')) continue; // of two confirmations it follows that of its milk statement
      if (/^(status|arrivedOn)$/.test(column)) continue; // they follow from the moves that stand
      if (column === 'details' && !rows.has(`fields ${row.fieldId}`)) continue; // a field that is deleted leaves its name
      if (column === 'happenedAt' && row.type === 'death') continue; // of a death on two days the farm's stands
      wrong.push(`edit lost: ${cell} is ${row[column]} after ${JSON.stringify(changes)}`);
    } else if (isBlank(row[column]) && !/^(photoUri|reportedAt|arrivedOn)$/.test(column) && isForgotten(changes))
      wrong.push(`not filled: ${cell} after ${JSON.stringify(changes)}`);
  }
  wrong.push(...checkDoubles(rows, book), ...checkWhereabouts(rows));

  for (const [key, { gross, moneyInId }] of rows) {
    if (!key.startsWith('milk ') || !moneyInId) continue;
    const money = rows.get(`money_in ${moneyInId}`);
    if (money?.gross !== gross) wrong.push(`${key} says ${gross}, and its money ${money?.gross}`);
  }

  for (const phone of phones) {
    let count = 0;
    for (const table of SYNCED)
      for (const row of phone.db.prepare(`SELECT * FROM ${table}`).all() as AnyRow[]) {
        count++;
        const held = rows.get(`${table} ${row.id}`);
        if (!held) wrong.push(`only on phone ${phone.name}: ${table} ${row.id}`);
        else
          for (const column of columnsOf(table))
            if (column !== 'photoUri' && row[column] !== held[column])
              wrong.push(
                `phone ${phone.name} differs: ${table} ${row.id} ${column} is ${row[column]}, not ${held[column]}`,
              );
        const photo = row.photoUri && phone.files.has(String(row.photoUri));
        if (photo && !row.photoUrl && !row.docPath) wrong.push(`photo not sent: ${table} ${row.id}`);
      }
    if (count !== rows.size) wrong.push(`phone ${phone.name} has ${count} rows, not ${rows.size}`);
  }
  return [...wrong, ...checkSettings(host, code, book, phones)];
}
type Stored = { tbl: string; id: string; row: string };

const isBlank = (value: AnyRow[string] | undefined) => value === undefined || value === null || value === '';

/** Whether one phone had a value that nobody took away, and another made the same row without. */
function isForgotten(changes: Change[]) {
  const made = changes.filter(({ was }) => was === undefined);
  const isEmptied = changes.some(({ was, value }) => !isBlank(was) && isBlank(value));
  return made.length > 1 && !isEmptied && changes.some(({ value }) => !isBlank(value));
}

/** What two phones wrote down apart may stand there but once. */
function checkDoubles(rows: Map<string, AnyRow>, { cells }: Book) {
  const wrong: string[] = [];
  const known = new Map<string, string>();
  const retagged = new Set(
    [...cells].flatMap(([cell, changes]) => (/ tag$/.test(cell) ? changes.map(({ was }) => was) : [])),
  );
  for (const [key, { tag, dob, parcelRef, geometry }] of rows) {
    const isAnimal = key.startsWith('animals ') && isWholeTag(String(tag)) && !retagged.has(tag);
    const thing = isAnimal ? `${tag} ${dob}` : key.startsWith('fields ') && parcelRef ? String(geometry) : key;
    if (known.has(thing)) wrong.push(`there twice: ${known.get(thing)} and ${key}`);
    known.set(thing, key);
  }
  return wrong;
}

/** Where each animal is, and what is owed for it, follow from its deaths and moves. */
function checkWhereabouts(rows: Map<string, AnyRow>) {
  const wrong: string[] = [];
  const all = <T>(table: Synced) =>
    [...rows].flatMap(([key, row]) => (key.startsWith(`${table} `) ? (row as unknown as T) : []));
  const moves = groupBy(
    all<AnimalEvent>('events')
      .filter(({ type, animalId }) => animalId && /^(death|movement)/.test(type))
      .sort((a, b) => (when(a) < when(b) ? -1 : 1)),
    ({ animalId }) => animalId,
  );
  const reports = groupBy(all<Row<'reports'>>('reports'), ({ animalId }) => animalId);
  for (const animal of all<AnimalRecord>('animals')) {
    const { id, status, arrivedOn } = animal;
    const theirs = withListed(animal, moves.get(id) ?? []);
    const is = `${status} since ${arrivedOn}`;
    const mayBeGone = !theirs.length && (reports.get(id) ?? []).some(isOfArrival); // whose arrival was taken back
    const follows = `${mayBeGone ? status : statusAfter(theirs)} since ${arrivalAmong(theirs)}`;
    if (is !== follows) wrong.push(`animal ${id} is ${is}, and not ${follows}`);
    const isOwed = (event: AnimalEvent) => !isByList(event) && !isUnwritten(event);
    const happened = theirs.filter(isOwed).map((event) => whatIs(event.type, event));
    // What has no `reportedAt` will be filed. Nobody has done so here: that must be all that happened, and nothing else.
    const open = (reports.get(id) ?? []).filter(({ reportedAt }) => !reportedAt);
    const owed = open.map((report) => whatIs(report.kind, report));
    for (const what of new Set([...happened, ...owed])) {
      const count = (all: string[]) => all.filter((one) => one === what).length;
      const [times, told] = [count(happened), count(owed)];
      if (!told || told > times || (told > 1 && what === 'death'))
        wrong.push(`${id} ${what}: happened ${times} times, and will be reported ${told} times`);
    }
  }
  return wrong;
}

/** Of cattle that a list has as bought in, their record alone tells when they came. */
function withListed({ id, arrivedOn, createdAt }: AnimalRecord, moves: AnimalEvent[]) {
  const isTold = moves.some(({ type, happenedAt }) => type === 'movement_on' && happenedAt === arrivedOn);
  if (!arrivedOn || isTold) return moves;
  return [...moves, unwrittenArrival(id, arrivedOn, createdAt)].sort((a, b) => (when(a) < when(b) ? -1 : 1));
}

function checkSettings(host: Host, code: string, book: Book, phones: Phone[]) {
  const wrong: string[] = [];
  const changesOf = (key: string) => book.cells.get(`meta ${key} value`) ?? [];
  for (const key of [...SETTING_KEYS, ...BUSINESS_KEYS]) {
    const found = phones.map(({ db }) => db.prepare('SELECT value FROM meta WHERE key = ?').get(key) as Setting);
    const values = found.map((setting) => setting?.value || null);
    if (new Set(values).size > 1) wrong.push(`phones differ: setting ${key} is ${values.join(' and ')}`);
    const changes = changesOf(key);
    if (
      changes.length &&
      values.length &&
      !mayBe(changes, values[0]!) &&
      !changes.some((one) => one.value === values[0] && one.value === null)
    )
      wrong.push(`edit lost: setting ${key} is ${values[0]} after ${JSON.stringify(changes)}`);
  }
  return wrong;
}
type Setting = { value: string | null } | undefined;
