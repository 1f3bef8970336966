import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { cleanup, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { todayHere } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { deleteFile, disk, inCache, inDocuments, readText, writeText } from '@/lib/device/files.node';
import { photos } from '@/lib/device/photos.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import type { BillReading, ReceiptReading } from '@/lib/link/papers/readings';
import type { ReadPaper } from '@/lib/link/papers/readPaper';
import { syncNow } from '@/lib/link/sync/sync';
import { farmBooks } from '@/lib/money/totals/books';
import { write } from '@/lib/store/db';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { addCropInput } from '@/lib/store/land/cropInputs';
import { addBill, confirmBill, deleteBill, getBill, listBills, updateBill } from '@/lib/store/money/bills';
import { noteSent } from '@/lib/store/money/ledgerSent';
import { listReceipts } from '@/lib/store/money/receipts';
import { update } from '@/lib/store/rows';
import Bill from '@/routes/new/bill';
import Receipt from '@/routes/new/receipt';
import { CropLinesOnBill } from '@/ui/money/papers/CropLinesOnBill';
import { params, press, router, type } from './setup';

freshFarm();
const host = freshHost();

/** Puts a photo before the camera, and has the service host read this off it. */
function lay(name: string, read: { bill?: BillReading; receipt?: ReceiptReading } | Refused) {
  photos.push({ base64: btoa(name), address: `blob:${name}` });
  readings.set(btoa(name), read);
}
const readings = new Map<string, object>();
const readThem = () => {
  host.answers['/api/receipt-scan'] = (body) => {
    const read = readings.get((body as ReadPaper['ask']).imageBase64);
    if (read instanceof Refused) throw read;
    return read ?? {};
  };
};

const box = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
const left = () => expect.poll(() => router.back.mock.calls).toHaveLength(1);

test('a new photo takes the place of what the last one filled in, and leaves what the farmer typed', async () => {
  readThem();
  render(<Bill />);
  lay('blurred', {
    bill: { payee: 'Vots', amount: 18.5, vat: 3, dueDate: '2027-02-01', medicines: [{ product: 'Penicillin' }] },
  });
  await press('Photograph the bill');
  await screen.findByText('Read it. Check the details, then save.');
  await screen.findByText('Penicillin');
  await type("Who's owed", 'Hill Vets');
  await type('Amount, £ (optional)', '');
  lay('sharp', {
    bill: {
      payee: 'Vets',
      amount: 185,
      dueDate: '2027-03-01',
      dueDateSource: 'calculated',
      terms: '30 days',
      medicines: [{ product: 'Pour-on' }, { product: 'Pour-on', batch: 'b1' }],
    },
  });
  await press('Take another');
  await screen.findByText(`Read it. No due date printed, so that's worked out from "30 days" — check it's right.`);
  await screen.findByRole('button', { name: /^Due date \(worked out — check it\): Mon/ });
  expect(screen.queryByText('Penicillin')).toBeNull();
  expect([await box("Who's owed"), await box('Amount, £ (optional)'), await box('VAT in it, £')]).toEqual([
    'Hill Vets',
    '185',
    '',
  ]);
  (await screen.findAllByRole('button', { name: 'Leave Pour-on out' }))[0]!.click();
  await press("Save — I'll be reminded");
  await left();
  const [bill] = await listBills();
  expect(bill).toMatchObject({ payee: 'Hill Vets', amount: 185, vat: null, dueDate: '2027-03-01' });
  expect(await readText(bill!.photoUri!)).toBe('sharp');
  expect(await medicinePurchases()).toMatchObject([{ product: 'Pour-on', batch: 'B1' }]);
});

test('an old bill that is typed in counts on its due day, until the farmer says which is on it', async () => {
  params.prefill = JSON.stringify({ payee: 'Vets', dueDate: '2026-03-31' });
  const { unmount } = render(<Bill />);
  await press("Save — I'll be reminded");
  await left();
  unmount();
  render(<Bill />);
  await press('Date on the bill: Tue 31 Mar 2026');
  await press('Today');
  await press("Save — I'll be reminded");
  await expect.poll(() => router.back.mock.calls).toHaveLength(2);
  expect((await listBills()).map(({ billedOn }) => billedOn).sort()).toEqual(['2026-03-31', todayHere()]);
});

test('of two photos of receipts only the later one counts, whichever is read first', async () => {
  let answer = () => {};
  const until = new Promise<void>((settle) => (answer = settle));
  let scans = 0;
  host.fault = (path) => (path === '/api/receipt-scan' && !scans++ ? { until } : undefined);
  readThem();
  render(<Receipt />);
  lay('first', { receipt: { supplier: 'First', total: 1 } });
  lay('second', { receipt: { supplier: 'Second', date: '2999-01-01' } });
  await press(/^Tap to photograph the receipt/);
  await expect.poll(() => scans).toBe(1);
  await press('Photograph the receipt again');
  await screen.findByDisplayValue('Second');
  answer();
  await press('Save — filed');
  await expect.poll(() => asked.at(-1)?.title).toBe("That date didn't read");
  await press('Date: Pick a date');
  await press('Today');
  await press('Save — filed');
  await left();
  expect(await listReceipts()).toMatchObject([{ supplier: 'Second', total: null, spentAt: todayHere() }]);
});

test('a photo taken elsewhere that is still being loaded doesn’t take the place of a newer one', async () => {
  readThem();
  const pipe = join(process.env.TAVREL_HOME!, 'taken.jpg');
  execFileSync('mkfifo', [pipe]); // who reads it waits until something is written
  params.photo = String(pathToFileURL(pipe));
  render(<Receipt />);
  lay('new', { receipt: { supplier: 'Newer' } });
  await press(/^Tap to photograph the receipt/);
  await screen.findByDisplayValue('Newer');
  await writeText(params.photo, 'old');
  await new Promise((next) => setTimeout(next, 50)); // the form would have it by then
  await press('Save — filed');
  await left();
  expect(await readText((await listReceipts())[0]!.photoUri!)).toBe('new');
});

test.each([
  ['error', "Couldn't read it — fill in the basics yourself. (The service host failed)"],
  ['lost', 'No signal — photo kept, fill in the basics yourself.'],
] as const)('a receipt that isn’t read (%s) is typed in, and its photo kept', async (fault, words) => {
  host.fault = (path) => (path === '/api/receipt-scan' ? fault : undefined);
  render(<Receipt />);
  await type('Total, £', '12,50');
  lay('photo', {});
  await press(/^Tap to photograph the receipt/);
  await screen.findByText(words);
  await type('Supplier', 'Store');
  await press('Save — filed');
  await left();
  const [receipt] = await listReceipts();
  expect(receipt).toMatchObject({ supplier: 'Store', total: 12.5 });
  expect(await readText(receipt!.photoUri!)).toBe('photo');
});

test.each([
  ['Photograph the bill', Bill],
  [/^Tap to photograph the receipt/, Receipt],
])('where the camera is switched off, “%s” says so', async (button, Form) => {
  render(<Form />);
  photos.push('refused');
  await press(button);
  await screen.findByText("The camera is switched off for Tavrel. Turn it on in your phone's settings.");
});

test('a bill keeps what another phone changes while it is open, and can be saved anew once that has deleted it', async () => {
  const bill = { payee: 'Vet', amount: 100, dueDate: '2027-01-10', enterprise: 'Beef' };
  const billId = (params.edit = await addBill(bill));
  const { unmount } = render(<Bill />);
  await screen.findByDisplayValue('Vet');
  await type('Amount, £ (optional)', '120');
  await updateBill(billId, { ...bill, payee: 'Hill Vets' });
  await screen.findByDisplayValue('Hill Vets');
  await press('Save the change');
  await left();
  expect(await getBill(billId)).toMatchObject({ payee: 'Hill Vets', amount: 120, enterprise: 'Beef' });
  unmount();

  render(<Bill />);
  await type('Amount, £ (optional)', '130');
  await deleteBill(billId);
  answers.push("Don't save", 'Save as new');
  await press('Save the change');
  await expect.poll(() => asked.at(-1)?.title).toBe("That bill's gone");
  expect([await listBills(), router.back.mock.calls.length]).toEqual([[], 1]);
  await press('Save the change');
  await expect.poll(() => router.back.mock.calls).toHaveLength(2);
  expect(await listBills()).toMatchObject([{ payee: 'Hill Vets', amount: 130, dueDate: '2027-01-10' }]);

  render(<Bill />);
  await screen.findByText(/^That bill's gone/);
});

test('a photo taken elsewhere is kept though its file is gone, once the phone has room for it', async () => {
  params.photo = inCache('taken.jpg');
  params.prefill = JSON.stringify({ payee: 'Feeds', dueDate: '2027-01-10' });
  await writeText(params.photo, 'taken elsewhere');
  render(<Bill />);
  await screen.findByRole('img', { name: 'The bill' });
  await deleteFile(params.photo);
  const inTheWay = inDocuments('bills');
  await writeText(inTheWay, '');
  disk.free = 0;
  await press("Save — I'll be reminded");
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^Your phone is full/);
  expect([await listBills(), router.back.mock.calls]).toEqual([[], []]);

  disk.free = Infinity;
  await deleteFile(inTheWay);
  await press("Save — I'll be reminded");
  await left();
  const [bill] = await listBills();
  expect(await readText(bill!.photoUri!)).toBe('taken elsewhere');
});

test('a bill that waits for the farmer’s word shows the crop inputs that wait with it', async () => {
  const billId = await addBill({ payee: 'Merchant', dueDate: '2027-01-10' });
  const input = { purchasedAt: '2027-01-01', billId, source: 'bill' } as const;
  await addCropInput({ ...input, kind: 'seed', product: 'Kept barley' });
  const waiting = await addCropInput({ ...input, kind: 'seed', product: 'Wheat', variety: 'Skyfall' });
  await write((db) => update(db, 'crop_inputs', waiting, { confirmed: 0 }));
  render(<CropLinesOnBill billId={billId} />);
  await screen.findByText('Wheat · Skyfall · no lot number on it');
  expect(screen.queryByText(/Kept barley/)).toBeNull();
  await confirmBill(billId);
  await expect.poll(() => document.body.textContent).toBe('');
});

test('a bill that a partner has put in on another phone isn’t put in again without a word', async () => {
  const code = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(code);
    await addBill({ payee: 'Ridge Feeds Ltd', amount: 684.5, dueDate: '2027-03-01' });
    await syncNow();
  });
  params.prefill = JSON.stringify({ payee: 'Ridge Feeds', amount: 684.5, dueDate: '2027-03-01' });
  render(<Bill />);
  await expect.poll(listBills).toHaveLength(1);
  answers.push('Go back');
  await press("Save — I'll be reminded");
  await expect.poll(() => asked.at(-1)?.title).toBe('Is that bill in already?');
  expect(await listBills()).toHaveLength(1);
  answers.push("It's another one");
  await press("Save — I'll be reminded");
  await left();
  expect(await listBills()).toHaveLength(2);
});

