import { isDay } from '@/lib/base/days';
import { isTag } from '@/lib/base/tags';
import type { CtsBirth } from '@/lib/store/herd/reports';
import type { Row } from '@/lib/store/schema';
import { first, type Host } from './host';
import { todayOf } from './play';
import { writeRecords } from './records';
import { cattleOf, herdFile, herdOf, owedReports } from './register';

/**
 * The host as the farm's agent with the cattle register, from the day after the signed form came. It does its work of a
 * day when the farm first asks something that day, with the records as they lay here overnight.
 */

type Agency = { signedOn: string; filedOn: string | null; births: string; herd: string | null };

const agencyOf = (host: Host, farm: string) => first<Agency>(host.db, 'SELECT * FROM agencies WHERE farm = ?', farm);

/** Takes the signed form. One signed twice changes nothing. */
export const takeForm = (host: Host, farm: string) =>
  host.db.prepare("INSERT OR IGNORE INTO agencies VALUES (?, ?, NULL, '[]', NULL)").run(farm, todayOf(host));

export const isAgent = (host: Host, farm: string) => !!agencyOf(host, farm)?.filedOn;

/** The births that wait to be registered; none are told of before the host is the agent. */
export function birthsOf(host: Host, farm: string): CtsBirth[] | undefined {
  const agency = agencyOf(host, farm);
  return agency?.filedOn ? JSON.parse(agency.births) : undefined;
}

/** The farm's herd as the register gave it out on the last morning; nothing where it had no cattle. */
export function morningList(host: Host, farm: string) {
  const agency = agencyOf(host, farm);
  return agency?.herd ? { takenAt: `${agency.filedOn}T04:00:00.000Z`, csv: agency.herd } : {};
}

export function doMorning(host: Host, farm: string) {
  const agency = agencyOf(host, farm);
  const today = todayOf(host);
  if (!agency || agency.signedOn >= today || (agency.filedOn && agency.filedOn >= today)) return;
  fileReports(host, farm, today);
  const births = registerBirths(host, farm, JSON.parse(agency.births), today);
  const herd = herdOf(host, farm);
  host.db
    .prepare('UPDATE agencies SET filedOn = ?, births = ?, herd = ? WHERE farm = ?')
    .run(today, JSON.stringify(births), herd.length ? herdFile(herd, today) : null, farm);
}

/** Files the movements and deaths. The register takes none of an animal without a full tag, and none dated ahead. */
function fileReports(host: Host, farm: string, today: string) {
  const tags = new Map(cattleOf(host, farm).map(({ id, tag }) => [id, tag]));
  const filed = owedReports(host, farm).filter(
    ({ animalId, happenedAt }) => isTag(tags.get(animalId!)) && happenedAt <= today,
  );
  const rows = filed.map((report) => ({ ...report, reportedAt: today }));
  writeRecords(host.db, farm, 'reports', rows);
}

/** A birth goes into the batch on one morning, and the register has it on the next, also of a calf that died meanwhile. */
function registerBirths(host: Host, farm: string, before: CtsBirth[], today: string): CtsBirth[] {
  const sent = new Set(before.filter(({ inBatch }) => inBatch).map(({ animalId }) => animalId));
  const owed = cattleOf(host, farm).filter(
    ({ id, status, passportAppliedAt, arrivedOn, dob }) =>
      (status === 'on_farm' || sent.has(id)) && !passportAppliedAt && !arrivedOn && isDay(dob) && dob <= today,
  );
  const isDone = (calf: Row<'animals'>) => sent.has(calf.id) && !whyRefused(calf);
  const registered = owed.filter(isDone).map((calf) => ({ ...calf, passportAppliedAt: today }));
  writeRecords(host.db, farm, 'animals', registered);
  return owed
    .filter((calf) => !isDone(calf))
    .map((calf) => ({ animalId: calf.id, inBatch: !whyRefused(calf), note: whyRefused(calf) }));
}

function whyRefused({ tag, damTag, breed, sex }: Row<'animals'>) {
  if (!isTag(tag)) return "BCMS doesn't know its tag number";
  if (!isTag(damTag)) return "BCMS doesn't know its mother's tag";
  if (!breed) return 'BCMS asks for its breed';
  return sex ? null : 'BCMS asks whether it is a bull or a heifer';
}
