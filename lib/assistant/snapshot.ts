import { landForTovo } from '@/lib/land/look/summary';
import { readBySlices } from '@/lib/link/slices';
import { select } from '@/lib/store/db';
import { latestJobs, listMachineJobs, type MachineJobRecord } from '@/lib/store/health/machines';
import { withNames } from '@/lib/store/health/treatments';
import { reportsDue } from '@/lib/store/herd/reports';
import { getVatScheme } from '@/lib/store/money/vatAndYearEnd';
import type { Row, Table } from '@/lib/store/schema';
import { notebookForTovo } from '@/lib/store/talk/notebook';

/** The farm's records as the assistant is sent them with a question. */
export type FarmSnapshot = Awaited<ReturnType<typeof farmSnapshot>>;

/** Gathers what the assistant answers from; what isn't in it stays on the phone. */
export const farmSnapshot = async () => ({
  notebook: await notebookForTovo(),
  animals: await readAll('animals', ANIMAL),
  treatments: await treatments(),
  recentEvents: await read('events', ['type', 'happenedAt', 'details'], 'ORDER BY createdAt DESC LIMIT 40'),
  receipts: await read(
    'receipts',
    ['supplier', 'total', 'vat', 'category', 'spentAt'],
    'ORDER BY createdAt DESC LIMIT 40',
  ),
  // What is still to pay, the soonest due first; then what was paid last.
  bills: await read(
    'bills',
    ['payee', 'amount', 'dueDate', 'paid'],
    'ORDER BY paid, iif(paid, 0, dueDate), dueDate DESC LIMIT 40',
  ),
  shifts: await read('shifts', ['worker', 'workedOn', 'hours', 'rate'], 'ORDER BY workedOn DESC LIMIT 60'),
  rota: await read('rota', ['worker', 'onDate', 'job'], 'ORDER BY onDate DESC LIMIT 60'),
  owedToBcms: await owedToBcms(),
  machines: await machineJobs(),
  invoicing: {
    customers: await read('customers', ['name', 'email'], 'ORDER BY name').catch(() => []),
    jobRates: await jobRates().catch(() => []),
    vatScheme: await getVatScheme(),
  },
  ...(await landOrFlock()),
  groupsExplained: GROUPS,
  withdrawalsExplained: WITHDRAWALS,
});

/** How long the farmer's question waits for the satellites, in seconds. */
const PATIENCE = 15;

/** The land tells of the sheep kept by head count too; where there is none, nothing else would. */
async function landOrFlock() {
  const land = (await landForTovo(undefined, PATIENCE).catch(() => null)) ?? undefined;
  const flock = land ? [] : await read('flock', ['name', 'headCount'], 'ORDER BY createdAt');
  return { land, flock: flock.length ? flock : undefined };
}

const ANIMAL = [
  'tag',
  'species',
  'sex',
  'dob',
  'breed',
  'damTag',
  'status',
  'passportAppliedAt',
  'groupName',
  'maleType',
  'femaleType',
  'arrivedOn',
] as const;

const TREATMENT = [
  'animalTag',
  'product',
  'batch',
  'dose',
  'treatedAt',
  'withdrawalDays',
  'withdrawalEnd',
  'withdrawalMilkEnd',
] as const;

const GROUPS =
  "Cattle sit in one group: Calf (0-2 months), Youngstock (2-12), Store cattle (12+), Finishers, or Breeding. The app moves them up on age by itself. Breeding is the farmer's own choice and is never touched automatically, and breeding stock is exempt from the 30-month and 16-month age rules. maleType is bull or steer and femaleType is cow or heifer, where the farmer has said which — null means he has not said, so count those separately rather than guessing. A bull kept for meat must be away by 16 months. arrivedOn is the date bought-in stock came onto this holding.";

const WITHDRAWALS =
  'withdrawalEnd is the last day on which an animal may not go for slaughter: it is clear from the day after. Where withdrawalDays is 0 it was never held back. Its milk may go in the tank from withdrawalMilkEnd on. Nobody knows which sheep had a dose by number, as "40 ewes": such a group is clear only when its last one is, and a sheep with a tag may have had any of them.';

type Column<T extends Table> = keyof Row<T> & string;

const read = <T extends Table, C extends Column<T>>(table: T, columns: readonly C[], which: string) =>
  select<Pick<Row<T>, C>>(undefined, `SELECT ${columns.join(', ')} FROM ${table} ${which}`);

/** All rows of a big table, each once, though it may be written anew meanwhile. */
async function readAll<T extends Table, C extends Column<T>>(table: T, columns: readonly C[]) {
  const all = new Map<string, Pick<Row<T>, C>>();
  await readBySlices<{ _at: number; _id: string }>(table, `id AS _id, ${columns.join(', ')}`, (rows) => {
    for (const { _at, _id, ...row } of rows) all.set(_id, row as Pick<Row<T>, C>);
  });
  return [...all.values()];
}

/** The medicine book, in which an animal is called as the register calls it today. */
async function treatments() {
  const lines = await withNames(await readAll('treatments', [...TREATMENT, 'animalId']));
  return lines.map(({ animalId, ...line }) => line);
}

/** What Home shows: deaths of sheep are written down too, but the cattle register hears of none. */
const owedToBcms = async () =>
  (await reportsDue()).map(({ animalTag, kind, happenedAt, place, dueDate }) => ({
    animalTag,
    kind,
    happenedAt,
    place,
    dueDate,
  }));

async function jobRates() {
  const rates = await read('job_rates', ['description', 'rate', 'unit', 'vatRate'], 'ORDER BY description');
  return rates.map(({ vatRate: vatPct, ...rate }) => ({ ...rate, vatPct }));
}

/** When each machine is due next, the soonest first; then what else was done, the latest first. */
async function machineJobs() {
  const jobs = await listMachineJobs();
  const due = ({ nextDue }: MachineJobRecord) => nextDue || '9999';
  const latest = latestJobs(jobs).sort((one, other) => due(one).localeCompare(due(other)));
  return [...new Set([...latest, ...jobs])]
    .slice(0, 30)
    .map(({ machine, job, doneOn, nextDue }) => ({ machine, job, doneOn, nextDue }));
}