test('of a bill that is in twice each phone may delete another copy, but not without a word', async () => {
  const feed = { payee: 'Ridge Feeds', amount: 684.5, dueDate: '2027-03-01' };
  const [first, second] = [await addBill(feed), await addBill(feed)];
  await noteSent('bill', second, 'xero', true, null);
  params.edit = second;
  render(<Bill />);
  answers.push('Keep it');
  await press('Delete this bill');
  const gone = "It comes off the books and every phone on the farm. This can't be undone.";
  await expect.poll(() => asked.at(-1)?.message).toBe(`${gone} It stays in Xero: delete it there too.`);

  const code = await createFarmBackup('Hill Farm');
  await syncNow(); // the form asked for the others' records when it opened
  await onPhone('partner', async () => {
    await joinFarm(code);
    await deleteBill(first);
    await syncNow();
  });
  answers.push('Keep it');
  await press('Delete this bill');
  await expect
    .poll(() => asked.at(-1)?.message)
    .toBe(`Its copy was deleted on another phone, so this is the only one left. ${gone}`);
  expect(await listBills()).toMatchObject([{ id: second }]);
});

test('the receipt for a bill takes it off those to pay, or counts by itself, as the farmer says', async () => {
  const feed = { payee: 'Ridge Feeds Ltd', amount: 684.5, billedOn: '2027-01-05' };
  await addBill({ ...feed, dueDate: '2027-02-01' });
  await addBill({ ...feed, amount: 684.51, dueDate: '2027-01-20' });
  params.prefill = JSON.stringify({ supplier: 'Ridge Feeds', total: 684.5, date: '2027-01-01' });
  const file = async (answer?: string) => {
    if (answer) answers.push(answer);
    render(<Receipt />);
    await press('Save — filed');
    await left();
    cleanup();
    router.back.mockClear();
    return (await listBills()).map(({ paid, paidOn }) => (paid ? paidOn : null));
  };
  const booked = async () => (await farmBooks('2027-01-01', '2027-12-31')).costsTotal;
  expect(await file("It's another purchase")).toEqual([null, null]);
  expect(asked.at(-1)?.message).toMatch(/^Ridge Feeds Ltd, £684.50, due 01.02.2027, is among your bills/);
  expect(await booked()).toBe(3 * 684.5 + 0.01);
  expect(await file('It did')).toEqual([null, '2027-01-01']);
  expect(await booked()).toBe(3 * 684.5 + 0.01);
  const questions = asked.length;
  await file();
  expect(asked).toHaveLength(questions);
});
