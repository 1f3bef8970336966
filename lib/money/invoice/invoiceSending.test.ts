/*
 * Checks that an invoice reaches the customer once and the records once, whatever happens to its
 * request. The tests break the request to the simulated host in one way, look at what the phone
 * has kept, then mend the connection and send again. The host's outbox, the stored invoices and
 * the invoice under way are compared together, since a double mail, a lost record or a leftover
 * would each show in only one of them. Later tests bring in a second phone, changes of farm and
 * missing answers.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { outboxOf } from '@/dev/host/outbox';
import type { Fault } from '@/dev/host/server';
import { onPhone } from '@/dev/onPhone';
import { Told } from '@/lib/device/dialogs';
import { setOffline } from '@/lib/device/network.node';
import { printer } from '@/lib/device/printer.node';
import { Refused } from '@/lib/link/failures';
import { closeAccount, createFarmBackup, HasToStay, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { leaveDb, write } from '@/lib/store/db';
import { listCustomers } from '@/lib/store/money/customers';
import { listInvoices } from '@/lib/store/money/invoices';
import { blankLine, invoiceSums } from './invoiceLines';
import { numberInHand } from './invoiceNumber';
import { dropInvoice, hasGone, invoiceUnderWay, sendInvoice, type OutgoingInvoice } from './invoiceSending';

freshFarm();
const host = freshHost();

/**
 * The `id` is what the phone knows an invoice by, while the number is what is printed. £100 at 20%
 * makes the total 120.
 */
const invoice: OutgoingInvoice = {
  id: 'one',
  doc: {
    number: 'INV-0042',
    date: '2026-12-31',
    tradingName: 'Long Meadow Farm',
    customerName: 'R. Beavan',
    customerEmail: 'beavan@example.com',
    note: '',
    taxLabel: 'VAT',
    ...invoiceSums([{ ...blankLine('20'), description: 'Baling', amount: '100' }], true),
  },
  job: { due: '2027-01-30' },
  category: 'contracting',
  enterprise: '',
  holdingNumber: '',
  vatRegistered: null,
};
/**
 * Gives the title the farmer would see instead of failing, so that results can be compared as
 * plain texts.
 */
const sendIt = (what = invoice) =>
  sendInvoice(what).then(
    () => 'Sent',
    (error) => (error instanceof Told ? error.words[0] : String(error)),
  );
const mails = () => outboxOf(host).length;
const recorded = async () => (await listInvoices()).map(({ number, sentAt }) => `${number} ${sentAt}`);
const ONCE = ['INV-0042 2026-12-31'];
/**
 * Breaks only requests to the invoice path, so that others still get through.
 */
const asked = (fault: Fault) => (path: string) => (path === '/api/invoice' ? fault : undefined);

// `kept` marks the tries after which nobody can tell whether the invoice went. When a first try
// surely didn't go, the phone lets go of the invoice.
test.each<{ what: string; fault?: Fault; answer?: object; offline?: boolean; says: string; kept?: boolean }>([
  { what: 'goes out', says: 'Sent' },
  { what: 'arrives twice', fault: 'twice', says: 'Sent' },
  { what: 'has its answer lost', fault: 'reply lost', says: 'No answer', kept: true },
  { what: 'is lost', fault: 'lost', says: 'No answer', kept: true },
  { what: 'meets a hotel’s Wi-Fi', fault: 'page', says: 'No answer', kept: true },
  { what: 'meets a machine that failed', answer: new Refused(500), says: 'No answer', kept: true },
  { what: 'meets a host that says that it failed', fault: 'error', says: "Didn't send" },
  { what: 'is refused', answer: new Refused(422, { error: 'No such address' }), says: "Didn't send" },
  { what: 'has no signal', fault: 'lost', offline: true, says: 'No signal' },
])('an invoice that $what is sent and recorded once, under one number', async (turn) => {
  host.fault = asked(turn.fault as Fault);
  host.answers['/api/invoice'] = turn.answer;
  setOffline(!!turn.offline);
  expect(await sendIt()).toBe(turn.says);
  expect(!!(await invoiceUnderWay())).toBe(!!turn.kept);
  expect(await recorded()).toEqual(turn.says === 'Sent' ? ONCE : []);

  host.fault = () => undefined;
  delete host.answers['/api/invoice'];
  setOffline(false);
  // Repeats the same id, number, recipient and lines. Where only the answer was lost, the mail is
  // out already, and the count of 1 below shows that the host didn't send it again.
  if (turn.says !== 'Sent') expect(await sendIt()).toBe('Sent');
  expect([mails(), await recorded(), await invoiceUnderWay()]).toEqual([1, ONCE, null]);
  expect(await listCustomers()).toMatchObject([{ name: 'R. Beavan', email: 'beavan@example.com' }]);
});

