import { daysBetween } from '@/lib/base/days';
import type { BreedingCounts, NewBreeding } from '@/lib/store/herd/breeding';
import { writtenOn, type Maker } from './maker';

/** What runs with the cows, and what comes in a straw: a breed's code, with the bull's name beside it. */
const BULLS = [
  ['AA', 'Hergest Duke'],
  ['LIM', 'Lingen Major'],
] as const;
const STRAWS = [
  ['HOL', 'Kington Comet'],
  ['BRB', 'Presteigne Blue'],
] as const;

/** Since each cow's last calf: service, scan, and a dairy cow's drying off; and the ewes' tupping and scan. */
export function makeBreeding(maker: Maker) {
  const { add, ago, chance, id, pick, rows, today, whole } = maker;
  const record = (back: number, event: Omit<NewBreeding, 'happenedOn'>) =>
    add('breeding', { ...event, id: id(), happenedOn: ago(back), createdAt: writtenOn(ago(back)) });

  const calved = new Map<string, number>();
  for (const { damTag, dob } of rows.animals) if (damTag && dob) calved.set(damTag, daysBetween(dob, today)); // oldest first
  for (const { id: animalId, tag, breed, femaleType, status } of rows.animals) {
    if (femaleType !== 'cow' || status !== 'on_farm') continue;
    const cow = { species: 'cattle', animalId, animalTag: tag } as const;
    const served = Math.min((calved.get(tag) ?? whole(60, 330)) - whole(45, 80), whole(200, 285));
    if (served < 0) {
      if (chance() < 0.3) record(whole(2, 20), { ...cow, kind: 'heat' });
      continue;
    }
    const isDairy = breed === 'HOL';
    const [sire, bull] = isDairy ? pick(STRAWS) : pick(BULLS);
    record(served, { ...cow, kind: 'served', method: isDairy ? 'ai' : 'bull', sire, note: bull });
    if (served < 60) continue;
    const inCalf = chance() < 0.93;
    record(served - 49, { ...cow, kind: 'scan', ...(inCalf ? { result: 'in_calf', weeks: 7 } : { result: 'empty' }) });
    if (inCalf && isDairy && served > 225) record(served - 223, { ...cow, kind: 'dry_off' });
  }

  const ewes = rows.flock.find(({ name }) => name === 'Breeding ewes');
  if (!ewes) return;
  const flock = { species: 'sheep', groupKey: ewes.name } as const;
  const counts = (count: BreedingCounts) => JSON.stringify(count);
  const part = (share: number) => Math.round(ewes.headCount * share);
  record(100, { ...flock, kind: 'tup_in', sire: 'Texel', counts: counts({ head: ewes.headCount, from: null }) });
  record(66, { ...flock, kind: 'tup_out' });
  const lambs = { empty: part(0.04), singles: part(0.26), twins: part(0.62), triplets: part(0.08) };
  record(15, { ...flock, kind: 'flock_scan', counts: counts(lambs) });
}
