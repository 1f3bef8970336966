import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { farmAtHmrc, signInThere } from '@/dev/atHmrc';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { vatReturnsOf } from '@/dev/host/hmrc/vat';
import { onPhone } from '@/dev/onPhone';
import { todayHere, todayIso } from '@/lib/base/days';
import { periodWords } from '@/lib/books/dateWords';
import {
  draftReturn,
  obligations,
  submitReturn,
  type VatDraftReply,
  type VatObligation,
} from '@/lib/books/vat/returns';
import { asked } from '@/lib/device/dialogBox.node';
import { signIns } from '@/lib/device/links.node';
import { getFarmCode } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { write } from '@/lib/store/db';
import { addBill, listBills } from '@/lib/store/money/bills';
import { setBusinessDetails } from '@/lib/store/money/business';
import { addInvoiceRec } from '@/lib/store/money/invoices';
import { addReceipt } from '@/lib/store/money/receipts';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import BooksScreen from '@/routes/books';
import IncomeTax from '@/routes/income-tax';
import SortBooks from '@/routes/sort-books';
import VatReturns from '@/routes/vat';
import VatReturnScreen from '@/routes/vat-return';
import { params, pick, press, router } from './setup';

freshFarm();
const host = freshHost();

beforeEach(() => void asked.splice(0));

const filed = async () => vatReturnsOf(host, (await getFarmCode())!);

/** Sells for £1,200 and spends £60 within the quarter, both with VAT: £190 is owed. */
async function trade({ end }: VatObligation) {
  const items = [
    { description: 'Baling', amount: 1000, vat: 200, vatPct: 20, qty: null, unit: null, rate: null, field: null },
  ];
  await addInvoiceRec({ number: 'INV-0001', recipient: 'The Grange', total: 1200, items, sentAt: end });
  await addReceipt({ supplier: 'Teme Tractors', total: 60, vat: 10, category: 'repairs', spentAt: end });
}

async function openReturn({ periodKey, start, end, due }: VatObligation, isSent = {}) {
  Object.assign(params, { periodKey, start, end, due, ...isSent });
  return render(<VatReturnScreen />);
}

/** Another phone's bill without VAT: what is owed stays, and only box 7 differs. */
async function billArrives({ end, due }: VatObligation) {
  await addBill({ payee: 'Border Feeds', amount: 500, vat: 0, category: 'feed', billedOn: end, dueDate: due });
  await syncNow();
}

const DECLARATION = /legal declaration/;

test('a return is declared, sent once, and then shown as sent', async () => {
  const period = await farmAtHmrc();
  await trade(period);
  const { unmount } = await openReturn(period);
  await screen.findByText('£190.00');
  await press('See the nine boxes ›');
  await press(/VAT on sales/);
  await screen.findByText(/The Grange/);
  expect((await screen.findByRole<HTMLButtonElement>('button', { name: 'Send to HMRC' })).ariaDisabled).toBe('true');
  await pick(DECLARATION);
  await press('Send to HMRC');
  await screen.findByText('Sent to HMRC');
  await screen.findByText(/^Pay HMRC £190.00 by/);
  unmount();
  host.fault = () => 'lost';
  const { unmount: leave } = render(<VatReturns />);
  await screen.findByText(/^HMRC has what you sent/);
  leave();
  host.fault = () => undefined;
  await openReturn(period);
  await screen.findByText('You owed HMRC');
  await screen.findByText(/^Sent from Tavrel .* · reference \d+$/);
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect(await filed()).toMatchObject([{ owed: 190 }]);
});

/** What stands in the way of an answer to a sending, whether HMRC has it then, and what the farmer is told. */
const UNSURE = {
  'the answer was lost': ['reply lost', true],
  'the request was lost': ['lost', false],
  'a hotel’s page came back': ['page', false],
  'the service host failed': ['error', false],
} as const;

test.each(Object.entries(UNSURE))('%s: the farmer is told how it stands', async (_, [fault, arrives]) => {
  const period = await farmAtHmrc();
  await trade(period);
  await openReturn(period);
  await pick(DECLARATION);
  host.fault = (path, action) => (action === 'submit' ? fault : undefined);
  await press('Send to HMRC');
  if (arrives) {
    await screen.findByText('Sent to HMRC');
    await screen.findByText(/^You owe HMRC £190.00, due/);
    expect(await filed()).toHaveLength(1);
    return;
  }
  await expect.poll(() => asked.at(-1)).toMatchObject({ title: 'Not sent', message: /Nothing was sent/ });
  expect(await filed()).toEqual([]);
  host.fault = () => undefined;
  await press('Send to HMRC'); // the tick is still there
  await screen.findByText('Sent to HMRC');
  expect(await filed()).toHaveLength(1);
});

