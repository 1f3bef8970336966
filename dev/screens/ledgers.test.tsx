import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { addDays, todayHere } from '@/lib/base/days';
import { saveMatches } from '@/lib/books/ledger/ledgerLink';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { save } from '@/lib/store/db';
import { addBill } from '@/lib/store/money/bills';
import Ledgers from '@/routes/ledgers';
import { press } from './setup';

freshFarm();
const host = freshHost();

const shown = () => document.body.textContent;

test('a ledger that can’t be asked isn’t taken for one that isn’t linked', async () => {
  await farmAtLedger('xero');
  host.fault = (path) => (path === '/api/xero' ? 'error' : undefined);
  render(<Ledgers />);
  await screen.findByText(/^We couldn't ask how things stand with Xero\./);
  expect(screen.queryByRole('button', { name: /^Connect Xero/ })).toBeNull();
  await screen.findByRole('button', { name: /^Connect QuickBooks/ });
  host.fault = () => undefined;
  await press('Try again');
  await screen.findByText('Linked to Hill Farm (made up) · practice company');
  host.fault = () => 'lost';
  answers.push('Disconnect');
  await press('Disconnect Xero');
  await screen.findByText(/with Xero and QuickBooks/);
  expect(shown()).toContain('Linked to Hill Farm'); // as far as anybody knows
});

test('a run that breaks off shows what went and what was held back, and the next one does the rest', async () => {
  await farmAtLedger('xero');
  await saveMatches('xero', {}, { sale: 'x-270', purchase: 'x-499' });
  const today = todayHere();
  await save(async (db) => {
    for (let i = 0; i < 25; i++)
      await addBill(
        { payee: 'Feeds', amount: i % 5 ? 100 : undefined, dueDate: today, billedOn: addDays(today, i) },
        db,
      );
  });
  const { unmount: leave } = render(<Ledgers />);
  expect((await screen.findByRole('button', { name: 'Send to Xero' })).ariaDisabled).toBe('true');
  await press('From: Pick a date');
  await press('Today');
  let batches = 0;
  host.fault = (_, action) => (action === 'sendSince' && ++batches > 1 ? 'lost' : undefined);
  await press('Send to Xero');
  await screen.findByText('15 still to go. Send again to carry on.');
  expect(asked.at(-1)).toMatchObject({ title: 'Stopped', message: 'Needs signal. What went is kept.' });
  expect(shown()).toContain('8 sent, 2 held back:A bill: Feeds has no amount.');
  host.fault = () => undefined;
  await press('Send to Xero');
  await screen.findByText('12 sent, 5 held back:');
  await screen.findByText(/ · 20 sent$/);

  const { asked: isUnderWay, answer } = holdAnswer(host, 'sendSince');
  await press('Send to Xero');
  await isUnderWay;
  leave();
  const { unmount: leaveAgain } = render(<Ledgers />);
  expect((await screen.findByRole('button', { name: /^Sending…/ })).ariaDisabled).toBe('true');
  answer();
  await screen.findByText('0 sent, 5 held back:');

  const sync = holdAnswer(host, 'pull');
  await press('From: Pick a date');
  await press('Today');
  await press('Send to Xero');
  await sync.asked;
  leaveAgain();
  host.fault = (_, action) => (action === 'sendSince' ? 'error' : undefined);
  sync.answer();
  await expect.poll(() => asked.at(-1)?.title).toBe('Sending to Xero stopped');
});
