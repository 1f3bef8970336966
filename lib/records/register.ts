import { tagKey } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { fmtShortDate } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { pack } from '@/lib/base/regions';
import { select } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { IMPORTED } from '@/lib/store/herd/herdImport';
import { TAKEN_BACK } from '@/lib/store/herd/reportIds';
import { concernsBcms, type RegulatoryReport, type ReportKind } from '@/lib/store/herd/reports';
import { isByList } from '@/lib/store/herd/whereabouts';
import { metaTexts } from '@/lib/store/meta';

/**
 * The cattle register that every UK holding has to keep: a line for each stay of each animal that was ever here. It is
 * drawn from the records each time it is asked for, and stored nowhere.
 */
export type HoldingRegister = {
  rows: RegisterRow[];
  farmName: string;
  address: string;
  cph: string;
  generatedOn: string;
  /** What the keeper has to check or add by hand. */
  gaps: string[];
};

/** One line, in the columns of the official form. */
export type RegisterRow = {
  animalId: string;
  no: number;
  tag: string;
  dob: string;
  registeredBirth: string;
  breed: string;
  sex: string;
  dam: string;
  onDate: string;
  onFrom: string;
  offDate: string;
  offTo: string;
  reported: string;
  notes: string;
};

export const NOT_YET = 'NOT YET';

/** Whether a movement or death on the line has yet to be told to the cattle's authority. */
export const isUntold = ({ reported }: RegisterRow) => reported.includes(NOT_YET);

const DAY_UNKNOWN = 'day not known';

/** Whether the animal has left on a day that nobody wrote down. */
export const isUndated = ({ notes }: RegisterRow) => notes.includes(DAY_UNKNOWN);

type Beast = Pick<
  AnimalRecord,
  'id' | 'tag' | 'dob' | 'breed' | 'sex' | 'damTag' | 'status' | 'passportAppliedAt' | 'arrivedOn'
> & {
  /** Its birth was registered by somebody else, and `passportAppliedAt` is only the day of the import. */
  imported: number;
};
type Report = Pick<
  RegulatoryReport,
  'animalId' | 'animalTag' | 'kind' | 'happenedAt' | 'place' | 'reportedAt' | 'createdAt'
>;
type Event = { animalId: string; kind: ReportKind; happenedAt: string; details: string; createdAt: string };

/** A move or a death. One that only the animal's own record knows of has no `reportedAt`, not even an empty one. */
type Move = Pick<Report, 'kind' | 'happenedAt'> & Partial<Report> & { dayUnknown?: boolean };
/** `off` is a move off or a death. */
type Stay = { on?: Move; off?: Move };

export async function buildRegister(): Promise<HoldingRegister> {
  const [cattle, reports, events, { farmName = '', holdingAddress = '', cph = '' }] = await Promise.all([
    select<Beast>(
      undefined,
      `SELECT id, tag, dob, breed, sex, damTag, status, passportAppliedAt, arrivedOn,
         ? || tag IN (SELECT details FROM events WHERE type = 'note') AS imported
       FROM animals WHERE species = 'cattle' ORDER BY COALESCE(dob, '') = '', dob, tag`,
      IMPORTED,
    ),
    select<Report>(
      undefined,
      `SELECT animalId, animalTag, kind, happenedAt, place, reportedAt, createdAt FROM reports
       WHERE kind <> '${TAKEN_BACK}'`,
    ),
    select<Event>(
      undefined,
      `SELECT animalId, type AS kind, happenedAt, details, createdAt FROM events
       WHERE type IN ('movement_on', 'movement_off', 'death') ORDER BY createdAt`,
    ),
    metaTexts(['farmName', 'holdingAddress', 'cph']),
  ]);
  const reportsOf = finder(reports);
  const eventsOf = groupBy(events, ({ animalId }) => animalId);
  const rows: RegisterRow[] = [];
  const gaps = new Set<string>();
  for (const beast of cattle)
    stays(beast, movesOf(beast, reportsOf(beast), eventsOf.get(beast.id) ?? [])).forEach((stay, i) => {
      rows.push(rowOf(rows.length + 1, beast, stay, i > 0));
      for (const gap of gapsOf(beast, stay)) gaps.add(gap);
    });
  return { rows, farmName, address: holdingAddress, cph, generatedOn: todayIso(), gaps: [...gaps, ...STANDING_NOTES] };
}

/** An animal's reports. One that names no animal is found by its tag, where the animal has no others. */
function finder(reports: readonly Report[]) {
  const byId = groupBy(reports, ({ animalId }) => animalId ?? '');
  const byTag = groupBy(byId.get('') ?? [], ({ animalTag }) => tagKey(animalTag));
  return ({ id, tag }: Beast) => (byId.get(id) ?? (tagKey(tag) && byTag.get(tagKey(tag)))) || [];
}