test('as long as nobody knows whether a return has gone, none can be sent', async () => {
  const period = await farmAtHmrc();
  await trade(period);
  await openReturn(period);
  await pick(DECLARATION);
  let signal = true;
  host.fault = (path, action) => {
    if (action === 'submit') signal = false;
    return action === 'submit' ? 'reply lost' : signal || action === 'itsaStatus' ? undefined : 'lost';
  };
  await press('Send to HMRC');
  await expect.poll(() => asked.at(-1)?.title).toBe('It may have gone');
  const { unmount } = render(<IncomeTax />); // what the other tax tells says nothing of this one
  await screen.findByText(/^Making Tax Digital for Income Tax is for sole traders/);
  unmount();
  await press('Try again'); // still without signal
  await screen.findByText(/we don't know yet whether HMRC has it/);
  expect(screen.queryByRole('button', { name: 'Send to HMRC' })).toBeNull();
  host.fault = () => undefined;
  await press('Try again');
  await screen.findByText('You owed HMRC');
  expect(await filed()).toHaveLength(1);
});

test('what may have gone isn’t sent again by the next tap', async () => {
  const period = await farmAtHmrc();
  await openReturn(period);
  await pick(DECLARATION);
  host.answers['/api/hmrc'] = (body, usual) => {
    if ((body as { action: string }).action === 'submit') throw new Refused(504); // somebody on the way waited no longer
    return usual();
  };
  await press('Send to HMRC');
  await expect.poll(() => asked.at(-1)).toMatchObject({ title: 'It may have gone', message: /HMRC online account/ });
  expect((await screen.findByRole('checkbox')).ariaChecked).toBe('false');
});

test('a request that arrives twice files one return', async () => {
  const period = await farmAtHmrc();
  await openReturn(period);
  await pick(DECLARATION);
  host.fault = (path, action) => (action === 'submit' ? 'twice' : undefined);
  await press('Send to HMRC');
  await screen.findByText('Sent to HMRC');
  expect(await filed()).toHaveLength(1);
});

test('what another phone changes meanwhile is seen and declared before it goes', async () => {
  const period = await farmAtHmrc();
  await trade(period);
  await openReturn(period);
  await pick(DECLARATION);
  await billArrives(period);
  await press('Send to HMRC');
  await expect.poll(() => asked.at(-1)?.message).toMatch(/^Your books have changed/);
  expect(await filed()).toEqual([]);
  expect((await screen.findByRole('checkbox')).ariaChecked).toBe('false');
  await pick(DECLARATION);
  await press('Send to HMRC');
  await screen.findByText('Sent to HMRC');
  expect(JSON.parse((await filed())[0]!.boxes)).toMatchObject({ totalValuePurchasesExVAT: 550 });
});

test('figures that never arrived here aren’t sent', async () => {
  const period = await farmAtHmrc();
  await trade(period);
  await openReturn(period);
  await pick(DECLARATION);
  await billArrives(period);
  host.answers['/api/hmrc'] = (body, usual) =>
    (body as { action: string }).action === 'submit' ? { ok: false, say: 'HMRC is closed until 6am.' } : usual();
  host.fault = (path, action) => (action === 'draft' ? 'reply lost' : undefined);
  await press('Send to HMRC');
  await screen.findByText('Needs signal. Nothing was sent.'); // the draft that was asked for after the refusal
  delete host.answers['/api/hmrc'];
  host.fault = () => undefined;
  await press('Send to HMRC');
  await expect
    .poll(() => asked.map(({ message }) => message))
    .toEqual(['HMRC is closed until 6am.', 'The figures have changed. Check them, and tick the box again.']);
  expect(await filed()).toEqual([]);
});

test('a return that another phone has sent shows as sent', async () => {
  const period = await farmAtHmrc();
  await openReturn(period);
  await pick(DECLARATION);
  const code = (await getFarmCode())!;
  await onPhone('partner', async () => {
    await joinFarm(code);
    const { vat } = await draftReturn(period);
    await submitReturn({ ...period, owed: vat.owed });
  });
  await press('Send to HMRC');
  await expect.poll(() => asked.at(-1)?.message).toBe('HMRC already has a VAT return for that period.');
  await screen.findByText(/^Sent from Tavrel/);
});

test('on cash accounting the day of a payment is asked for, but not that of a receipt', async () => {
  const period = await farmAtHmrc('cash');
  await addBill({ payee: 'Border Feeds', amount: 500, vat: 0, billedOn: period.end, dueDate: period.due });
  await write((db) => db.run('UPDATE bills SET paid = 1')); // as older versions marked it
  host.answers['/api/hmrc'] = (body, usual) => {
    const reply = usual() as Partial<VatDraftReply>;
    reply.vat?.holes.paidNoDate.push({ kind: 'receipt', id: 'r1', who: 'Shop', total: 5 });
    return reply;
  };
  await openReturn(period);
  await screen.findByText('Border Feeds · £500.00');
  await screen.findByText('Shop · £5.00');
  expect(await screen.findByRole('button', { name: 'Answer the questions above first' })).toHaveProperty(
    'disabled',
    true,
  );
  await press('Paid on: Pick a date'); // the only one
  await press('Today');
  await expect.poll(() => screen.queryByText('Border Feeds · £500.00')).toBeNull();
  expect((await listBills())[0]!.paidOn).toBe(todayHere());
});

test('says where this phone’s newest records may be missing', async () => {
  const period = await farmAtHmrc();
  host.fault = (path) => (path === '/api/sync' ? 'lost' : undefined);
  await openReturn(period);
  await screen.findByText(/^This phone's newest records may be missing/);
});

const PRACTICE = /^Practice mode/;

test('who sends no VAT returns is told so', async () => {
  await createFarmBackup('Hill Farm');
  await setVatScheme('flat');
  render(<VatReturns />);
  await screen.findByText("On the Agricultural Flat Rate Scheme you don't send VAT returns. Nothing to do here.");
  await screen.findByText(PRACTICE);
  expect(screen.queryByRole('button')).toBeNull();
});

test('what came in after its return had gone is in the next one, which says so', async () => {
  const period = await farmAtHmrc();
  const { vat } = await draftReturn(period);
  await submitReturn({ ...period, owed: vat.owed });
  await trade(period);
  const [next] = await obligations();
  await openReturn(next!);
  await screen.findByText('£190.00');
  await screen.findByText(/^2 sales and purchases from before .* are in here too: put in or changed since\.$/);
  await press('See the nine boxes ›');
  await press(/VAT on sales/);
  await screen.findByText('Put in or changed since');
});

test('a farm that has left VAT sends what HMRC still waits for', async () => {
  const period = await farmAtHmrc();
  await trade(period);
  for (const spentAt of [period.end, todayIso()]) await addReceipt({ supplier: 'Shop', total: 5, spentAt });
  await setVatScheme('none');
  const { unmount: leaveBooks } = render(<BooksScreen />);
  await press(/^VAT returns/);
  leaveBooks();
  const { unmount: leavePeriods } = render(<VatReturns />);
  await press(new RegExp(`^${periodWords(period.start, period.end)}`));
  leavePeriods();
  const { unmount: leaveReturn } = await openReturn(period);
  await press(/^1 with no VAT filled in/);
  leaveReturn();
  const { pathname, params: asked } = router.push.mock.lastCall![0];
  expect(pathname).toBe('/sort-books');
  Object.assign(params, asked);
  const { unmount: leaveSorting } = render(<SortBooks />);
  await press('No VAT');
  await screen.findByText('All answered.');
  leaveSorting();
  const { unmount } = await openReturn(period);
  await screen.findByText('£190.00');
  await pick(DECLARATION);
  await press('Send to HMRC');
  await screen.findByText('Sent to HMRC');
  unmount();
  host.answers['/api/hmrc'] = (body, usual) =>
    (body as { action: string }).action === 'obligations' ? { obligations: [{ ...period, status: 'F' }] } : usual();
  render(<VatReturns />);
  await screen.findByText("Farm settings says you're not VAT registered, so there are no VAT returns to send.");
});

test('the way to the VAT periods leads by Farm settings and HMRC’s own page', async () => {
  await createFarmBackup('Hill Farm');
  const { unmount } = render(<VatReturns />);
  await press('Open Farm settings');
  expect(router.push).toHaveBeenCalledWith('/farm-settings');
  unmount();
  host.fault = () => 'lost';
  await setBusinessDetails({ vatNumber: '980780684' }); // hasn't reached the service host yet
  host.fault = () => undefined;
  render(<VatReturns />);
  signIns.push(null, 'tavrel://hmrc-connected?error=expired');
  await press('Sign in to HMRC'); // and turns back
  await expect
    .poll(async () => {
      if (signIns.length) await press('Sign in to HMRC'); // does nothing until the first press is over
      return asked;
    })
    .toMatchObject([{ title: "HMRC didn't connect", message: 'That took too long. Try again.' }]);
  await signInThere();
  signIns.push('tavrel://hmrc-connected?ok=1');
  await press('Sign in to HMRC');
  await screen.findByText('To send');
  await press(/^VAT number 980780684 · Sign out/);
  await press('Sign in to HMRC');
});
