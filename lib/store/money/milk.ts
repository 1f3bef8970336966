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

/**
 * A statement whose money is in the books for the same sum: that of the same milk month, else of the same day. `waiting` is
 * the one that may be its twin, as it was e-mailed.
 */
async function bookedTwin(db: Db, { gross, periodTo, paidOn }: MilkFigures, waiting: MilkStatement | null) {
  const ofSum = await select<MilkStatement>(
    db,
    `SELECT * FROM milk WHERE confirmed <> 0 AND ROUND(gross * 100) = ROUND(? * 100)
     AND moneyInId IN (SELECT id FROM money_in)`,
    gross,
  );
  // A dairy that pays on account may send one sum twice in a month: its e-mails then name two days.
  const isOther = (booked: MilkStatement) =>
    booked.source === 'email' && !!waiting?.paidOn && booked.paidOn !== waiting.paidOn;
  return ofSum.find(
    (booked) =>
      !isOther(booked) && (booked.periodTo && periodTo ? booked.periodTo === periodTo : booked.paidOn === paidOn),
  );
}

/**
 * The farmer has checked a statement read by the service host, maybe not the first: its money follows the last one. Of a
 * statement that is in the books already, as from a photo, the booked one takes what was checked, and the other goes; it
 * may have gone so on another phone while its form was open on this one.
 */
export const confirmMilk = (milkId: string, figures: MilkFigures & { source?: MilkSource | null }, open?: Db) =>
  save(async (db) => {
    const statement = await getMilk(milkId, db);
    const twin = statement?.confirmed ? undefined : await bookedTwin(db, figures, statement);
    if (twin) {
      if (statement) await deleteMilk(statement, db);
      const checked = Object.fromEntries(Object.entries(figures).filter(([, value]) => value != null));
      // Where the e-mail named no day, the form had today's.
      const paidOn = (!statement?.paidOn && twin.paidOn) || figures.paidOn;
      await update(db, 'milk', twin.id, { docPath: statement?.docPath ?? twin.docPath });
      await takeChecked(db, twin, { ...twin, ...checked, gross: figures.gross, paidOn });
    } else if (statement) await takeChecked(db, statement, figures);
    else await saveMilk(figures, db);
  }, open);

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
