import { isDay } from '@/lib/base/days';
import { wholePence } from '@/lib/base/money';
import { isSame } from '@/lib/base/same';
import { save, select, selectOne, type Db } from '@/lib/store/db';
import { idWith, nowIso } from '@/lib/store/ids';
import { takeRows } from '@/lib/store/pulled';
import { forgetRow, insert, replace, update } from '@/lib/store/rows';
import { TABLES, type Row } from '@/lib/store/schema';

export type MilkSource = 'hand' | 'photo' | 'email';
export type MilkStatement = Row<'milk'>;

export const MILK_COLS = Object.keys(TABLES.milk) as (keyof MilkStatement)[];

/** A statement's figures; the enterprise goes to its money-in row alone. */
export type MilkFigures = { paidOn: string; gross: number; enterprise?: string | null } & Partial<
  Omit<MilkStatement, 'id' | 'moneyInId' | 'docPath' | 'source' | 'confirmed' | 'createdAt' | 'paidOn' | 'gross'>
>;

/** The columns that the figures fill; one that isn't given is emptied. */
const figuresOf = (given: MilkFigures) => ({
  buyer: given.buyer,
  periodFrom: given.periodFrom,
  periodTo: given.periodTo,
  paidOn: given.paidOn,
  litres: given.litres,
  pricePpl: given.pricePpl,
  basePpl: given.basePpl,
  butterfat: given.butterfat,
  protein: given.protein,
  scc: given.scc,
  bactoscan: given.bactoscan,
  gross: given.gross,
  deductions: given.deductions,
  vat: given.vat,
  note: given.note,
});

type Money = Row<'money_in'>;

/** What the books have of a statement's figures. */
const moneyFigures = ({ paidOn, buyer, gross, deductions, vat, note }: MilkFigures) => ({
  receivedOn: paidOn,
  payer: buyer ?? null,
  gross,
  deductions: deductions || null,
  vat: vat || null,
  note: note ?? null,
});

/**
 * Books a statement's money, so that the books count milk like any other income, over what they had of it; gives the
 * row's id. An enterprise stays until another one is named.
 */
async function bookMilk(db: Db, figures: MilkFigures, moneyInId: string) {
  const was = await selectOne<Money>(db, 'SELECT * FROM money_in WHERE id = ?', moneyInId);
  await replace(db, 'money_in', {
    ...moneyFigures(figures),
    id: moneyInId,
    category: 'milk',
    enterprise: figures.enterprise || was?.enterprise || null,
    createdAt: was?.createdAt ?? nowIso(),
  });
  return moneyInId;
}

/**
 * The row of a statement that the service host read. It follows from the statement's id, so that two phones that confirm
 * it without signal book its money once, and one that deletes it meanwhile takes that money along.
 */
const moneyOf = (milkId: string) => `mi-${milkId}`;

/** Records a milk statement and its money. */
export const saveMilk = (figures: MilkFigures & { source?: MilkSource | null }, open?: Db) =>
  save(async (db) => {
    await insert(db, 'milk', {
      ...figuresOf(figures),
      id: idWith('milk'),
      moneyInId: await bookMilk(db, figures, idWith('mi')),
      source: figures.source || 'hand',
      confirmed: 1,
      createdAt: nowIso(),
    });
  }, open);

/** The farmer has checked a statement read by the service host, maybe not the first: its money follows the last one. */
export const confirmMilk = (milkId: string, figures: MilkFigures & { source?: MilkSource | null }, open?: Db) =>
  save(async (db) => {
    const statement = await getMilk(milkId, db);
    if (statement) await takeChecked(db, statement, figures);
    else await saveMilk(figures, db);
  }, open);

/**
 * The statements in the books that one which came by e-mail may be, as only the farmer knows: those of its sum that are of its
 * milk month, or were paid on its day. Where one names no milk month, the month in which it was paid stands in.
 */
export async function bookedLike(milkId: string, { gross, periodTo, paidOn }: MilkFigures, open?: Db) {
  const ofSum = await select<MilkStatement>(
    open,
    `SELECT * FROM milk WHERE id <> ? AND confirmed <> 0 AND ROUND(gross * 100) = ROUND(? * 100)
     AND moneyInId IN (SELECT id FROM money_in) ORDER BY createdAt, id`,
    milkId,
    gross,
  );
  const sameMonth = (one: string | null, other: string) => one?.slice(0, 7) === other.slice(0, 7);
  return ofSum.filter(
    (booked) =>
      booked.paidOn === paidOn ||
      (booked.periodTo && periodTo ? sameMonth(booked.periodTo, periodTo) : sameMonth(booked.paidOn, paidOn)),
  );
}