test('an invoice that may have gone stays on the phone, whatever becomes of the next tries', async () => {
  host.fault = asked('reply lost');
  await sendIt();
  leaveDb(); // the app is closed
  const kept = (await invoiceUnderWay())!;
  host.fault = asked('error');
  // This try surely failed, but the first may have gone, so the invoice must stay kept.
  expect(await sendIt(kept)).toBe("Didn't send");
  host.fault = asked('lost');
  setOffline(true);
  expect(await sendIt(kept)).toBe('No signal');
  setOffline(false);
  // With one invoice unsettled, `keep` turns down any other id before a request is made.
  expect(await sendIt({ ...invoice, id: 'another' })).toBe("Didn't send");
  expect(await invoiceUnderWay()).toEqual(kept);

  host.fault = () => undefined;
  // Both calls share one promise, as the second finds the first under the same id.
  expect(await Promise.all([sendIt(kept), sendIt(kept)])).toEqual(['Sent', 'Sent']);
  expect([mails(), await recorded()]).toEqual([1, ONCE]);
});

test('an invoice that went out but could not be saved is saved later, and not sent again', async () => {
  // Makes the insert fail after the mail has gone, like a full phone.
  await write((db) => db.run(`CREATE TRIGGER full BEFORE INSERT ON invoices BEGIN SELECT RAISE(ABORT, 'full'); END`));
  expect(await sendIt()).toBe('Sent, but not saved');
  expect([hasGone(invoice), await recorded(), await listCustomers()]).toEqual([true, [], []]);
  // Nothing can reach the host now, so "Sent" below can only come from the answer kept in memory.
  host.fault = () => 'lost';
  await write((db) => db.run('DROP TRIGGER full'));
  expect(await sendIt((await invoiceUnderWay())!)).toBe('Sent');
  expect([mails(), await recorded(), hasGone(invoice)]).toEqual([1, ONCE, false]);
});

test('an invoice sent from a second wizard, or dropped, before its answer came is recorded once', async () => {
  let answer = () => {};
  const until = new Promise<void>((come) => (answer = come));
  const requests: string[] = [];
  // Notes every path, and holds back the answer to the invoice until `answer` is called.
  host.fault = (path) => (requests.push(path), asked({ until })(path));
  const first = sendIt();
  // Waits until the mail is out while its answer is still pending.
  await expect.poll(mails).toBe(1);
  const kept = (await invoiceUnderWay())!;
  const second = sendIt(kept);
  // Dropping removes only the kept copy; the request goes on, and its answer still leads to a
  // record.
  await dropInvoice(kept);
  answer();
  expect(await Promise.all([first, second])).toEqual(['Sent', 'Sent']);
  expect(requests.filter((path) => path === '/api/invoice')).toHaveLength(1);
  // This does ask the host again, but it sends no second mail, and the record is found by its id
  // and left alone.
  expect(await sendIt(kept)).toBe('Sent'); // a wizard that still shows it
  expect([mails(), await recorded(), await invoiceUnderWay()]).toEqual([1, ONCE, null]);
});

test('phones that count by themselves may take the same number, and both invoices go', async () => {
  await sendIt();
  await onPhone('other', async () => {
    expect(await sendIt()).toBe('Sent');
    // The same number to another recipient is another invoice to the host.
    expect(await sendIt({ ...invoice, doc: { ...invoice.doc, customerEmail: 'preece@example.com' } })).toBe('Sent');
  });
  expect(mails()).toBe(3);
  expect(new Set(outboxOf(host).map(({ attached }) => attached)).size).toBe(3);
});

