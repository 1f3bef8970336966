import { bareTag } from '@/lib/base/compareTags';
import { isDay, todayHere } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { isSheepTag, isTag } from '@/lib/base/tags';
import type { RegulatoryReport } from '@/lib/store/herd/reports';

/** The file that a farmer uploads on CTS Online, which then fills in the register's form for movements and deaths. */

/** No more lines than this in one file. */
export const CTS_MAX_ROWS = 500;

/** What the register calls each kind. */
const CODES: Record<string, string> = { movement_on: '2', movement_off: '3', death: '7' };

type Reported = Pick<RegulatoryReport, 'animalTag' | 'happenedAt'> & { kind: string };

type CtsFile<Report extends Reported = Reported> = {
  /** Without its ending. */
  filename: string;
  csv: string;
  /** How many reports it holds. */
  rows: number;
  /** The reports that it leaves out. */
  skipped: Report[];
};

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** TVL-1005-0930 on 5 October at half past nine. */
export const ctsFilename = (at = new Date()) =>
  `TVL-${twoDigits(at.getMonth() + 1)}${twoDigits(at.getDate())}-${twoDigits(at.getHours())}${twoDigits(at.getMinutes())}`;

/** The made-up cattle of a test farm, which all have one herd mark, are never reported. */
function isMadeUp(tag: string) {
  const testHerd = process.env.EXPO_PUBLIC_TEST_HERD;
  return !!testHerd && tag.startsWith(testHerd);
}

const isAhead = ({ happenedAt }: Reported) => isDay(happenedAt) && happenedAt > todayHere();

/** Whether the register takes a report from a file: it must name an animal by a full cattle tag, and a day that has come. */
function fits(report: Reported) {
  const { animalTag, kind, happenedAt } = report;
  const tag = bareTag(animalTag);
  return isTag(tag) && !isSheepTag(tag) && !isMadeUp(tag) && !!CODES[kind] && isDay(happenedAt) && !isAhead(report);
}

/** Fields apart by commas, the last ones empty. */
const line = (fields: readonly (string | number)[], length: number) =>
  [...fields, ...Array<string>(length - fields.length).fill('')].join(',');

/** The file of the reports, in their order, as far as they fit. */
export function buildCtsFile<Report extends Reported>(reports: readonly Report[], at = new Date()): CtsFile<Report> {
  const filename = ctsFilename(at);
  const taken = new Set(reports.filter(fits).slice(0, CTS_MAX_ROWS));
  const details = [...taken].map(({ animalTag, kind, happenedAt }, i) =>
    line([filename, 'D', i + 1, 'ET', bareTag(animalTag), CODES[kind]!, fmtDate(happenedAt)], 27),
  );
  return {
    filename,
    csv: [line([filename, 'H', 'BEM', taken.size], 14), ...details].join('\r\n'),
    rows: taken.size,
    skipped: reports.filter((report) => !taken.has(report)),
  };
}

/** What to say of a file that left some out. Of these, the ones that fit only came too late for it. */
export function leftOutWords({ rows, skipped }: CtsFile) {
  const next = skipped.filter(fits).length;
  const ahead = skipped.filter(isAhead).length;
  const unfit = skipped.length - next - ahead;
  return [
    `${rows} in the file.`,
    next && `${next} more ${next === 1 ? 'goes' : 'go'} in the next file, once these are marked as filed.`,
    ahead && `${ahead} left out until the day has come.`,
    unfit && `${unfit} left out — they need a full UK eartag before BCMS will take them.`,
  ]
    .filter(Boolean)
    .join(' ');
}
