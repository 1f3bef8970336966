import { chanceFrom } from '@/dev/chance';
import { openHost } from '@/dev/host/host';
import { serveHost } from '@/dev/host/server';
import { check } from './check';
import { overHttp, straightTo } from './network';
import { buyPhone, type Phone, type World } from './phones';
import { startTime } from './time';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

export type Game = { seed: number; edits: number; http?: boolean };

/**
 * Plays a few years of two or three phones and the service host, all from one seed, and says what was wrong in the end:
 * farmers save, edit and delete while requests get lost, phones are closed, lose signal and change farms.
 */
export async function play({ seed, edits, http }: Game, runApp: World['runApp']): Promise<string[]> {
  const chance = chanceFrom(seed);
  const time = startTime('2027-03-01T06:00:00.000Z');
  const host = openHost(':memory:', { givesAll: seed % 2 === 0 });
  const server = http ? await serveHost(host) : undefined;
  const network = server ? overHttp(server) : straightTo(host);
  const world: World = { time, chance, network, rough: false, runApp, books: new Map() };
  const wrong: string[] = [];

  const whole = (from: number, to: number) => from + Math.floor(chance() * (to - from + 1));
  const pick = <Item>(list: readonly Item[]) => list[whole(0, list.length - 1)]!;
  let words = 0;
  const draw = (phone: Phone) => ({
    whole,
    pick,
    words: () => `w${++words}`,
    photo: () => {
      if (chance() < 0.5) return undefined;
      const address = `file:///photos/${++words}.jpg`;
      phone.files.set(address, address);
      return address;
    },
  });

  const phones = ['a', 'b', 'c'].slice(0, whole(2, 3)).map((name) => buyPhone(name, world));
  /** The farm that each phone is to be on. */
  const goals = new Map<Phone, string>();
  const isThere = (phone: Phone) => world.books.get(goals.get(phone) ?? '') === phone.book;
  const saves = new Set<string>();

  /** The farmer saves something, and goes on without waiting for it. */
  const save = (phone: Phone, isFirst = false) => {
    const name = `${phone.name}${words++}`;
    saves.add(name);
    const { app } = phone;
    app.edit(draw(phone), isFirst).then(
      () => saves.delete(name),
      (error) => wrong.push(`a save failed: ${error}`),
    );
  };

  /** Something may happen to a phone, and time passes. */
  const pass = async () => {
    const phone = pick(phones);
    const what = chance();
    if (what < 0.03) {
      for (const name of saves) if (name.startsWith(phone.name)) saves.delete(name); // nobody will hear of them
      phone.close();
      await time.sleep(3000); // what it had sent arrives before the app is open again
      await phone.open();
    } else if (what < 0.04) phone.silentUntil = time.now() + chance() * 21 * DAY;
    else if (what < 0.05) phone.off = (chance() - 0.5) * pick([MINUTE, DAY, 800 * DAY]);
    else if (what < 0.06) goals.set(phone, pick([...world.books.keys()]));
    else if (what < 0.12 && !isThere(phone)) phone.app.joinFarm(goals.get(phone)!).catch(() => {});
    const pause = chance();
    await time.sleep(chance() * (pause < 0.7 ? 3000 : pause < 0.97 ? 10 * MINUTE : 5 * DAY));
  };

  const playYears = async () => {
    for (const phone of phones) await phone.open();
    const [first, second, third] = phones as [Phone, Phone, Phone?];
    for (let i = whole(0, edits / 4); i > 0; i--) {
      save(pick(phones), true); // what each has by itself before they meet
      await time.sleep(chance() * DAY);
    }
    const farm = await first.app.createFarmBackup('Hill Farm');
    await second.app.joinFarm(farm);
    for (const phone of phones) goals.set(phone, farm);
    const start = chance();
    // The third phone joins at once, has records of its own that come along, or a farm of its own that it leaves.
    if (third && start < 0.3) await third.app.joinFarm(farm);
    else if (third && start < 0.6) await third.app.createFarmBackup('Low Barn');

    world.rough = true;
    for (let i = 0; i < edits; i++) {
      await pass();
      save(pick(phones));
    }
    world.rough = false;
    for (const phone of phones) phone.silentUntil = 0;
    await time.sleep(DAY); // what is under way ends
    for (const phone of phones) if (!isThere(phone)) await phone.app.joinFarm(goals.get(phone)!);
    for (let round = 0; round < 4; round++) for (const phone of phones) await phone.app.syncNow();
    await time.sleep(DAY);
  };

  try {
    await time.until(playYears());
    if (saves.size) wrong.push(`${saves.size} saves never ended`);
    for (const [code, book] of world.books) {
      const members = phones.filter((phone) => phone.book === book);
      wrong.push(...check(host, code, book, members));
    }
  } catch (error) {
    wrong.push(`the game ended early: ${error instanceof Error ? error.stack : error}`);
  }
  await server?.stop();
  for (const { db } of phones) db.close();
  host.db.close();
  return wrong;
}
