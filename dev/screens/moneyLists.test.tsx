import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addDays, todayIso } from '@/lib/base/days';
import { fmtDate } from '@/lib/base/format';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inDocuments, readText, writeText } from '@/lib/device/files.node';
import { save } from '@/lib/store/db';
import { getJob, saveJob } from '@/lib/store/land/fieldJobs';
import { confirmBill, getBill, listBills, type BillRecord } from '@/lib/store/money/bills';
import { setBusinessProfile } from '@/lib/store/money/business';
import { addInvoiceRec, listInvoices } from '@/lib/store/money/invoices';
import { noteSent } from '@/lib/store/money/ledgerSent';
import { setPaidOn } from '@/lib/store/money/payments';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { insert } from '@/lib/store/rows';
import Ledger from '@/routes/ledger';
import { params, press, router, takesTaps } from './setup';

freshFarm();
freshHost();

const today = todayIso();

/** Opens the money lists; their tabs change the address, as on a phone. */
function open(address: Record<string, string>) {
  cleanup();
  for (const name of Object.keys(params)) delete params[name];
  Object.assign(params, address);
  const { rerender } = render(<Ledger />);
  router.setParams.mockImplementation((changes) => {
    Object.assign(params, changes);
    rerender(<Ledger />);
  });
}

const addBills = (...bills: (Pick<BillRecord, 'id'> & Partial<BillRecord>)[]) =>
  save(async (db) => {
    for (const bill of bills)
      await insert(db, 'bills', { payee: bill.id, dueDate: today, paid: 0, confirmed: 1, createdAt: today, ...bill });
  });

const says = (text: string | RegExp) => screen.findByText(text);
const gone = (text: string | RegExp) => expect.poll(() => screen.queryByText(text)).toBeNull();
/** The block around a bill's name that holds all its buttons. */
const cardOf = async (name: string | RegExp) => {
  let at = await says(name);
  while (!within(at).queryAllByRole('button').length) at = at.parentElement!;
  return within(at);
};

beforeEach(() => void (asked.length = answers.length = 0));

test('an e-mailed bill is approved, and the next one that slides under the thumb takes no tap', async () => {
  await addBills(
    { id: 'First', confirmed: 0, amount: 1200, sender: 'a@b.example', subject: 'Your Statement for May' },
    { id: 'Second', confirmed: 0, dueDate: addDays(today, 1), paid: 1 },
  );
  open({ kind: 'bills', show: 'check' });
  await says('To approve · 2');
  await says('Read off the email for you. Check the name and the money, then say.');
  await says('First · £1,200.00');
  await says(`Due ${fmtDate(today)} · from a@b.example`);
  await says('“Your Statement for May”');
  expect(screen.getAllByText(/^Looks like a statement/)).toHaveLength(1);
  const second = await says('Second · amount not read');
  await says('Already paid');

  await expect.poll(() => takesTaps(second)).toBe(true);
  const whenMoved = new Promise((done) => {
    const watcher = new MutationObserver(() => {
      if (screen.queryByText('First · £1,200.00')) return;
      watcher.disconnect();
      done(takesTaps(second));
    });
    watcher.observe(document.body, { childList: true, subtree: true });
  });
  (await cardOf('First · £1,200.00')).getByRole('button', { name: "That's right" }).click();
  expect(await whenMoved).toBe(false);
  await expect.poll(() => takesTaps(second)).toBe(true);
  expect((await listBills()).map(({ id, confirmed }) => [id, confirmed])).toEqual([
    ['First', 1],
    ['Second', 0],
  ]);
  await press("That's right");
  await says('All checked ✓');
});

