import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { signIns } from '@/lib/device/links.node';
import { setOffline } from '@/lib/device/network.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { connectedLedgers, noteConnected } from '@/lib/store/money/ledgerSent';
import { connectLedger, ledgerAccounts, ledgerStatus, saveMatches, suggestMatches } from './ledgerLink';

freshFarm();
const host = freshHost();

const SILENT = "Xero isn't answering just now. Nothing was sent.";

test.each([
  ['a refusal in its own words', new Refused(409, { error: 'busy', say: 'Try after 6pm.' }), 'busy', 'Try after 6pm.'],
  ['a refusal without a word', new Refused(500, {}), 'http_500', SILENT],
  ['a reply without what was asked for', {}, 'http_200', SILENT],
])('%s', async (_, answer, code, message) => {
  host.answers['/api/xero'] = answer;
  await expect(ledgerAccounts('xero')).rejects.toMatchObject({ code, message });
});

test('a save without an answer is not said to be lost', async () => {
  host.fault = (path) => (path === '/api/xero' ? 'reply lost' : undefined);
  await expect(saveMatches('xero', {}, { sale: '', purchase: '' })).rejects.toThrow(/^No answer came back/);
  setOffline(true);
  host.fault = () => 'lost';
  await expect(suggestMatches('xero')).rejects.toThrow('Needs signal. Nothing was sent.');
  setOffline(false);
});

test('a ledger that could not be asked stays as it was noted', async () => {
  const [xero, quickbooks] = (['xero', 'quickbooks'] as const).map((provider) => ({ provider, org: 'Farm', ok: true }));
  await noteConnected([xero!, quickbooks!]);
  host.answers['/api/xero'] = new Refused(500, {});
  host.answers['/api/quickbooks'] = { connected: true, org: 'Hill Farm' };
  expect(await ledgerStatus()).toMatchObject({ xero: null, quickbooks: { org: 'Hill Farm' } });
  expect(await connectedLedgers()).toEqual([xero, { ...quickbooks, org: 'Hill Farm' }]);
  host.answers['/api/xero'] = { connected: false };
  await ledgerStatus();
  expect(await connectedLedgers()).toEqual([{ ...quickbooks, org: 'Hill Farm' }]);
});

const BACK = 'tavrel://ledger-connected';

test.each([
  [`${BACK}?ok=1`, { ok: true, choose: false }],
  [`${BACK}?ok=1&choose=1#x`, { ok: true, choose: true }],
  [`${BACK}?error=expired`, { ok: false, error: 'expired' }],
  [`${BACK}?error=%E0%A4%A`, { ok: false, error: 'failed' }],
  [BACK, { ok: false, error: 'failed' }],
  [null, { ok: false, error: 'cancelled' }],
])('a sign-in that comes back as %s', async (address, outcome) => {
  await createFarmBackup('Hill Farm');
  signIns.push(address);
  expect(await connectLedger('xero')).toEqual(outcome);
});
