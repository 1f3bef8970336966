import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { select } from '@/lib/store/db';
import { meta, setMetaText } from '@/lib/store/meta';
import { addBill, getBill } from './bills';
import { applyLedgerFromServer, connectedLedgers, noteConnected, noteSent, sentState } from './ledgerSent';
import { setPaidOn } from './payments';

freshFarm();

const xero = { provider: 'xero', org: 'Farm', ok: true } as const;
const paper = { kind: 'bill', id: 'a', provider: 'xero', number: '7' } as const;
const sent = { ...paper, at: '2026-05-01T10:00:00.000Z', status: 'sent', error: null } as const;

test('the list of sends is replaced where one comes, and else stays', async () => {
  await noteConnected([xero, { ...xero, provider: 'quickbooks', ok: false }]);
  await noteSent('bill', 'a', 'quickbooks', false, 'No such account');
  await applyLedgerFromServer(undefined);
  expect(await connectedLedgers()).toEqual([xero]);
  await applyLedgerFromServer({});
  expect(await connectedLedgers()).toEqual([]);
  const failed = { provider: 'quickbooks', status: 'failed', error: 'No such account' };
  expect(await sentState('bill', 'a')).toMatchObject(failed);

  await noteSent('bill', 'a', 'xero', true, null);
  expect(await sentState('bill', 'a')).toMatchObject({ provider: 'xero', status: 'sent' });
  const rows = [sent, { ...sent, id: 'b' }, { ...sent, id: 'b', number: '8' }];
  await applyLedgerFromServer({ sent: [...rows, { ...sent, id: '' }] });
  expect(await select(undefined, 'SELECT * FROM ledger_sent ORDER BY id')).toEqual([sent, rows[2]]);
  await applyLedgerFromServer({ sent: [] });
  expect(await sentState('bill', 'a')).toBeNull();
});

test('payments newer than the last pull mark what is not paid yet, in silence', async () => {
  const [open, settled] = [await addBill({ payee: 'A', dueDate: 'x' }), await addBill({ payee: 'B', dueDate: 'x' })];
  await setPaidOn('bill', settled, '2026-01-01');
  const paid = (id: string, at: string, kind = 'bill') => ({ kind, id, paidOn: '2026-02-02', at });
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await applyLedgerFromServer({ paid: [paid(settled, '2026-02-04'), paid(open, '2026-02-03')] });
  expect(await getBill(open)).toMatchObject({ paid: 1, paidOn: '2026-02-02' });
  expect(await getBill(settled)).toMatchObject({ paid: 1, paidOn: '2026-01-01' });
  expect(await meta('ledgerPaidAt')).toBe('2026-02-04');

  const late = await addBill({ payee: 'C', dueDate: 'x' });
  notice.mockClear();
  await applyLedgerFromServer({ paid: [paid(late, '2026-02-04'), paid(late, '2026-02-05', 'receipt')] });
  expect(await getBill(late)).toMatchObject({ paid: 0 });
  expect(await meta('ledgerPaidAt')).toBe('2026-02-05');
  expect(notice).not.toHaveBeenCalled();
});

test('a stored list of ledgers that does not read holds none', async () => {
  await setMetaText('ledgerConnected', '[{');
  expect(await connectedLedgers()).toEqual([]);
});
