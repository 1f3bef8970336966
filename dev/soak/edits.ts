import { addDays } from '@/lib/base/days';
import { getFarmCode } from '@/lib/link/call';
import type { Db } from '@/lib/store/db';
import { addMachineJob } from '@/lib/store/health/machines';
import { addMedicineDisposal, addMedicinePurchase, setAntibiotic } from '@/lib/store/health/medicines';
import { addTbTest } from '@/lib/store/health/tb';
import { recordTreatment } from '@/lib/store/health/treatments';
import { addVisitor } from '@/lib/store/health/visitors';
import * as animals from '@/lib/store/herd/animals';
import { recordBirth } from '@/lib/store/herd/births';
import { recordBreeding, removeBreeding } from '@/lib/store/herd/breeding';
import { recordNote, recordWeight } from '@/lib/store/herd/events';
import { lambsBorn, moveFlock, removeFlockGroup, setFlockGroup, type FlockGroupRecord } from '@/lib/store/herd/flock';
import { setFinishAges, setMoveRule, setWeanWeeks } from '@/lib/store/herd/groupRules';
import { advanceGroups } from '@/lib/store/herd/groups';
import { addListed, markGone } from '@/lib/store/herd/herdImport';
import { mayLeave } from '@/lib/store/herd/mayLeave';
import { recordDisposal, setCollector } from '@/lib/store/herd/reports';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { takeBack } from '@/lib/store/herd/takeBack';
import * as cropInputs from '@/lib/store/land/cropInputs';
import { addFieldEvent, deleteFieldEvent } from '@/lib/store/land/fieldEvents';
import { saveJob } from '@/lib/store/land/fieldJobs';
import { deleteField, listFields, saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import { addJobRate, updateJobRate } from '@/lib/store/land/jobRates';
import { polygonOf } from '@/lib/store/land/outlines';
import * as bills from '@/lib/store/money/bills';
import { setBusinessDetails, setBusinessProfile } from '@/lib/store/money/business';
import { forgetCustomer, rememberCustomer } from '@/lib/store/money/customers';
import { addEnterprise } from '@/lib/store/money/enterprises';
import { addInvoiceRec, deleteInvoice } from '@/lib/store/money/invoices';
import { applyMilkFromPull, confirmMilk, deleteMilk, saveMilk } from '@/lib/store/money/milk';
import { addMoneyIn } from '@/lib/store/money/moneyIn';
import { setBillPaid, setInvoicePaid } from '@/lib/store/money/payments';
import { addReceipt, deleteReceipt } from '@/lib/store/money/receipts';
import type { Row, Table } from '@/lib/store/schema';
import { addShift, deleteShift, updateShift } from '@/lib/store/staff/shifts';
import { addNote, forgetNote } from '@/lib/store/talk/notebook';

/** What an edit is drawn with. */
export type Draw = {
  today: string;
  whole: (from: number, to: number) => number;
  pick: <Item>(list: readonly Item[]) => Item;
  /** Words that no other edit has. */
  words: () => string;
  /** The address of a new photo on this phone, or nothing. */
  photo: () => string | undefined;
};

type Edit = (db: Db, draw: Draw) => Promise<unknown>;

/** An edit of a row of the table, often of one that the others edit too; without a row there is nothing to do. */
const onOne =
  <T extends Table>(table: T, which: string, edit: (db: Db, row: Row<T>, draw: Draw) => Promise<unknown>): Edit =>
  async (db, draw) => {
    const rows = await db.all<Row<T>>(`SELECT * FROM ${table} WHERE ${which} ORDER BY id`);
    if (rows.length) await edit(db, draw.pick(draw.whole(0, 2) ? rows.slice(0, 3) : rows), draw);
  };

const HERE = `status = 'on_farm'`;
const ANY = 'TRUE';
const FLOCK = ['Ewes', 'Lambs', 'Rams'];

const bill = ({ words, whole, today, photo }: Draw) => ({
  payee: words(),
  amount: whole(1, 90000) / 100,
  dueDate: addDays(today, whole(0, 40)),
  photoUri: photo(),
});

const birth: Edit = (db, { pick, words, today }) =>
  recordBirth(
    { calfTag: words(), damTag: '', species: 'cattle', sex: pick(['male', 'female']), dob: today, breed: 'AA' },
    db,
  );

/** Few enough that two phones often write down the same animal. */
const TAGS = Array.from({ length: 8 }, (_, i) => `UK12345610000${i + 1}`);
const LISTED_DOB = '2027-02-01';

const taggedBirth: Edit = async (db, { pick, words, today }) => {
  const calfTag = pick(TAGS);
  if ((await animals.listAnimals(calfTag, db)).length) return; // the form refuses it
  const calf = { calfTag, damTag: '', species: 'cattle', sex: 'female' } as const;
  await recordBirth({ ...calf, dob: pick([LISTED_DOB, LISTED_DOB, today]), breed: pick(['', words()]) }, db);
};

/** Half of them were bought in. */
const herdList: Edit = (db, { whole }) =>
  addListed(
    TAGS.slice(whole(0, 3), whole(4, 8)).map((tag) => ({
      tag,
      dob: LISTED_DOB,
      movedOn: /[1357]$/.test(tag) ? '2027-02-20' : null,
    })),
    db,
  );

/** Two of these share a reference, as where a lane cuts a field in two. */
const PARCELS = ['SJ1', 'SJ1', 'SJ2'].map((parcelRef, i) => {
  const west = -3 + i / 100;
  const corners = [0, 2, 2, 0].map((x, j): [number, number] => [west + x / 1000, 52 + (j > 1 ? 0.002 : 0)]);
  return { parcelRef, geometry: JSON.stringify(polygonOf(corners)) };
});

/** Brings in the land before the phone is on a farm: from then on the form leaves out what the farm has. */
const parcels: Edit = async (db, { words }) => {
  const land = await listFields(true, 'field', db);
  if ((await getFarmCode(db)) || land.some(({ parcelRef }) => parcelRef)) return;
  for (const parcel of PARCELS) await saveField({ ...parcel, name: words() }, db);
};

const death: Edit = async (db, { today: date, pick }) => {
  const living = await mayLeave(db);
  if (living.length) await animals.recordDeath({ animalId: pick(living).id, date }, db);
};

/** Moves are written down days late, and not in their order. */
const movement = onOne('animals', `status <> 'dead'`, (db, { id: animalId }, { today, pick, words, whole }) => {
  const date = addDays(today, -pick([0, 0, whole(1, 12)]));
  return animals.recordMovement({ animalId, direction: pick(['on', 'off']), place: words(), date }, db);
});

const missing = onOne('animals', HERE, (db, animal, { today, pick }) =>
  markGone([animal as animals.AnimalRecord], pick(['moved_off', 'moved_off', 'dead']), today, db),
);

const mistake = onOne('animals', ANY, (db, animal) => takeBack(animal as animals.AnimalRecord, db));

const price = onOne('animals', ANY, (db, { id }, { whole }) => animals.setPurchasePriceMany([id], whole(1, 2000), db));

const disposal = onOne('reports', `kind = 'death'`, (db, { id: reportId }, { words }) =>
  recordDisposal({ reportId, collector: words() }, db),
);

/** What a farmer does, all of it through the store's own operations; what is done more often stands here more often. */
const EDITS: readonly Edit[] = [
  birth,
  birth,
  taggedBirth,
  taggedBirth,
  herdList,
  herdList,
  death,
  movement,
  movement,
  movement,
  missing,
  missing,
  mistake,
  mistake,
  mistake,
  onOne('animals', HERE, (db, { id: animalId }, { today: date, whole }) =>
    recordWeight({ animalId, kg: whole(40, 700), date }, db),
  ),
  onOne('animals', ANY, (db, { id }, { words }) => animals.setTag(id, words(), db)),
  onOne('animals', ANY, (db, { id }, { pick }) =>
    animals.setAnimalGroup(id, pick(['Calf', 'Breeding', 'Finishers']), db),
  ),
  onOne('animals', ANY, (db, { id }, { pick }) => animals.setMaleType(id, pick(['bull', 'steer']), db)),
  price,
  onOne('animals', ANY, (db, { id }) => animals.markPassportApplied(id, db)),
  onOne('animals', HERE, (db, { id, tag }, { today: treatedAt, words, whole }) =>
    recordTreatment(
      { animals: [{ id, tag }], product: words(), batch: 'B1', treatedAt, withdrawalDays: whole(0, 60) },
      db,
    ),
  ),
  (db) => advanceGroups(db),
  onOne('animals', ANY, (db, { id: animalId }, { today: date, words }) =>
    recordNote({ animalId, date, text: words() }, db),
  ),
  disposal,

  (db, { pick, whole }) => setFlockGroup(pick(FLOCK), 1000 + whole(0, 20), db),
  (db, { today, whole }) => lambsBorn(whole(1, 3), today, '', db),
  onOne('flock', 'headCount > 500', (db, { name }, { today: date, pick, whole }) =>
    moveFlock({ group: name, count: whole(1, 5), direction: pick(['on', 'off']), place: 'market', date }, db),
  ),
  onOne('flock', 'headCount > 500', (db, { name }, { today: date, pick, whole }) =>
    moveFlock({ group: name, count: whole(1, 5), direction: pick(['on', 'off']), place: 'market', date }, db),
  ),
  (db, draw) => (draw.whole(1, 5) > 1 ? Promise.resolve() : removeOne(db, draw)),

  (db, draw) => bills.addBill(bill(draw), db),
  onOne('bills', ANY, (db, { id }, draw) => bills.updateBill(id, bill(draw), db)),
  onOne('bills', ANY, (db, { id, paid }) => setBillPaid(id, !paid, db)),
  onOne('bills', ANY, (db, { id, paid }) => setBillPaid(id, !paid, db)),
  onOne('bills', ANY, (db, { id }) => bills.deleteBill(id, db)),
  (db, { words, today: spentAt, whole, photo }) =>
    addReceipt({ supplier: words(), spentAt, total: whole(1, 500), photoUri: photo() }, db),
  onOne('receipts', ANY, (db, { id }) => deleteReceipt(id, db)),
  (db, { words, whole }) => addInvoiceRec({ number: words(), recipient: 'a@farm.example', total: whole(1, 900) }, db),
  onOne('invoices', ANY, (db, { id, paid }) => setInvoicePaid(id, !paid, db)),
  onOne('invoices', ANY, (db, { id }) => deleteInvoice(id, db)),
  (db, { words, today: receivedOn, whole }) =>
    addMoneyIn({ ...NO_MONEY, payer: words(), receivedOn, gross: whole(1, 900) }, db),
  (db, { words, today: paidOn, whole }) => saveMilk({ buyer: words(), paidOn, gross: whole(1, 9000) }, db),
  // One that came by e-mail, which each phone may confirm.
  (db, { words, today: createdAt }) => applyMilkFromPull({ milk: [{ id: words(), confirmed: 0, createdAt }] }, db),
  onOne('milk', ANY, (db, { id }, { words, today: paidOn, whole }) =>
    confirmMilk(id, { buyer: words(), paidOn, gross: whole(1, 9000) }, db),
  ),
  onOne('milk', ANY, (db, statement) => deleteMilk(statement, db)),
  (db, { words }) => addEnterprise(words(), db),
  (db, { pick, words }) => rememberCustomer({ name: pick(['Hill Farm', 'Low Barn']), email: words() }, db),
  onOne('customers', ANY, (db, { id }) => forgetCustomer(id, db)),
  (db, { words, whole }) => addJobRate({ description: words(), rate: whole(1, 90), unit: 'hour' }, db),
  onOne('job_rates', ANY, (db, { id, description }, { whole }) =>
    updateJobRate(id, { description, rate: whole(1, 90), unit: 'hour' }, db),
  ),

  (db, { words, whole }) => saveField({ name: words(), areaHa: whole(1, 99) / 7 }, db),
  onOne('fields', ANY, (db, { id }, { words }) => saveField({ id, notes: words() }, db)),
  onOne('fields', ANY, (db, { id }, { pick }) => saveField({ id, landUse: pick(['grazing', 'silage', 'crop']) }, db)),
  onOne('fields', ANY, (db, { id }) => deleteField(id, db)),
  onOne('fields', ANY, (db, { id: fieldId }, { today: happenedOn, words }) =>
    addFieldEvent({ fieldId, kind: 'lime', happenedOn, note: words() }, db),
  ),
  onOne('field_events', ANY, (db, { id }) => deleteFieldEvent(id, db)),
  onOne('fields', ANY, async (db, { id: toFieldId }, { pick }) => {
    const groups = await listGroups(db);
    if (groups.length) await moveGroup({ group: pick(groups), toFieldId, grass: pick(['short', 'long']) }, db);
  }),
  onOne('fields', ANY, (db, field, { words }) =>
    saveJob({ ...NO_JOB, id: words(), fieldIds: JSON.stringify([field.id]), task: 'hedge' }, db),
  ),
  (db, { words, today: purchasedAt }) => cropInputs.addCropInput({ kind: 'seed', product: words(), purchasedAt }, db),
  onOne('crop_inputs', ANY, (db, { id, purchasedAt }, { words }) =>
    cropInputs.updateCropInput(id, { kind: 'seed', product: words(), purchasedAt }, db),
  ),
  onOne('crop_inputs', ANY, (db, { id }) => cropInputs.deleteCropInput(id, db)),

  (db, { words, today: workedOn, whole }) => addShift({ worker: words(), workedOn, hours: whole(1, 12) }, db),
  onOne('shifts', ANY, (db, { id, workedOn }, { whole }) => updateShift(id, { workedOn, hours: whole(1, 12) / 3 }, db)),
  onOne('shifts', ANY, (db, { id }) => deleteShift(id, db)),
  (db, { words, today: visitedOn }) => addVisitor({ name: words(), visitedOn }, db),
  (db, { words, today: doneOn }) => addMachineJob({ machine: words(), job: 'Oil', doneOn }, db),
  (db, { words, today: testedOn }) => addTbTest({ testedOn, kind: 'herd', result: 'clear', note: words() }, db),
  (db, { words, today: purchasedAt }) => addMedicinePurchase({ product: words(), purchasedAt }, db),
  (db, { words, today: disposedAt }) => addMedicineDisposal({ product: words(), disposedAt }, db),
  (db, { pick }) => setAntibiotic(pick(['Betamox', 'Closamectin']), pick([true, false]), db),
  (db, { pick, words }) => addNote({ kind: pick(['goal', 'fact']), text: words() }, db),
  onOne('tovo_notes', ANY, (db, { id }) => forgetNote(id, db)),
  onOne('animals', HERE, (db, { id: animalId, tag: animalTag }, { today: happenedOn }) =>
    recordBreeding([{ species: 'cattle', kind: 'heat', animalId, animalTag, happenedOn }], db),
  ),
  onOne('breeding', ANY, (db, { id }) => removeBreeding(id, db)),

  (db, { whole }) => setWeanWeeks(whole(6, 12), db),
  (db, { whole }) => setFinishAges({ female: whole(12, 30), male: whole(12, 30) }, db),
  (db, { pick }) => setMoveRule(pick(['wean', 'steer']), pick(['auto', 'ask']), db),
  (db, { words }) => setCollector(words(), '', db),
  (db, { words }) => setBusinessDetails({ bankAccountName: words() }, db),
  (db, { words }) => setBusinessDetails({ email: words(), logo: words() }, db),
  (db, { words }) => setBusinessDetails({ tradingName: words() }, db),
  (db, { words, pick }) => setBusinessDetails({ vatNumber: pick(['', words()]) }, db),
  (db, { pick }) => setBusinessProfile({ type: pick(['sole', 'partnership']) }, db),
];

const removeOne = onOne('flock', ANY, (db, group: FlockGroupRecord) => removeFlockGroup(group, db));

const NO_MONEY = { category: null, deductions: null, vat: null, enterprise: null, note: null };

const NO_JOB = {
  ref: null,
  details: null,
  dueFrom: null,
  dueTo: null,
  contractorName: null,
  contractorPhone: null,
  contractorEmail: null,
  shareToken: null,
  sentVia: null,
  sentAt: null,
};

export const anyEdit: Edit = (db, draw) => draw.pick(EDITS)(db, draw);

/** What two phones may write down of the same thing before they know of each other. */
export const firstEdit: Edit = (db, draw) =>
  draw.pick([taggedBirth, herdList, herdList, parcels, death, movement, price, disposal, anyEdit, anyEdit])(db, draw);
