import { bareTag } from '@/lib/base/compareTags';
import { isDay } from '@/lib/base/days';
import { isTag } from '@/lib/base/tags';
import { breedCode, BREEDS } from '@/lib/herd/breeds';
import type { Row } from '@/lib/store/schema';
import type { Host } from './host';
import { pick, recordsOf } from './play';

/** Plays the cattle register. It knows of a farm's cattle what the farm has sent the host, and nothing of sheep. */

export const cattleOf = (host: Host, farm: string) =>
  recordsOf(host, farm, 'animals').filter(({ species }) => species === 'cattle');

export const owedReports = (host: Host, farm: string) =>
  recordsOf(host, farm, 'reports').filter(({ reportedAt }) => !reportedAt);

/** The cattle that the register has on the holding: one whose departure or death it wasn't told of is still there. */
export function herdOf(host: Host, farm: string) {
  const owed = new Map(owedReports(host, farm).map(({ animalId, kind }) => [animalId, kind]));
  return cattleOf(host, farm).filter(({ id, tag, status, passportAppliedAt, arrivedOn }) => {
    if (!isTag(tag) || !(passportAppliedAt || arrivedOn)) return false;
    return status === 'on_farm' ? owed.get(id) !== 'movement_on' : owed.has(id);
  });
}

const codeOf = (breed: string | null) => {
  const code = breedCode(breed ?? '');
  return BREEDS[code] ? code : undefined;
};

const slashed = (day: string | null) => (isDay(day) ? day.split('-').reverse().join('/') : '');

/** The herd file of those cattle, as the register gives it out on that day. */
export function herdFile(cattle: readonly Row<'animals'>[], day: string) {
  const lines = cattle.map(({ tag, breed, sex, dob, damTag, arrivedOn }, i) => [
    ...[i + 1, 'A', 0, bareTag(tag), codeOf(breed) ?? '', sex?.[0]?.toUpperCase() ?? '', slashed(dob)],
    ...[bareTag(damTag), '', '', slashed(arrivedOn)],
  ]);
  return [['CHD', 'H', '', slashed(day), ''], ...lines, ['CHD', 'T', cattle.length]].map(String).join('\n');
}

/** What the register's web service says of one tag. What the farm doesn't know of the animal either is made up. */
export function lookUp(cattle: readonly Row<'animals'>[], asked: string) {
  const tag = bareTag(asked);
  const known = cattle.find((animal) => bareTag(animal.tag) === tag);
  return {
    tag,
    sex: known?.sex || pick(`sex ${tag}`, ['male', 'female']),
    dob: isDay(known?.dob) ? known.dob : pick(`dob ${tag}`, ['2024-01-01', '2024-02-02', '2024-03-03']),
    breedCode: codeOf(known?.breed ?? null) ?? pick(`breed ${tag}`, ['AAX', 'LIMX', 'CHX', 'HEX']),
  };
}