/**
 * The farmer says that a statement which came by e-mail is one that is in the books: that one takes over its document and what
 * he checked of it, but stays on the day on which it is booked.
 */
export const joinMilk = (milkId: string, bookedId: string, figures: MilkFigures, open?: Db) =>
  save(async (db) => {
    const [emailed, booked] = [await getMilk(milkId, db), await getMilk(bookedId, db)];
    if (!booked) return confirmMilk(milkId, figures, db); // another phone has deleted it meanwhile
    const [kept, copy] = emailed && isFirst(emailed, booked) ? [emailed, booked] : [booked, emailed];
    const money = await selectOne<Money>(db, 'SELECT * FROM money_in WHERE id = ?', booked.moneyInId);
    const checked = Object.fromEntries(Object.entries(figures).filter(([, value]) => value != null));
    const paidOn = booked.paidOn ?? figures.paidOn;
    const joined = { ...booked, enterprise: money?.enterprise, ...checked, gross: figures.gross, paidOn };
    if (copy) await deleteMilk(copy, db);
    await update(db, 'milk', kept.id, { docPath: emailed?.docPath ?? booked.docPath });
    await takeChecked(db, kept, joined);
  }, open);

/**
 * Of two that both came by e-mail the first stays, whichever was booked: another phone may have booked the other one, and if
 * each kept its own, both would go.
 */
const isFirst = (emailed: MilkStatement, booked: MilkStatement) =>
  booked.source === 'email' && emailed.createdAt + emailed.id < booked.createdAt + booked.id;

async function takeChecked(db: Db, { id, moneyInId }: MilkStatement, figures: MilkFigures) {
  const booked = await bookMilk(db, figures, moneyInId || moneyOf(id));
  await update(db, 'milk', id, { ...figuresOf(figures), moneyInId: booked, confirmed: 1 });
}

/**
 * Makes the books agree where two phones confirmed a statement, each with its own figures: column by column either's may
 * stand in the end, and in the statement others than in its money. The money then takes the statement's.
 */
export async function settleMilkMoney(db: Db) {
  const statements = await db.all<MilkStatement>(
    'SELECT * FROM milk WHERE confirmed = 1 AND paidOn IS NOT NULL AND gross IS NOT NULL',
  );
  const booked = await db.all<Money>('SELECT * FROM money_in WHERE id IN (SELECT moneyInId FROM milk)');
  const moneyById = new Map(booked.map((money) => [money.id, money]));
  for (const statement of statements) {
    const money = moneyById.get(statement.moneyInId ?? '');
    const figures = moneyFigures(statement as MilkFigures);
    if (!money || isSame({ ...money, ...figures }, money)) continue;
    await update(db, 'money_in', money.id, figures);
    db.changed();
  }
}

/** Takes a statement away, and its money off the books. */
export const deleteMilk = ({ id, moneyInId }: Pick<MilkStatement, 'id' | 'moneyInId'>, open?: Db) =>
  save(async (db) => {
    await forgetRow('milk', id, db);
    await forgetRow('money_in', moneyInId || moneyOf(id), db);
  }, open);

/** The day that a statement counts under: its period's last one. */
export const dayOf = ({ periodTo, paidOn, createdAt }: MilkStatement) =>
  [periodTo, paidOn].find(isDay) ?? createdAt.slice(0, 10);

/** The latest first. */
export async function listMilk(open?: Db) {
  const statements = await select<MilkStatement>(open, 'SELECT * FROM milk ORDER BY createdAt DESC');
  return statements.sort((a, b) => dayOf(b).localeCompare(dayOf(a)));
}

export const getMilk = async (milkId: string, open?: Db) =>
  (await selectOne<MilkStatement>(open, 'SELECT * FROM milk WHERE id = ?', milkId)) ?? null;

/** Pence per litre: the price on the statement, else what its money comes to. */
export function pplOf({ pricePpl, gross, litres }: Pick<MilkStatement, 'pricePpl' | 'gross' | 'litres'>) {
  if (pricePpl && pricePpl > 0) return pricePpl;
  return gross === null || !litres ? null : wholePence((gross * 100) / litres);
}

/** The month that a statement is for, as YYYY-MM. */
export const monthOf = (statement: MilkStatement) => dayOf(statement).slice(0, 7);

export const milkForPush = async (open?: Db) => ({ milk: await select<MilkStatement>(open, 'SELECT * FROM milk') });

export const applyMilkFromPull = (data: { milk?: unknown }, open?: Db) => takeRows('milk', data.milk, open);
