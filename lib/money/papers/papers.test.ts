import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { todayHere } from '@/lib/base/days';
import { inDocuments, listFolder, readText } from '@/lib/device/files';
import { write } from '@/lib/store/db';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { cropInputs } from '@/lib/store/land/cropInputs';
import { addBill, getBill, listBills, type BillRecord } from '@/lib/store/money/bills';
import { listReceipts } from '@/lib/store/money/receipts';
import { update } from '@/lib/store/rows';
import {
  answersOf,
  BILL,
  billNote,
  changeBill,
  twiceQuestion,
  isWorkedOut,
  newBill,
  removeBill,
  saveBill,
  whatBillLacks,
} from './billForm';
import { linesOf, NO_LINES, paperDay, readingIn } from './papers';
import { billsLike, newReceipt, RECEIPT, saveReceipt, whatReceiptLacks } from './receiptForm';

freshFarm();

const photo = { address: 'blob:photo', base64: btoa('the photo') };
const lines = linesOf({
  medicines: [
    { product: ' Penicillin ', quantity: 2, batch: 'ab1', expiry: '31/01/2028' },
    { product: ' ', batch: 'x' },
    null,
    'no line',
  ],
  inputs: [
    { kind: 'spray', product: 'Weedaway', mapp: 'MAPP 12345', batch: 'b2', variety: 'none' },
    { kind: 'diesel', product: 'Red diesel' },
  ],
});

test('a bill, its photo and its lines are saved whole or not at all', async () => {
  const answers = { ...newBill(), payee: ' Vets ', amount: '1,240.50', dueDate: '30/09/2026', billedOn: '2026-09-01' };
  const billId = await wholeOrNot(() => saveBill(answers, lines, photo));
  const bill = await getBill(billId!);
  expect(bill).toMatchObject({
    payee: 'Vets',
    amount: 1240.5,
    dueDate: '2026-09-30',
    billedOn: '2026-09-01',
    vat: null,
  });
  expect(await readText(bill!.photoUri!)).toBe('the photo');
  expect(await listFolder(inDocuments('bills'))).toHaveLength(1);
  const bought = { purchasedAt: '2026-09-01', supplier: 'Vets' };
  expect(await medicinePurchases()).toMatchObject([
    { ...bought, product: 'Penicillin', quantity: '2', batch: 'AB1', expiry: '2028-01-31' },
  ]);
  expect(await cropInputs()).toMatchObject([
    { ...bought, product: 'Weedaway', mapp: '12345', batch: 'B2', variety: null, billId, source: 'bill', confirmed: 1 },
  ]);
});

test('a bill’s photo goes when it gets a new one or is deleted, but for one that another paper has too', async () => {
  const answers = { ...newBill(), payee: 'Vets', dueDate: '30/09/2026' };
  const photos = () => listFolder(inDocuments('bills'));
  const billId = (await saveBill(answers, NO_LINES, photo))!;
  const [first] = await photos();
  await changeBill(billId, { payee: 'Hill Vets' });
  expect(await photos()).toEqual([first]);
  await changeBill(billId, {}, { ...photo, base64: btoa('another') });
  const { photoUri } = (await getBill(billId))!;
  expect([await readText(photoUri!), (await photos()).length]).toEqual(['another', 1]);
  const twin = (await saveBill(answers, NO_LINES, { address: photoUri! }))!;
  await removeBill(billId);
  expect(await readText(photoUri!)).toBe('another');
  await removeBill(twin);
  expect([await photos(), await listBills()]).toEqual([[], []]);
});

test('a bill that was kept without a day of its own shows that of the books, and has it only once it is changed', async () => {
  const billId = await addBill({ payee: 'Vets', amount: 120, dueDate: '2026-03-31' });
  await write((db) => update(db, 'bills', billId, { createdAt: '2027-01-02T08:00:00.000Z' }));
  const day = async () => (await getBill(billId))!.billedOn;
  expect(answersOf((await getBill(billId))!).billedOn).toBe('2027-01-02');
  await changeBill(billId, { payee: 'Hill Vets', billedOn: '2027-01-02' });
  expect(await day()).toBeNull();
  await changeBill(billId, { billedOn: '2026-03-02' });
  await changeBill(billId, { amount: '130' });
  expect(await day()).toBe('2026-03-02');
});

