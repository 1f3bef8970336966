import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { press } from '@/dev/screens/setup';
import { saveMatches } from '@/lib/books/ledger/ledgerLink';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { addBill } from '@/lib/store/money/bills';
import { applyLedgerFromServer, noteConnected, noteSent } from '@/lib/store/money/ledgerSent';
import { SendToLedger } from './SendToLedger';

freshFarm();
const host = freshHost();

const xero = { provider: 'xero', org: 'Farm', ok: true } as const;
const sent = { kind: 'bill', id: 'a', provider: 'xero', number: '7', at: 'x', status: 'sent', error: null } as const;

test('a paper that only the other ledger has is offered to the first, until a pull says that it is there too', async () => {
  await noteConnected([xero, { ...xero, provider: 'quickbooks' }]);
  await noteSent('bill', 'a', 'quickbooks', true, null);
  await noteSent('bill', 'b', 'xero', false, 'No such account');
  render(['a', 'b'].map((id) => <SendToLedger key={id} kind="bill" id={id} />));
  await screen.findByRole('button', { name: 'Send to Xero' });
  screen.getByRole('button', { name: 'Send to Xero again' });

  await applyLedgerFromServer({ connected: [xero], sent: [sent] });
  answers.push('Leave it');
  await press('In Xero ✓');
  await expect.poll(() => asked.pop()?.title).toBe('In Xero');
  screen.getByRole('button', { name: 'Send to Xero' }); // the other, of which no failure is listed any more

  await applyLedgerFromServer({ connected: [] });
  await expect.poll(() => screen.queryAllByRole('button')).toEqual([]);
});

test('a paper goes from its row once its kind of cost has an account, and can go again', async () => {
  const id = await addBill({ payee: 'Border Feeds', amount: 60, category: 'feed', dueDate: '2026-01-01' });
  await farmAtLedger('xero');
  render(<SendToLedger kind="bill" id={id} />);
  await press('Send to Xero');
  await expect.poll(() => asked.pop()).toMatchObject({ title: 'Not sent to Xero', message: /no account yet/ });
  await saveMatches('xero', { feed: 'x-310' }, { sale: '', purchase: '' });

  await sendFrom('Send to Xero again');
  answers.push('Send again');
  await sendFrom('In Xero ✓');
  await screen.findByRole('button', { name: 'In Xero ✓' });
});

/** Presses the link, which takes no other press until the answer is there. */
async function sendFrom(link: string) {
  const held = holdAnswer(host, 'send');
  await press(link);
  await held.asked;
  expect(await screen.findByRole('button', { name: 'Sending…' })).toHaveProperty('disabled', true);
  held.answer();
}
