import { pastDay } from '@/lib/base/when';
import { inDocuments, writeText } from '@/lib/device/files';
import { offerFile } from '@/lib/device/offerFile';
import {
  getFilingManagedByUs,
  passportsToReturn,
  reportsDue,
  type DueReport,
  type ReportKind,
} from '@/lib/store/herd/reports';
import { meta, setMeta } from '@/lib/store/meta';
import { buildCtsFile } from './ctsFile';

/** What the farm still owes the cattle register, and how the farmer gets it there. */

export async function readToFile() {
  const [due, passports, isAgent, uploaded] = await Promise.all([
    reportsDue(),
    passportsToReturn(),
    getFilingManagedByUs(),
    meta('uploadFile'),
  ]);
  return { due, passports, isAgent, together: filedTogether(due, uploaded) };
}

/** The reports to mark as filed at once: those of the last upload file while any of them is owed, else all. */
function filedTogether(due: readonly DueReport[], uploaded: readonly string[]) {
  const ids = due.map(({ id }) => id);
  const inFile = ids.filter((id) => uploaded.includes(id));
  return inFile.length ? inFile : ids;
}

/** Makes the upload file and offers it to the phone's other apps; where nothing fits in it, there is none. */
export async function shareCtsFile(due: readonly DueReport[]) {
  const file = buildCtsFile(due);
  if (!file.rows) return file;
  const address = inDocuments(`${file.filename}.csv`);
  await writeText(address, file.csv);
  // Kept before it is shared: the phone may close the app while the farmer uploads the file.
  const leftOut = new Set(file.skipped);
  const uploaded = due.filter((report) => !leftOut.has(report));
  await setMeta(
    'uploadFile',
    uploaded.map(({ id }) => id),
  );
  await offerFile(address, 'Send to CTS Online');
  return file;
}

const KINDS: Record<ReportKind, string> = { movement_on: 'Moved on', movement_off: 'Moved off', death: 'Died' };

/** Moved off 5 Oct · Hawes */
export const whatHappened = ({ kind, happenedAt, place }: DueReport) =>
  [`${KINDS[kind]} ${pastDay(happenedAt)}`, place].filter(Boolean).join(' · ');

/** A report in one line, to paste into the register's own pages. */
export const copyLine = ({ animalTag, kind, happenedAt, place }: DueReport) =>
  [animalTag, KINDS[kind], happenedAt, place].filter(Boolean).join('  ·  ');