test.each<{ what: string; fault?: Fault; answer?: object; offline?: boolean }>([
  { what: 'without signal', fault: 'lost', offline: true },
  { what: 'that is lost on its way', fault: 'lost' },
  { what: 'whose answer is lost', fault: 'reply lost' },
  { what: 'that meets a hotel’s Wi-Fi', fault: 'page' },
  { what: 'that meets a machine that failed', answer: new Refused(502) },
  { what: 'that is refused a number', answer: new Refused(429) },
])('after a try $what, no invoice goes under a number that another phone of the farm has used', async (turn) => {
  const farm = await createFarmBackup('Hill Farm');
  const number = numberInHand();
  // Takes the number before sending, so if the host doesn't answer, this fails and no invoice
  // leaves.
  const send = async (email: string, hand = numberInHand()) =>
    sendIt({ ...invoice, id: email, doc: { ...invoice.doc, number: await hand.take(), customerEmail: email } });
  const others = async (email: string) => expect(await send(email)).toBe('Sent');
  await onPhone('other', async () => {
    await joinFarm(farm);
    await others('a@example.com');
  });
  host.fault = asked(turn.fault as Fault);
  host.answers['/api/invoice'] = turn.answer;
  setOffline(!!turn.offline);
  // Either no number is given, which rejects here, or the invoice itself is refused; the outbox
  // still holds only the other phone's mail.
  await send('b@example.com', number).catch(() => {});
  expect(mails()).toBe(1);
  host.fault = () => undefined;
  delete host.answers['/api/invoice'];
  setOffline(false);
  await onPhone('other', () => others('c@example.com'));
  // The same hand asks again, since a failed or empty answer isn't kept, and so gets past the
  // numbers used meanwhile.
  expect(await send('b@example.com', number)).toBe('Sent');
  const numbers = outboxOf(host).map(({ subject }) => /INV-\d+/.exec(subject)?.[0]);
  // Only that the three differ matters; a lost answer may leave a gap.
  expect(new Set(numbers).size).toBe(3);
});

test('a phone stays on its farm until it is settled what became of its invoice', async () => {
  const other = await onPhone('other', () => createFarmBackup('Low Barn'));
  const farm = await createFarmBackup('Hill Farm');
  host.fault = asked('reply lost');
  await sendIt();
  host.fault = () => undefined;
  // The kept invoice belongs to this farm's records, so the phone can't leave before it is
  // settled.
  await expect(joinFarm(other)).rejects.toThrow(HasToStay);
  // Another id leaves the kept invoice where it is.
  await dropInvoice({ ...invoice, id: 'another' });
  expect(await sendIt()).toBe('Sent');
  await joinFarm(other);
  // The record stayed with Hill Farm and shows again once the phone is back there.
  expect([await recorded(), await invoiceUnderWay()]).toEqual([[], null]);
  await joinFarm(farm);
  expect(await recorded()).toEqual(ONCE);
});

test('a phone whose farm was closed elsewhere still sends invoices', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('other', async () => {
    await joinFarm(farm);
    await closeAccount();
  });
  // Syncing fails once the farm is closed, but sending must not depend on it.
  await expect(syncNow()).rejects.toThrow();
  expect([await sendIt(), mails(), await recorded()]).toEqual(['Sent', 1, ONCE]);
});

test('what the service host doesn’t answer is as the phone has it, and a PDF that can’t be made is left out', async () => {
  // Lets the host do its work, then empties its answer, so number and total come from the document
  // and `docPath` is null.
  host.answers['/api/invoice'] = (_, usual) => (usual(), {});
  // Without a PDF the request goes without an attachment instead of failing.
  printer.makesPdfs = false;
  expect(await sendInvoice(invoice)).toEqual({ number: 'INV-0042', total: 120 });
  printer.makesPdfs = true;
  expect(outboxOf(host)).toMatchObject([{ attached: null, recipient: 'beavan@example.com' }]);
  expect(await listInvoices()).toMatchObject([{ total: 120, net: 100, docPath: null, category: 'contracting' }]);
});
