import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { outboxOf } from '@/dev/host/outbox';
import { sentInvoice } from '@/dev/sentInvoice';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { inDocuments, writeBase64 } from '@/lib/device/files';
import { shared } from '@/lib/device/share.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { addBill } from '@/lib/store/money/bills';
import { listInvoices } from '@/lib/store/money/invoices';
import { noteConnected } from '@/lib/store/money/ledgerSent';
import { setPaidOn } from '@/lib/store/money/payments';
import Ledger from '@/routes/ledger';
import { params, press, router } from './setup';

// jsdom has no dialogs of its own.
HTMLDialogElement.prototype.showModal = function () {
  this.open = true;
};

freshFarm();
const host = freshHost();
beforeEach(() => {
  asked.length = answers.length = shared.length = 0;
});

const told = (title: string) => expect.poll(() => asked.at(-1)?.title).toBe(title);
const offered = () => asked.at(-1)!.buttons.map(({ label }) => label);

function open(kind: string, show?: string) {
  Object.assign(params, { kind, ...(show && { show }) });
  render(<Ledger />);
}

/** Opens an invoice's action list, and presses these one after another. */
async function more(number: string, ...picked: string[]) {
  answers.push(...picked);
  await press(`More for ${number}`);
  await expect.poll(() => answers).toEqual([]);
}

test('an invoice on its way to the customer again can’t be sent twice, and all else can be done meanwhile', async () => {
  await sentInvoice({ number: 'INV-0001', sentAt: '2026-03-04' });
  await noteConnected([{ provider: 'xero', org: 'Hill Farm', ok: true }]);
  open('invoices', 'due');
  const held = holdAnswer(host, '');
  await more('INV-0001', 'Send it again', 'Send it again');
  await held.asked;
  await more('INV-0001', 'Sending…');
  expect(offered()).toEqual(['Mark it paid', 'Sending…', 'Chase it', 'Send to Xero', 'Delete', 'Cancel']);
  await more('INV-0001', 'Chase it');
  await told('Reminder sent');
  held.answer();
  await told('Sent again');
  expect(outboxOf(host).map(({ subject }) => subject)).toEqual([
    'Invoice INV-0001 from Tavrel, again',
    'Invoice INV-0001 is still to be paid',
  ]);
  await more('INV-0001', 'Delete', 'Delete');
  await screen.findByText('No invoices yet');
});

test('an invoice goes to the ledger once at a time, and isn’t said to be missing there where nobody can tell', async () => {
  await farmAtLedger('xero');
  await sentInvoice({ number: 'INV-0001', sentAt: '2026-03-04' });
  open('invoices', 'due');
  const held = holdAnswer(host, 'send');
  await more('INV-0001', 'Send to Xero');
  await held.asked;
  await more('INV-0001', 'Sending to Xero…');
  held.answer();
  await told('Not sent to Xero'); // its kind of income has no account yet
  let isCut = false;
  host.fault = (path) => ((isCut ||= path === '/api/xero') ? 'lost' : undefined);
  await more('INV-0001', 'Send to Xero');
  await told('No answer');
  expect(asked.at(-1)!.message).toMatch(/Xero may have it\./);
});

test('an invoice is marked paid, and the first time the farmer may tell another farm', async () => {
  await createFarmBackup('Hill Farm');
  await sentInvoice({ number: 'INV-0001', sentAt: '2026-03-04' });
  const second = await sentInvoice({ number: 'INV-0002', items: [] });
  open('invoices', 'due');
  await more('INV-0001', 'Mark it paid', 'Share my link');
  await expect.poll(() => router.push.mock.calls).toEqual([['/referrals']]);
  await waitFor(() => expect(screen.queryByText('INV-0001')).toBeNull());
  const { id } = await second();
  answers.push('Mark it paid');
  const noted = setPaidOn('invoice', id, '2026-03-05'); // by the ledger, while the farmer still sees it as unpaid
  fireEvent.click(screen.getByRole('button', { name: 'More for INV-0002' }));
  await noted;
  await expect.poll(() => answers).toEqual([]);
  expect(offered()).toEqual(['Mark it paid', 'Chase it', 'Delete', 'Cancel']); // nothing is kept to send again
  await screen.findByText("Everyone's paid ✓");
  expect(asked.filter(({ title }) => title === 'Paid ✓')).toHaveLength(1);
  expect((await listInvoices()).map(({ paid }) => paid)).toEqual([1, 1]);
  expect((await second()).paidOn).toBe('2026-03-05');
});

test('a bill shows its photo; one typed in without leads to where it can have one', async () => {
  const photoUri = inDocuments('bills/1.jpg');
  await writeBase64(photoUri, 'Zm9v');
  const id = await addBill({ payee: 'Typed in', dueDate: '2026-09-01' });
  await addBill({ payee: 'Photographed', dueDate: '2026-09-02', photoUri });
  open('bills', 'due');
  const [typed, photographed] = await screen.findAllByRole('button', { name: 'View the bill' });
  answers.push('Edit');
  typed!.click();
  await expect.poll(() => router.push.mock.calls).toEqual([[{ pathname: '/new/bill', params: { edit: id } }]]);
  photographed!.click();
  await screen.findByRole('img', { name: 'The photo' });
  await screen.findByText('Tap anywhere to close');
});

test('a month goes to the accountant as a PDF or as a plain list', async () => {
  const bill = { payee: 'Marches Vets', amount: 120, billedOn: '2026-02-20', dueDate: '2026-03-20' };
  await setPaidOn('bill', await addBill(bill), '2026-03-20');
  await sentInvoice({ number: 'INV-0001', sentAt: '2026-02-04' });
  await setPaidOn('invoice', (await listInvoices())[0]!.id, '2026-03-04');
  for (const kind of ['bills', 'invoices']) {
    open(kind);
    await press(/^March 2026/);
    await press('PDF for your accountant');
    for (let i = 0; i < 2; i++) fireEvent.click(screen.getByRole('button', { name: /^March 2026/ })); // closed and opened
    screen.getByRole('button', { name: 'Making the PDF…' });
    await expect.poll(() => shared.length % 2).toBe(1);
    await press('Send as a plain list');
    await expect.poll(() => shared.length % 2).toBe(0);
    cleanup();
  }
  expect(shared.map(({ title }) => title)).toEqual([
    'Paid March 2026',
    'Tavrel paid — March 2026',
    'Invoices paid March 2026',
    'Tavrel invoices paid — March 2026',
  ]);
});