/** All that took an animal on or off, in order: its reports, and what its own record and history know beside them. */
function movesOf({ arrivedOn }: Beast, reports: readonly Report[], events: readonly Event[]): Move[] {
  const arrival: Move[] = arrivedOn ? [{ kind: 'movement_on', happenedAt: arrivedOn }] : [];
  const known = [...arrival.filter(notAmong(reports)), ...reports];
  // Those of one day are in the order in which they were recorded: a list takes off in the morning what comes back at noon.
  const when = ({ happenedAt, createdAt = '' }: Move) => `${happenedAt} ${createdAt}`;
  return [...known, ...events.map(moveOf).filter(notAmong(known))].sort((one, other) =>
    when(one).localeCompare(when(other)),
  );
}

const notAmong = (moves: readonly Move[]) => (move: Move) =>
  !moves.some(({ kind, happenedAt }) => kind === move.kind && happenedAt === move.happenedAt);

/** One that a list took off had left before whatever was recorded of it next: they come in that order. */
function moveOf(event: Event, i: number, events: readonly Event[]): Move {
  const { kind, happenedAt, createdAt } = event;
  if (!isByList(event)) return { kind, happenedAt, createdAt };
  const [first = happenedAt] = events
    .slice(i)
    .map((next) => next.happenedAt)
    .sort();
  return { kind, happenedAt: first, createdAt, dayUnknown: true };
}

/**
 * Pairs the moves on with those off, the earliest first. An animal that never moved has one stay without either, unless it
 * was never here: then its arrival was taken back.
 */
function stays({ status }: Beast, moves: readonly Move[]): Stay[] {
  const found: Stay[] = [];
  for (const move of moves) {
    const last = found.at(-1);
    // A list may have taken off what was sold or died: the farmer knows the day.
    const open = found.find(({ on, off }) => on && !off) ?? (last?.off?.dayUnknown ? last : undefined);
    if (move.kind === 'movement_on') found.push({ on: move });
    else if (open) open.off = move;
    else if (!found.length || !move.dayUnknown) found.push({ off: move });
  }
  return found.length || status === 'moved_off' ? found : [{}];
}

const DIED_HERE = 'Died on holding';

function rowOf(no: number, beast: Beast, { on, off }: Stay, again: boolean): RegisterRow {
  const died = off?.kind === 'death';
  return {
    animalId: beast.id,
    no,
    tag: beast.tag,
    dob: fmtShortDate(beast.dob),
    registeredBirth: registered(beast),
    breed: beast.breed ?? '',
    sex: beast.sex === 'male' ? 'M' : beast.sex === 'female' ? 'F' : '',
    dam: beast.damTag ? `Dam: ${beast.damTag}` : '',
    onDate: fmtShortDate(on?.happenedAt),
    onFrom: on?.place ?? '',
    offDate: off?.dayUnknown ? '' : fmtShortDate(off?.happenedAt),
    offTo: off?.place || (died ? DIED_HERE : ''),
    reported: [on && told('On', on, beast), off && told('Off', off, beast)].filter(Boolean).join(' · '),
    notes: [departure(off), again && 'Further movement, same animal'].filter(Boolean).join('. '),
  };
}

function registered({ passportAppliedAt, imported }: Beast) {
  if (!passportAppliedAt) return '';
  return imported ? 'Yes' : `Yes ${fmtShortDate(passportAppliedAt)}`;
}

function departure(off?: Move) {
  const died = off?.kind === 'death' && DIED_HERE;
  return off?.dayUnknown ? `${died || 'Moved off'}, ${DAY_UNKNOWN}` : died;
}

/** Empty for what nobody has to tell, as the death of a calf without a tag. */
function told(way: string, { kind, reportedAt }: Move, { tag }: Beast) {
  if (reportedAt === undefined) return '';
  if (reportedAt) return `${way} Yes`;
  return concernsBcms(kind, { species: 'cattle', tag }) && `${way} ${NOT_YET}`;
}

const gapsOf = ({ dob, breed, sex, damTag }: Beast, { on, off }: Stay) =>
  [
    !dob && 'Some cattle have no date of birth recorded (column 2).',
    !breed && 'Some cattle have no breed recorded (column 4).',
    !sex && 'Some cattle have no sex recorded (column 5).',
    !damTag &&
      !on &&
      'Some cattle have neither a dam nor a recorded move onto the holding (columns 6-8) — these are usually animals imported from a herd file, and the earlier history has to come from your previous register.',
    on && !on.place && 'Some moves on have no holding recorded (column 8).',
    off?.dayUnknown &&
      `Some cattle have left without a recorded day (column 9) — they were taken off because ${pack().livestock.cattleRegister}'s list no longer had them. Record the move or death, with its day.`,
    off?.kind === 'movement_off' && !off.place && 'Some moves off have no destination recorded (column 10).',
  ].filter((gap) => typeof gap === 'string');

const STANDING_NOTES = [
  'Surrogate dam and sire (column 6) are not recorded by Tavrel — add them by hand if they apply.',
  'Replacement/retag numbers (the RT line of column 1) are not recorded by Tavrel.',
];