test('a bill that another phone has put in already is known again', async () => {
  const bill = { ...newBill(), payee: 'Ridge Feeds', amount: '684.50', dueDate: '30/09/2026', billedOn: '2026-09-01' };
  const asked = async (changes: object) => (await twiceQuestion({ ...bill, ...changes }))?.[1];
  expect(await asked({})).toBeUndefined();
  await saveBill(bill, NO_LINES);
  expect(await asked({ payee: 'Ridge Feeds Ltd', dueDate: '01/10/2026' })).toMatch(
    /^Ridge Feeds, £684.50, due 30.09.2026/,
  );
  for (const other of [{ amount: '684.51' }, { dueDate: '30/10/2026' }, { payee: 'Hill Vets' }, { amount: '' }])
    expect(await asked(other)).toBeUndefined();
});

const [old, first, second] = ['2026-01-01', '2026-03-08', '2026-03-15'].map((billedOn) => ({ billedOn }));
const byBank = { paid: 1, paidOn: '2026-03-20' };
const feed = 'Ridge Feeds Ltd, £10.00';
test.each([
  [[], []],
  [[old], []], // too long ago for the books to count them once
  [[{ ...first, dueDate: '' }], [feed]],
  [[{ ...first, confirmed: 0 }], [`${feed}, due 08/03/2026`]],
  [
    [second, first],
    [`${feed}, due 08/03/2026`, `${feed}, due 15/03/2026`],
  ],
  // The books would take the receipt for that of the first, unless he says otherwise.
  [
    [{ ...first, ...byBank }, second],
    [`${feed}, due 15/03/2026`, `${feed}, due 08/03/2026`],
  ],
  // By card, and ticked off at once
  [
    [{ ...first, paid: 1, paidOn: '2026-03-31' }, second],
    [`${feed}, due 08/03/2026`, `${feed}, due 15/03/2026`],
  ],
])('beside the bills %j a receipt of 31 March 2026 is asked about %j', async (bills, like) => {
  for (const { billedOn, ...more } of bills as Partial<BillRecord>[]) {
    const id = await addBill({ payee: 'Ridge Feeds Ltd', amount: 10, dueDate: billedOn!, billedOn });
    await write((db) => update(db, 'bills', id, more));
  }
  const receipt = { ...newReceipt(), supplier: 'Ridge Feeds', total: '10', spentAt: '2026-03-31' };
  const asked = (await billsLike(receipt)).map(({ question }) => question[1]);
  expect(asked).toEqual(like.map((bill) => `${bill}, is among your bills. If it did, they count once.`));
});

test('a receipt, its photo and its lines are saved whole or not at all', async () => {
  const answers = { ...newReceipt(), supplier: 'Store', total: '0', spentAt: '2026-09-01' };
  const receiptId = await wholeOrNot(() => saveReceipt(answers, lines, photo));
  const [receipt] = await listReceipts();
  expect(receipt).toMatchObject({ id: receiptId, supplier: 'Store', total: 0, vat: null, spentAt: '2026-09-01' });
  expect(await readText(receipt!.photoUri!)).toBe('the photo');
  expect([await medicinePurchases(), await cropInputs()]).toMatchObject([[{ batch: 'AB1' }], [{ receiptId }]]);
});

test.each([
  ['2026-03-01', '2026-03-01'],
  ['2026-03-02', '2026-03-02'],
  ['1/3/26', '2026-03-01'],
  ['2026-03-03', null],
  ['31/02/2026', null],
  ['1st of March', null],
  [20260301, null],
])('a paper made out on “%s”, read on 2 March 2026, is booked on %s', (text, day) =>
  expect(paperDay(text, '2026-03-02')).toBe(day),
);

