import { vi } from 'vitest';
import type { Host } from '@/dev/host/host';
import { recordsOf } from '@/dev/host/play';
import { addDays } from '@/lib/base/days';
import { groupBy } from '@/lib/base/groupBy';
import { sendForm } from '@/lib/herd/filing/agent';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { followHerdList } from '@/lib/today/herdList';
import { openBcms } from './bcms';
import { readDiary, type Entry } from './diary';
import { whatIsWrong } from './evening';
import { compareWith, registerCalves, REPORTED, tellBcms, writeDown } from './farmer';

const KEEPER = { cph: '12/345/6789', name: 'Mr S Thornton', address: 'Beck House' };
const SIGNATURE = { strokes: [[{ x: 1, y: 1 }]], width: 300, height: 170 };

/**
 * Lives through a diary: each evening the farmer writes into the app what it has for that day. BCMS hears of it from the
 * service host, where that is the farm's agent, else from the farmer on Sundays. It gives all that was wrong on any evening.
 */
export async function playYear(host: Host, lines: readonly string[], start: string, isAgent: boolean) {
  const diary = readDiary(lines);
  const written = new Set<Entry>();
  const bcms = openBcms(diary, written, start);
  const wrong: string[] = [];
  let today = start;
  const say = (found: readonly string[]) => wrong.push(...found.map((what) => `${today}: ${what}`));
  const at = (time: string) => vi.setSystemTime(`${today}T${time}Z`);

  const filed = new Set<string>();
  /** The service host has filed what it was sent by last night, and Home looks at the list that BCMS gave out. */
  async function morning() {
    host.answers.bcmsHerd = { takenAt: `${today}T04:00:00Z`, csv: bcms.list(today) };
    await syncNow();
    for (const { id, kind, animalTag, happenedAt, reportedAt } of recordsOf(host, farm, 'reports')) {
      const what = REPORTED[kind];
      if (!what || !reportedAt || filed.has(`${id} ${reportedAt}`)) continue;
      filed.add(`${id} ${reportedAt}`);
      say(bcms.hear(what, animalTag, happenedAt));
    }
    for (const { tag, passportAppliedAt } of recordsOf(host, farm, 'animals'))
      if (passportAppliedAt) bcms.register(tag);
    return followHerdList();
  }

  /** The farmer tells BCMS what it is owed, and on the first Sunday of a month compares his herd with its list. */
  async function sunday() {
    const date = Number(today.slice(-2));
    for (const report of await tellBcms(date % 2 > 0)) say(bcms.hear(...report));
    for (const tag of await registerCalves()) bcms.register(tag);
    if (date <= 7) await compareWith(bcms.list(addDays(today, 1)));
  }

  /** Where BCMS has heard what wasn't so, the farmer has to be told to ring them, and he does. */
  function undo({ who }: Entry, toRing: readonly number[]) {
    for (const entry of written) {
      const { animal, isTrue } = entry;
      if (isTrue || (animal ? !who.includes(animal) : who.length)) continue;
      written.delete(entry);
      const hasHeard = bcms.told.delete(entry);
      if (animal && toRing.includes(animal) !== hasHeard)
        say([`He is ${hasHeard ? 'not ' : ''}told to ring BCMS about ${animal}`]);
    }
  }

  at('09:00');
  await compareWith(bcms.list(today));
  const farm = isAgent ? await createFarmBackup('Hill Farm') : '';
  if (isAgent) await sendForm(farm, KEEPER, SIGNATURE);

  const last = diary.reduce((day, entry) => (entry.written > day ? entry.written : day), start);
  // Weekdays on which nothing happened, or the day before, are left out.
  const isBusy = (day: string) => diary.some((entry) => entry.written === day || entry.day === day);
  while (today < addDays(last, 14)) {
    today = addDays(today, 1);
    const isSunday = !new Date(today).getUTCDay();
    if (!isSunday && !isBusy(today) && !isBusy(addDays(today, -1))) continue;
    at('07:00');
    if (isAgent) await morning();
    const tonight = diary.filter((entry) => entry.written === today);
    for (const [i, [entry, ...others]] of [...groupBy(tonight, ({ line }) => line).values()].entries()) {
      at(`18:${String(i + 10)}`);
      const toRing = await writeDown(entry!, diary);
      if (entry!.what === 'undone') undo(entry!, toRing);
      else for (const one of [entry!, ...others]) written.add(one);
    }
    at('20:00');
    if (isAgent) await syncNow();
    else if (isSunday) await sunday();
    wrong.push(...(await whatIsWrong({ diary, written, told: bcms.told, start, today })));
  }
  const agree = isAgent ? (await morning()) === null : !(await compareWith(bcms.list(today)));
  if (!agree) say(['BCMS’s list and the farm’s differ']);
  const untold = diary.filter((entry) => entry.isTrue && entry.animal && entry.day > start && !bcms.told.has(entry));
  say(untold.map(({ line }) => `BCMS never heard: ${lines[line]}`));
  return wrong;
}
