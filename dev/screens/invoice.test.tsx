import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { takeInvoiceNumber } from '@/dev/host/invoiceNumbers';
import { outboxOf } from '@/dev/host/outbox';
import { todayIso } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { setOffline } from '@/lib/device/network.node';
import { printed } from '@/lib/device/printer.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { addJobRate, listJobRates } from '@/lib/store/land/jobRates';
import { removeMeta, setMeta } from '@/lib/store/meta';
import { setBusinessDetails } from '@/lib/store/money/business';
import { listCustomers } from '@/lib/store/money/customers';
import { addInvoiceRec, invoiceJob, invoiceLines, listInvoices } from '@/lib/store/money/invoices';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import Invoice from '@/routes/new/invoice';
import { next, params, press, router, type } from './setup';

freshFarm();
const host = freshHost();

const mails = () => outboxOf(host).map(({ subject }) => subject);
const told = (title: string) => expect.poll(() => asked.at(-1)?.title).toBe(title);
const left = () => expect.poll(() => router.back.mock.calls).toHaveLength(1);

/** An invoice as the assistant drafts one, open at the last look. */
function openDraft(draft: object = {}) {
  const lines = [{ description: 'Muck spreading', qty: 4, unit: 'loads', rate: 38, vatPct: 20 }, { amount: 9 }];
  params.draft = JSON.stringify({ customerName: 'Ned', customerEmail: 'ned@b.example', lines, ...draft });
  params.step = '7';
  return render(<Invoice />);
}

test('a copy has the lines, fields and customer of the old invoice, and a number and day of its own', async () => {
  await setBusinessDetails({ tradingName: 'Hill Farm', payDays: '0' });
  const line = { description: 'Baling', amount: 12.5, vat: 2.5, vatPct: 20, qty: 100, unit: 'bale', rate: 0.125 };
  const job = { workFrom: '2026-01-02', customerAddress: 'Top House', fields: [{ name: 'Long Meadow', areaHa: 2 }] };
  const items = [{ ...line, field: 'Long Meadow' }];
  await addInvoiceRec({ number: 'INV-0007', recipient: 'ned@b.example', customerName: 'Ned', items, job, total: 15 });
  params.copy = (await listInvoices())[0]!.id;
  params.step = '3';
  render(<Invoice />);
  await press('Send it — £15.00');
  await told('Sent');
  await left();
  const sent = (await listInvoices()).find(({ number }) => number === 'INV-0008')!;
  expect(sent).toMatchObject({ sentAt: todayIso(), recipient: 'ned@b.example', total: 15, category: 'contracting' });
  expect(invoiceLines(sent)).toEqual(items);
  expect(invoiceJob(sent)).toEqual({ customerAddress: 'Top House', fields: job.fields });
  expect(await listCustomers()).toMatchObject([{ name: 'Ned', address: 'Top House', vatRegistered: null }]);
  expect(mails()).toEqual(['Invoice INV-0008 from Hill Farm']);
});

test('a refused invoice is put right and goes under the same number', async () => {
  host.answers['/api/invoice'] = new Refused(422, { error: 'That email address bounced' });
  openDraft();
  await press('Send it — £182.40');
  await expect.poll(() => asked.at(-1)?.message).toBe('That email address bounced');
  delete host.answers['/api/invoice'];
  for (let i = 0; i < 3; i++) await press('Back');
  await type("Customer's email", 'ned@c.example');
  await next(3);
  await press('Send it — £182.40');
  await left();
  expect(await listInvoices()).toMatchObject([{ number: 'INV-0001', recipient: 'ned@c.example' }]);
  expect(await listCustomers()).toHaveLength(1);
});

test('an invoice looked at and tried without signal goes under a number that no other phone has used', async () => {
  const farm = await createFarmBackup('Hill Farm');
  setOffline(true);
  host.fault = () => 'lost';
  openDraft();
  await press('View the invoice first');
  await expect.poll(() => printed.at(-1)).toContain('INV-0001');
  await press('Send it — £182.40');
  await expect.poll(() => asked.at(-1)?.message).toBe('Try again when you have bars — nothing was sent.');
  setOffline(false);
  host.fault = () => undefined;
  takeInvoiceNumber(host, farm, 0); // by another phone
  await press('Send it — £182.40');
  await left();
  expect(mails()).toEqual(['Invoice INV-0002 from Tavrel']);
});

