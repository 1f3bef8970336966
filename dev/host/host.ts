import { createHash, randomBytes } from 'node:crypto';
import { DatabaseSync, type DatabaseSyncInstance } from '@photostructure/sqlite';
import type { Action, SyncActions } from '@/lib/link/actions';
import type { Path, Request } from '@/lib/link/ask';
import type { Refused } from '@/lib/link/failures';
import { HMRC_TABLES } from './hmrc/tables';
import { LEDGER_TABLES } from './ledger/tables';
import { RECORD_TABLES } from './records';

export type HostDb = Pick<DatabaseSyncInstance, 'prepare' | 'exec' | 'close'>;

/**
 * Stands in for the system's service host in development and tests. What only the outside world knows, such as what the
 * tax office holds, it plays (see play.ts), and a test can lay another answer ready.
 */
export type Host = {
  db: HostDb;
  answers: Answers;
  /** How far the host's day is ahead of this computer's: a test moves it on, and has the next morning at once. */
  clock: { daysAhead: number };
  /** The rows of a farm to show a new phone; without it no test farm is offered. */
  testHerd?: () => Record<string, Record<string, string | number | null>[]>;
  /** Answers each pull with all of a farm's rows, as the system's own host does, and not only with what the phone lacks. */
  givesAll?: boolean;
  /** How long the support team takes to answer a message, in ms. Without it nobody answers. */
  answersAfter?: number;
};

/**
 * Who asks: the phone's own number, and the farm's code, or '' for none. Asked over HTTP also where the host was reached,
 * and the app's own address in a browser.
 */
export type Asker = { phone: number | undefined; farm: string; page?: Page };
export type Page = { host: string; origin?: string };

/** How the host answers what is asked at a path. */
export type Answer<R extends Request = Request> = (host: Host, body: R['ask'], from: Asker) => R['reply'];

/** The same by action, for some of those at /api/sync. */
export type Actions<A extends Action> = { [K in A]: Answer<SyncActions[K]> };

/** An answer laid ready: a reply, a refusal, or what makes one out of the request and the host's usual answer. */
export type Laid<R extends Request = Request> =
  R['reply'] | Refused | ((body: R['ask'], usual: () => R['reply']) => R['reply']);
type Answers = { [A in Action]?: Laid<SyncActions[A]> } & { [P in Path]?: Laid };