test('what is no bill is binned, but not once another phone has approved it', async () => {
  await addBills({ id: 'Advert', confirmed: 0 }, { id: 'Vets', confirmed: 0 });
  open({ kind: 'bills', show: 'check' });
  const bin = async (name: string) =>
    (await cardOf(`${name} · amount not read`)).getByRole('button', { name: 'Not a bill' });
  answers.push('Keep');
  (await bin('Advert')).click();
  await expect
    .poll(() => asked.at(-1)?.message)
    .toMatch(/^Advert won't show anywhere\..*\n\nA statement goes here too/);
  answers.push('Bin it');
  (await bin('Advert')).click();
  await gone('Advert · amount not read');
  const last = await bin('Vets');
  answers.push('Bin it');
  const approved = confirmBill('Vets');
  last.click(); // this phone still shows it
  await approved;
  await expect.poll(() => asked.at(-1)?.title).toBe('Not binned');
  expect((await listBills()).map(({ id }) => id)).toEqual(['Vets']);
});

test('the bill that a reminder leads to stands out until another list was looked at, and paying it files it', async () => {
  await addBills({ id: 'Feeds', dueDate: addDays(today, -1), amount: 10 }, { id: 'Vets', dueDate: 'end of month' });
  open({ kind: 'bills', show: 'due', bill: 'Feeds' });
  await says(`OVERDUE — ${fmtDate(addDays(today, -1))} · £10.00`);
  await says('Due end of month');
  await addReceipt({ supplier: 'Feeds Ltd', total: 10, spentAt: today });
  await says(`Its receipt of ${fmtDate(today)} is in. If that paid it, tick it off.`);
  const edge = (name: string) => {
    let at: Element = screen.getByText(name);
    while (getComputedStyle(at).borderTopWidth in { '': 1, '0px': 1 }) at = at.parentElement!;
    return getComputedStyle(at).borderTopWidth;
  };
  expect([edge('Feeds'), edge('Vets')]).toEqual(['4px', '1px']);
  await press(/^To approve/);
  await says('Nothing from email waiting for you.');
  await press(/^To pay/);
  await says('Feeds');
  expect(edge('Feeds')).toBe('1px');

  (await cardOf('Feeds')).getByRole('button', { name: 'Paid ✓' }).click();
  await says('To pay · 1');
  expect(await getBill('Feeds')).toMatchObject({ paid: 1, paidOn: today });
  await press('Paid by month');
  await press(/1 bill.*£10\.00$/);
  await says(`Bill · ${fmtDate(today)}`);
  await press('Not paid');
  await says('To pay · 2');
  expect(await getBill('Feeds')).toMatchObject({ paid: 0, paidOn: null });
});

test.each(['bills', 'invoices'])(
  'on cash accounting %s want a day to be ticked off, and one left without stays unpaid',
  async (kind) => {
    await setBusinessProfile({ vatAccounting: 'cash' });
    for (const [total, name] of ['Feeds', 'Vets'].entries()) {
      await addBills({ id: name, amount: total });
      await addInvoiceRec({ number: `To ${name}`, recipient: 'a@b.example', customerName: name, total });
    }
    open({ kind, show: 'due' });
    const tick = async (name: string) => {
      answers.push('Mark it paid');
      if (kind === 'bills') (await cardOf(name)).getByRole('button', { name: 'Paid ✓' }).click();
      else await press(`More for To ${name}`);
      await says(new RegExp(`^${name} · .* The day decides which VAT return it’s in.$`));
    };
    await tick('Feeds');
    expect(takesTaps(screen.getByRole('button', { name: 'Today' }))).toBe(false); // the second of two quick ones
    await press('Close');
    await tick('Vets');
    fireEvent.keyDown(screen.getByRole('spinbutton', { name: 'Year' }), { key: 'ArrowDown' });
    await press('Done');
    const days = async () => (kind === 'bills' ? await listBills() : await listInvoices()).map(({ paidOn }) => paidOn);
    await expect.poll(days).toEqual([null, `${Number(today.slice(0, 4)) - 1}${today.slice(4)}`]);
  },
);

test('a month holds its bills and receipts, each of which can be deleted with its photo', async () => {
  const photoUri = inDocuments('bills/1.jpg');
  await writeText(photoUri, 'photo');
  await addBills(
    { id: 'Feeds', paid: 1, amount: 1200, billedOn: '2026-03-02' },
    { id: 'Old', paid: 1, dueDate: '', createdAt: '' },
  );
  await addReceipt({ supplier: 'Store', total: 12.5, category: 'feed', spentAt: '2026-03-09', photoUri });
  await noteSent('bill', 'Feeds', 'xero', true, null);
  open({});
  const months = () => screen.getAllByRole('button', { name: /bill|receipt/ }).map(({ textContent }) => textContent);
  await says('March 2026');
  expect(months()).toEqual(['March 20261 bill · 1 receipt£1,212.50', 'No date1 bill£0.00']);
  await press(/^March 2026/);
  await says('Bill · 02/03/2026');
  await says('Receipt · 09/03/2026 · Feed');

  const deleteFirst = async () => (await screen.findAllByRole('button', { name: 'Delete' }))[0]!.click();
  answers.push('Keep it', 'Delete', 'Delete');
  await deleteFirst();
  await expect
    .poll(() => asked.at(-1)?.message)
    .toMatch(/^Store — £12\.50, 2026-03-09\.\n\nIt goes for good, photo and all\./);
  await deleteFirst();
  await gone('Store');
  expect(await listReceipts()).toEqual([]);
  await expect.poll(() => readText(photoUri).catch(() => 'gone')).toBe('gone'); // it goes once the receipt has
  await deleteFirst();
  await gone('March 2026');
  expect(asked.at(-1)).toMatchObject({
    title: 'Delete Feeds?',
    message:
      "£1,200.00 — it comes off the books and every phone on the farm. This can't be undone. It stays in Xero: delete it there too.",
  });
  expect((await listBills()).map(({ id }) => id)).toEqual(['Old']);
  await press(/^No date/);
  answers.push('Keep it');
  await deleteFirst();
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^It comes off the books/);
});