test('a paper whose day doesn’t read is asked for its day, and one without a day is of today', () => {
  const receiptDay = (date?: string) => {
    const answers = { ...newReceipt(), supplier: 'Store', ...RECEIPT.answers({ date }) };
    return whatReceiptLacks(answers)?.[0] ?? answers.spentAt;
  };
  const billDay = (invoiceDate?: string) => {
    const answers = { ...newBill(), payee: 'Vets', dueDate: '30/09/2026', ...BILL.answers({ invoiceDate }) };
    return whatBillLacks(answers, true)?.[0] ?? answers.billedOn;
  };
  for (const dayOf of [receiptDay, billDay])
    expect(['2999-01-01', 'Tuesday', undefined, '2026-01-02'].map(dayOf)).toEqual([
      "That date didn't read",
      "That date didn't read",
      todayHere(),
      '2026-01-02',
    ]);
});

const UNREAD = "That amount didn't read";
test.each([
  ['€1240', '', UNREAD],
  ['120', 'EUR 20', "That VAT didn't read"],
  ['120', '2000', 'Check the VAT'],
  ['-120', '2000', 'Check the VAT'],
  ['−120', '20', [-120, -20]],
  ['-120', '-20', [-120, -20]],
  ['120', '-5', [120, -5]],
  ['84.20', '84.20', [84.2, 84.2]], // import VAT alone
  ['1240,50', '', [1240.5, null]],
  ['200', '33.3333333', [200, 33.33]], // off a calculator
  ['', '20', [null, 20]],
  ['0', '0', [0, 0]],
])('a bill or receipt of “%s” with VAT of “%s” gives %j', async (sum, vat, outcome) => {
  const bill = { ...newBill(), payee: 'Vets', dueDate: '30/09/2026', amount: sum, vat };
  const receipt = { ...newReceipt(), supplier: 'Vets', total: sum, vat };
  const faults = [whatBillLacks(bill, true), whatReceiptLacks(receipt)].map((fault) => fault?.[0]);
  if (typeof outcome === 'string') return expect(faults).toEqual([outcome, outcome]);
  expect(faults).toEqual([undefined, undefined]);
  await saveBill(bill, NO_LINES);
  await saveReceipt(receipt, NO_LINES);
  expect((await listBills()).map((row) => [row.amount, row.vat])).toEqual([outcome]);
  expect((await listReceipts()).map((row) => [row.total, row.vat])).toEqual([outcome]);
});

test('VAT that a farm outside VAT doesn’t see keeps no bill from being saved, and doesn’t go in where it can’t be', async () => {
  const bill = { ...newBill(), payee: 'Vets', dueDate: '30/09/2026', amount: '120', vat: '2000' };
  expect(whatBillLacks(bill, false)).toBeNull();
  const billId = await saveBill(bill, NO_LINES);
  expect((await getBill(billId!))!.vat).toBeNull();
});

test('a category that the books don’t have is booked under “Other”, where none was read the form’s own stays', () =>
  expect([{ category: 'diesel' }, { category: 'fuel' }, {}].map(RECEIPT.answers)).toEqual([
    { category: 'other' },
    { category: 'fuel' },
    {},
  ]));

test('a statement brings no lines, and no due day that is worked out', () => {
  const reading = { kind: 'statement', dueDate: '2026-09-30', dueDateSource: 'calculated', inputs: lines.inputs };
  expect(BILL.lines(reading)).toEqual({ medicines: [], inputs: [] });
  expect(isWorkedOut(reading)).toBe(false);
  expect(billNote(reading, '30/09/2026', false)).toMatch(/^That's a statement/);
});

test('whatever an address brings in place of a reading, the form opens', () => {
  for (const prefill of [
    undefined,
    '',
    'no JSON',
    '5',
    'null',
    '[]',
    '{"payee":{"a":1},"amount":"x","medicines":{"a":1}}',
  ]) {
    const reading = readingIn(prefill) ?? {};
    expect(BILL.answers(reading)).toEqual(prefill?.startsWith('{') ? { amount: 'x' } : {});
    expect(BILL.lines(reading)).toEqual({ medicines: [], inputs: [] });
  }
});