const TABLES = `
  ${RECORD_TABLES}
  CREATE TABLE IF NOT EXISTS phones (id INTEGER PRIMARY KEY, key TEXT UNIQUE, name TEXT, phone TEXT, region TEXT,
    farmTypes TEXT, pushToken TEXT);
  CREATE TABLE IF NOT EXISTS farms (code TEXT PRIMARY KEY, name TEXT, workerCode TEXT, business TEXT, refCode TEXT,
    referredBy TEXT, settingsAt INTEGER NOT NULL DEFAULT 0);
  CREATE TABLE IF NOT EXISTS farm_starts (farm TEXT PRIMARY KEY, day TEXT);
  CREATE TABLE IF NOT EXISTS members (farm TEXT, phone INTEGER, PRIMARY KEY (farm, phone));
  CREATE TABLE IF NOT EXISTS workers (phone INTEGER PRIMARY KEY, farm TEXT, name TEXT);
  CREATE TABLE IF NOT EXISTS desks (key TEXT PRIMARY KEY, code TEXT UNIQUE, madeAt INTEGER, farm TEXT, phone INTEGER,
    token TEXT, label TEXT, since TEXT, lastSeen TEXT);
  CREATE TABLE IF NOT EXISTS desk_emails (farm TEXT, email TEXT, PRIMARY KEY (farm, email));
  CREATE TABLE IF NOT EXISTS last_farms (phone INTEGER PRIMARY KEY, farm TEXT);
  CREATE TABLE IF NOT EXISTS settings (farm TEXT, key TEXT, value TEXT, at INTEGER, PRIMARY KEY (farm, key));
  CREATE TABLE IF NOT EXISTS settings_sent (farm TEXT, phone INTEGER, key TEXT, value TEXT, PRIMARY KEY (farm, phone, key));
  CREATE TABLE IF NOT EXISTS files (path TEXT PRIMARY KEY, farm TEXT, type TEXT, content BLOB);
  CREATE TABLE IF NOT EXISTS parts (farm TEXT, upload TEXT, part INTEGER, content BLOB, PRIMARY KEY (farm, upload, part));
  CREATE TABLE IF NOT EXISTS messages (id TEXT PRIMARY KEY, farm TEXT, sentAs TEXT, role TEXT, body TEXT, createdAt TEXT,
    mediaPath TEXT, UNIQUE (farm, sentAs));
  CREATE TABLE IF NOT EXISTS agencies (farm TEXT PRIMARY KEY, signedOn TEXT, filedOn TEXT, births TEXT, herd TEXT);
  CREATE TABLE IF NOT EXISTS ctws_logins (farm TEXT PRIMARY KEY, user TEXT, cph TEXT, checkedAt TEXT);
  CREATE TABLE IF NOT EXISTS mailboxes (farm TEXT, provider TEXT, account TEXT, seen INTEGER NOT NULL DEFAULT 0,
    filed INTEGER NOT NULL DEFAULT 0, lastScanAt TEXT, filedToo TEXT NOT NULL DEFAULT '',
    PRIMARY KEY (farm, provider, account));
  CREATE TABLE IF NOT EXISTS forwardings (farm TEXT PRIMARY KEY, isDone INTEGER NOT NULL DEFAULT 0);
  CREATE TABLE IF NOT EXISTS sign_ins (token TEXT PRIMARY KEY, farm TEXT, provider TEXT, account TEXT, returnUrl TEXT);
  CREATE TABLE IF NOT EXISTS outbox (sign TEXT PRIMARY KEY, sentAt TEXT, sender TEXT, recipient TEXT, subject TEXT,
    body TEXT, attached TEXT, reply TEXT);
  CREATE TABLE IF NOT EXISTS invoice_numbers (farm TEXT PRIMARY KEY, seq INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS year_ends (farm TEXT, fromDay TEXT, toDay TEXT, answers TEXT, notes TEXT,
    PRIMARY KEY (farm, fromDay, toDay));
  CREATE TABLE IF NOT EXISTS job_pages (token TEXT PRIMARY KEY, farm TEXT, jobId TEXT, contractor TEXT, revision INTEGER,
    job TEXT, type TEXT, picture BLOB);
  CREATE TABLE IF NOT EXISTS job_answers (id TEXT PRIMARY KEY, farm TEXT, token TEXT, jobId TEXT, status TEXT, note TEXT,
    at TEXT);
  ${HMRC_TABLES}
  ${LEDGER_TABLES}
  CREATE TABLE IF NOT EXISTS crashes (at TEXT, report TEXT);
`;

export function openHost(file = ':memory:', options: Partial<Omit<Host, 'db'>> = {}): Host {
  const db = openDb(file);
  db.exec('PRAGMA journal_mode = WAL');
  db.exec(TABLES);
  return { answers: {}, clock: { daysAhead: 0 }, ...options, db };
}

/** Keeps each statement once it is prepared, which takes longer than running it. */
function openDb(name: string): HostDb {
  const file = new DatabaseSync(name, { timeout: 30_000 }); // another host may be writing
  const statements = new Map<string, ReturnType<HostDb['prepare']>>();
  const prepare = (sql: string) => {
    const statement = statements.get(sql) ?? file.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
  return { prepare, exec: (sql) => file.exec(sql), close: () => file.close() };
}

/** Only a key's digest is kept. */
export const digest = (key: string) => createHash('sha256').update(key).digest('hex');

export const newKey = () => randomBytes(24).toString('base64url');

/** A code to read out over a gate: no letter or digit that passes for another. */
export const newCode = (length = 6) =>
  Array.from(randomBytes(length), (byte) => 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'[byte % 31]).join('');

/** One row, read as the caller knows it to be. */
export const first = <Row>(db: HostDb, sql: string, ...values: (string | number | null)[]) =>
  db.prepare(sql).get(...values) as Row | undefined;