test('an invoice that may have gone is all that can be sent, until it is dropped; the next has a new number', async () => {
  host.fault = (path) => (path === '/api/invoice' ? 'reply lost' : undefined);
  const { unmount } = openDraft();
  await press('Send it — £182.40');
  await told('No answer');
  unmount();
  host.fault = () => undefined;
  openDraft({ customerName: 'Ann' });
  await screen.findByText('INV-0001');
  await screen.findByText('Ned');
  answers.push('Keep it', 'Drop it');
  await press('Drop it');
  await told('Drop INV-0001?');
  await press('Drop it');
  await press('Send it — £182.40');
  await left();
  expect(await listInvoices()).toMatchObject([{ number: 'INV-0002', customerName: 'Ann' }]);
  expect(mails()).toHaveLength(2);
});

test('an invoice that went out but could not be saved is only saved', async () => {
  await write((db) => db.run(`CREATE TRIGGER full BEFORE INSERT ON invoices BEGIN SELECT RAISE(ABORT, 'full'); END`));
  openDraft();
  await press('Send it — £182.40');
  await told('Sent, but not saved');
  await screen.findByText('Sent, but not in your records');
  expect(screen.queryByRole('button', { name: 'Drop it' })).toBeNull();
  await write((db) => db.run('DROP TRIGGER full'));
  host.fault = () => 'lost';
  await press('Save it');
  await told('Sent');
  expect([mails().length, (await listInvoices()).length]).toEqual([1, 1]);
});

test('a line changes its saved job once the invoice has gone, and never from an empty box', async () => {
  await addJobRate({ description: 'Baling', rate: 10, unit: 'bale', vatRate: 20 });
  await addJobRate({ description: 'Carting', rate: 10, unit: 'hour', vatRate: 20 });
  const jobs = async () => (await listJobRates()).map(({ description, vatRate }) => `${description} ${vatRate}`).sort();
  openDraft();
  await press('Back');
  await press('Back');
  for (const job of ['Baling', 'Carting']) {
    await press('Another line');
    await press('Pick a saved job');
    await press(new RegExp(`^${job}`));
    await type(/^How many /, '10');
    await press('Add — £100.00');
  }
  const [, baling, carting] = await screen.findAllByLabelText('VAT %');
  fireEvent.change(baling!, { target: { value: '5' } });
  fireEvent.change(carting!, { target: { value: '2' } });
  fireEvent.change(carting!, { target: { value: '' } });
  await next(2);
  host.answers['/api/invoice'] = new Refused(422, { error: 'That email address bounced' });
  await press('Send it — £387.40');
  await expect.poll(() => asked.at(-1)?.message).toBe('That email address bounced');
  expect(await jobs()).toEqual(['Baling 20', 'Carting 20']);
  delete host.answers['/api/invoice'];
  await press('Send it — £387.40');
  await left();
  expect(await jobs()).toEqual(['Baling 5', 'Carting 20']);
});

test('an invoice waits for the farm’s own details', async () => {
  await setMeta('arrival', 'coming');
  openDraft();
  await press('Send it — £182.40');
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^Your business details are still on their way/);
  await removeMeta('arrival');
  await setBusinessDetails({ payDays: '0' });
  await expect.poll(() => screen.queryByText('Due')).toBeNull();
  await press('Send it — £182.40');
  await left();
  expect(mails()).toHaveLength(1);
});

test.each([
  ['nobody’s name', { customerName: null }, /^Who it's to, their name, and at least one line\./],
  ['no line', { lines: 'none' }, /^Who it's to, their name, and at least one line\./],
  ['a customer on the flat rate who was not asked', {}, /^Is Ned VAT registered\?/],
])('an invoice with %s neither opens nor goes', async (_, draft, words) => {
  await setVatScheme('flat');
  openDraft(draft);
  for (const button of ['View the invoice first', /^Send it/]) {
    asked.length = 0;
    await press(button);
    await told('Not quite');
    expect(asked[0]!.message).toMatch(words);
  }
  expect(mails()).toEqual([]);
});