test('a bill that looks like a job is put to it, or not asked about again', async () => {
  const job = (id: string, contractorName: string) =>
    saveJob({
      ...{ id, ref: id, fieldIds: '[]', task: 'slurry', dueFrom: null, dueTo: null, shareToken: null, sentVia: null },
      ...{ contractorName, contractorPhone: null, contractorEmail: null, details: '{"price":"£400"}' },
      sentAt: `${today}T09:00:00.000Z`,
    });
  await job('J-0001', 'Probert');
  await job('J-0002', 'Hodges');
  await addBills({ id: 'Probert', amount: 400 }, { id: 'Hodges' });
  open({ kind: 'bills', show: 'due' });
  await says(/^J-0001 · .* · agreed £400$/);
  expect(screen.getAllByText('Looks like a job you sent')).toHaveLength(2);
  screen.getAllByRole('button', { name: "That's the job" })[0]!.click();
  await gone(/^J-0001/);
  await press('No');
  await gone('Looks like a job you sent');
  expect(JSON.parse((await getJob('J-0001'))!.details!)).toMatchObject({ billId: 'Probert', billAmount: 400 });
  expect(JSON.parse((await getJob('J-0002'))!.details!)).toMatchObject({ notBills: ['Hodges'] });
});

test('invoices wait to be paid, then stand by month, where one can be deleted or taken back', async () => {
  for (const number of ['INV-0001', 'INV-0002'])
    await addInvoiceRec({
      number,
      recipient: 'a@b.example',
      customerName: 'Hill Top',
      total: 60,
      sentAt: '2026-03-02',
    });
  open({ kind: 'invoices', show: 'due' });
  await says('Waiting to be paid');
  expect(screen.getAllByText('UNPAID')).toHaveLength(2);
  await screen.findByRole('button', { name: 'More for INV-0002' });
  for (const { id } of await listInvoices()) await act(() => setPaidOn('invoice', id, '2026-03-20'));
  await says("Everyone's paid ✓");
  await press('Paid by month');
  await press(/^March 2026.*£120\.00$/);
  answers.push('Delete');
  await press('Delete INV-0001');
  await says('1 invoice');
  expect(asked.at(-1)?.message).toBe(
    "Hill Top, £60.00 comes off the books and every phone on the farm. The number isn't used again. This can't be undone.",
  );
  await press('Not paid');
  await says('Unpaid · 1');
  expect(await listInvoices()).toMatchObject([{ number: 'INV-0002', paid: 0, paidOn: null }]);
});

test.each([
  [{ kind: 'bills', show: 'check' }, ['All checked ✓', 'No bills yet']],
  [{ kind: 'bills', show: 'due' }, ['Nothing to pay ✓', 'No bills yet']],
  [{ kind: 'receipts' }, ['No bills yet']],
  [{ kind: 'invoices', show: 'due' }, ["Everyone's paid ✓", 'No invoices yet']],
  [{ kind: 'invoices' }, ['No invoices yet']],
])('without any paper %o says so', async (address, texts) => {
  open(address);
  for (const text of texts) await says(text);
  expect(screen.queryByText(/^(Nothing paid|No paid invoices) yet/)).toBeNull();
});

test('lists that could not be read never pass for empty ones', async () => {
  await save((db) => db.run('ALTER TABLE bills RENAME TO lost'));
  open({ kind: 'bills', show: 'due' });
  await says('This didn’t load');
  expect(screen.queryByText(/✓|yet/)).toBeNull();
});
