import { tagKey } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { fmtShortDate } from '@/lib/base/format';
import { groupBy } from '@/lib/base/groupBy';
import { select } from '@/lib/store/db';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { concernsBcms, type RegulatoryReport } from '@/lib/store/herd/reports';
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

type Beast = Pick<AnimalRecord, 'id' | 'tag' | 'dob' | 'breed' | 'sex' | 'damTag' | 'passportAppliedAt'>;
type Report = Pick<RegulatoryReport, 'animalId' | 'animalTag' | 'kind' | 'happenedAt' | 'place' | 'reportedAt'>;
/** `off` is a move off or a death. */
type Stay = { on?: Report; off?: Report };

export async function buildRegister(): Promise<HoldingRegister> {
  const [cattle, reports, { farmName = '', holdingAddress = '', cph = '' }] = await Promise.all([
    select<Beast>(
      undefined,
      `SELECT id, tag, dob, breed, sex, damTag, passportAppliedAt FROM animals WHERE species = 'cattle'
       ORDER BY COALESCE(dob, '') = '', dob, tag`,
    ),
    select<Report>(
      undefined,
      `SELECT animalId, animalTag, kind, happenedAt, place, reportedAt FROM reports ORDER BY happenedAt, createdAt`,
    ),
    metaTexts(['farmName', 'holdingAddress', 'cph']),
  ]);
  const reportsOf = finder(reports);
  const rows: RegisterRow[] = [];
  const gaps = new Set<string>();
  for (const beast of cattle)
    stays(reportsOf(beast)).forEach((stay, i) => {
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

/** Pairs the moves on with those off, the earliest first. An animal that never moved has one stay without either. */
function stays(reports: readonly Report[]): Stay[] {
  if (!reports.length) return [{}];
  const found: Stay[] = [];
  for (const report of reports) {
    const open = report.kind !== 'movement_on' && found.find(({ on, off }) => on && !off);
    if (open) open.off = report;
    else found.push(report.kind === 'movement_on' ? { on: report } : { off: report });
  }
  return found;
}

const DIED_HERE = 'Died on holding';

function rowOf(no: number, beast: Beast, { on, off }: Stay, again: boolean): RegisterRow {
  const died = off?.kind === 'death';
  return {
    no,
    tag: beast.tag,
    dob: fmtShortDate(beast.dob),
    registeredBirth: beast.passportAppliedAt ? `Yes ${fmtShortDate(beast.passportAppliedAt)}` : '',
    breed: beast.breed ?? '',
    sex: beast.sex === 'male' ? 'M' : beast.sex === 'female' ? 'F' : '',
    dam: beast.damTag ? `Dam: ${beast.damTag}` : '',
    onDate: fmtShortDate(on?.happenedAt),
    onFrom: on?.place ?? '',
    offDate: fmtShortDate(off?.happenedAt),
    offTo: off?.place || (died ? DIED_HERE : ''),
    reported: [on && told('On', on, beast), off && told('Off', off, beast)].filter(Boolean).join(' · '),
    notes: [died && DIED_HERE, again && 'Further movement, same animal'].filter(Boolean).join('. '),
  };
}

/** Empty for what nobody has to tell, as the death of a calf without a tag. */
function told(way: string, { kind, reportedAt }: Report, { tag }: Beast) {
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
    off?.kind === 'movement_off' && !off.place && 'Some moves off have no destination recorded (column 10).',
  ].filter((gap) => typeof gap === 'string');

const STANDING_NOTES = [
  'Surrogate dam and sire (column 6) are not recorded by Tavrel — add them by hand if they apply.',
  'Replacement/retag numbers (the RT line of column 1) are not recorded by Tavrel.',
];
