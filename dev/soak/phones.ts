import { DatabaseSync, type StatementSyncInstance } from '@photostructure/sqlite';
import type { Fault } from '@/dev/host/server';
import type { Value } from '@/lib/device/sqlite';
import type { Device } from './device';
import type { Network } from './network';
import type * as App from './phone';
import type { Time } from './time';
import { moveInto, newBook, trace, type Book } from './trace';

export type Chance = () => number;

/** What surrounds the phones. */
export type World = {
  time: Time;
  chance: Chance;
  network: Network;
  /** Whether requests get lost, and phones stop for a moment in the middle of their work. */
  rough: boolean;
  /** Runs the app's code with the names that it finds around it. */
  runApp: (names: Record<string, unknown>) => typeof App;
  books: Map<string, Book>;
};

export type Phone = ReturnType<typeof buyPhone>;

/** A new one each time: a lasting one would hold on to all that ever waited for it. */
const never = () => new Promise<never>(() => {});

/** A phone: its database and files stay through every start of the app, and its clock goes as it likes. */
export function buyPhone(name: string, world: World) {
  const { time, chance } = world;
  const db = new DatabaseSync(':memory:');
  const files = new Map<string, string>();
  const statements = new Map<string, StatementSyncInstance>();
  const prepare = (sql: string) => {
    let statement = statements.get(sql);
    if (!statement) statements.set(sql, (statement = db.prepare(sql)));
    return statement;
  };
  let notes: ReturnType<typeof trace> | undefined;
  let isFarmers = false;
  let sessions = 0;
  let farmsLeft = 0;

  const phone = {
    name,
    db,
    files,
    secrets: new Map<string, string>(),
    /** How far the phone's clock is off, in ms. */
    off: 0,
    /** There is no signal before this moment. */
    silentUntil: 0,
    /** What the farmers of this phone's farm did. */
    book: newBook(),
    app: undefined as unknown as typeof App,
    /** Opens the app, after closing the one that ran: at once, wherever it was. */
    async open() {
      phone.close();
      phone.app = world.runApp(surroundings(sessions));
      await phone.app.start();
      notes ??= trace(db, () => `${name}${farmsLeft}`); // who comes back to a farm begins there anew
    },
    close() {
      sessions++;
      if (db.isTransaction) db.exec('ROLLBACK');
      notes?.undone();
      isFarmers = false;
    },
  };

  /** The farm's code as the phone has it; the book follows the phone from farm to farm. */
  let code: string | null = null;
  const followFarm = () => {
    const now = prepare(`SELECT value FROM meta WHERE key = 'farmCode'`).get() as { value: string } | undefined;
    if (!now || now.value === code) return;
    const others = world.books.get(now.value);
    const book = others ?? newBook();
    if (code === null) moveInto(book, phone.book, !!others);
    else farmsLeft++;
    world.books.set((code = now.value), (phone.book = book));
  };

  const ran = (sql: string) => {
    if (sql === 'BEGIN') isFarmers = false;
    else if (sql === 'ROLLBACK') notes?.undone();
    else if (sql === 'COMMIT') {
      notes?.done(phone.book, isFarmers);
      followFarm();
    }
  };

  function surroundings(session: number) {
    const ended = () => session !== sessions;
    /** What the phone itself answers; the app may be closed before it hears of it. */
    const soon = async <T>(work: () => T): Promise<T> => {
      if (ended()) return never();
      const result = work();
      if (world.rough && chance() < 0.01) await time.sleep(chance() * 3000);
      return ended() ? never() : result;
    };
    const device: Device = {
      openFile: async () => ({
        all: <Row>(sql: string, ...values: Value[]) => soon(() => prepare(sql).all(...values) as Row[]),
        run: (sql, ...values) =>
          soon(() => {
            const { changes } = prepare(sql).run(...values);
            ran(sql);
            return changes;
          }),
        close: async () => {},
      }),
      files,
      secrets: phone.secrets,
      editing: () => void (isFarmers = true),
    };
    const now = () => time.now() + phone.off;
    class PhoneDate extends Date {
      constructor(...given: [] | [number]) {
        super(...((given.length ? given : [now()]) as [number]));
      }
      static override now = now;
    }
    return {
      device,
      globalThis: {},
      Date: PhoneDate,
      Math: Object.assign(Object.create(Math), { random: chance }),
      setTimeout: (work: () => void, ms: number) => {
        const timer = { on: true };
        time.after(ms, () => timer.on && !ended() && work());
        return timer;
      },
      clearTimeout: (timer?: { on: boolean }) => void (timer && (timer.on = false)),
      fetch: (path: string, asked: RequestInit) =>
        new Promise((resolve, reject) => {
          asked.signal?.addEventListener('abort', () => reject(new Error('Aborted')));
          const fail = () => reject(new TypeError('fetch failed'));
          if (time.now() < phone.silentUntil) return time.after(100, fail);
          const key = new Headers(asked.headers).get('authorization')?.replace('Bearer ', '');
          const fault = world.rough ? faultFrom(chance) : undefined;
          time.after(50 + chance() * 1000, async () => {
            const reply = await world.network({ path, key, body: String(asked.body) }, fault);
            const answeredAt = new Date(time.now()).toUTCString();
            time.after(50 + chance() * 1000, () => {
              if (ended()) return;
              if (reply) resolve(new Response(reply.text, { status: reply.status, headers: { date: answeredAt } }));
              else if (fault !== 'never') fail();
            });
          });
        }),
    };
  }

  return phone;
}

function faultFrom(chance: Chance): Fault | undefined {
  const drawn = chance();
  if (drawn < 0.04) return 'lost';
  if (drawn < 0.08) return 'reply lost';
  if (drawn < 0.12) return 'twice';
  if (drawn < 0.13) return 'never';
  if (drawn < 0.14) return 'error';
  return undefined;
}
