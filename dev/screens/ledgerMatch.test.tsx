import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { ledgerAccounts, type LedgerAccountsReply } from '@/lib/books/ledger/ledgerLink';
import { asked } from '@/lib/device/dialogBox.node';
import LedgerMatch from '@/routes/ledger-match';
import { params, pick, press, router } from './setup';

freshFarm();
const host = freshHost();

const offered = () => screen.getAllByRole('checkbox').map((box) => box.textContent);

test('accounts picked by hand stay when Tovo fills in the rest, and all are saved', async () => {
  await farmAtLedger('xero');
  host.answers['/api/xero'] = (_: object, usual: () => object) => {
    const reply = usual() as LedgerAccountsReply;
    return reply.map ? { ...reply, map: { rent: 'x-closed' } } : reply;
  };
  render(<LedgerMatch />);
  await press(/^Feed.*Pick$/);
  expect(offered()).toContain('310 · Feed');
  expect(offered()).not.toContain('200 · Livestock sales');
  await press('Every account ›');
  await pick('200 · Livestock sales');
  await press(/^Feed.*200 · Livestock sales$/);
  expect(offered()).not.toContain('200 · Livestock sales');
  await press(/^Rent.*Pick one$/);

  await press('Ask Tovo about the rest');
  await screen.findByText(/^Amber ones are/);
  screen.getByRole('button', { name: /^Feed.*200 · Livestock sales$/ });
  await press(/^Income goes to/);
  await pick('270 · Other income');
  await pick(/^Send as drafts/);
  await press('Save');
  await expect.poll(() => router.back).toHaveBeenCalledOnce();

  delete host.answers['/api/xero'];
  expect(await ledgerAccounts('xero')).toMatchObject({
    map: { feed: 'x-200', rent: 'x-430', fuel: 'x-400' },
    defaults: { sale: 'x-270', purchase: '' },
    asDrafts: true,
  });
});

test('what was picked stays when it can’t be saved, and QuickBooks takes no drafts', async () => {
  await farmAtLedger('quickbooks');
  params.provider = 'quickbooks';
  host.fault = () => 'lost';
  render(<LedgerMatch />);
  await screen.findByText(/^Needs signal/);
  host.fault = () => undefined;
  await press('Try again');
  await press(/^Costs go to/);
  expect(screen.queryByText('Send as drafts')).toBeNull();
  await pick('Feed');

  host.fault = (_, action) => (action === 'saveMap' || action === 'suggest' ? 'error' : undefined);
  await press('Let Tovo match them');
  await expect.poll(() => asked.pop()?.title).toBe("Tovo couldn't match them");
  await press('Save');
  await expect.poll(() => asked.pop()?.title).toBe('Not saved');
  expect(router.back).not.toHaveBeenCalled();
  host.fault = () => undefined;
  await press('Save');
  await expect.poll(() => router.back).toHaveBeenCalledOnce();
  expect((await ledgerAccounts('quickbooks')).defaults).toEqual({ sale: '', purchase: 'q-310' });
});
