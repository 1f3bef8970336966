import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { signIns } from '@/lib/device/links.node';
import { call } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { listBills } from '@/lib/store/money/bills';
import { connectImap, connectMailbox, fileThis, lastLinks, lookForBills, mailLinks, passedMail } from './mailbox';
import { providerName } from './mailProviders';

freshFarm();
const host = freshHost();

test('a mailbox is looked through to its end, and its bills are there to check', async () => {
  await createFarmBackup('Hill Farm');
  expect(await connectImap('me@btinternet.com', 'secret')).toMatchObject({ ok: true, account: 'me@btinternet.com' });
  const counts: number[] = [];
  expect(await lookForBills((filed) => counts.push(filed))).toBe(3);
  expect(counts).toEqual([1, 3]);
  expect((await listBills()).filter(({ confirmed }) => !confirmed)).toHaveLength(3);

  const [advert] = await passedMail();
  expect(await fileThis(advert!)).toEqual({ filed: 1, failed: 0 });
  expect(await listBills()).toHaveLength(4);
  expect((await passedMail()).map(({ reason }) => reason)).toEqual(['statement', 'unread']);
  expect((await mailLinks()).links).toMatchObject([{ caughtUp: true, filed: 4 }]);
});

test('a phone that goes to another farm forgets the mailboxes of the last', async () => {
  await createFarmBackup('Hill Farm');
  const { joinCode } = await call({ action: 'create', name: 'Lower House' });
  await connectImap('me@btinternet.com', 'secret');
  await mailLinks();
  expect(lastLinks.get()?.links).toHaveLength(1);
  await joinFarm(joinCode!);
  expect(lastLinks.get()).toBeNull();
});

test('a look that finds nothing more stops after twelve', async () => {
  await createFarmBackup('Hill Farm');
  host.answers['/api/receipt-scan'] = { more: true };
  let looks = 0;
  await lookForBills(() => looks++);
  expect(looks).toBe(12);
});

const BACK = 'tavrel://mail-connected';

test.each([
  [`${BACK}?ok=1&account=me%2Bfarm%40gmail.com#x`, { ok: true, account: 'me+farm@gmail.com' }],
  [`${BACK}?ok=1`, { ok: true, account: '' }],
  [`${BACK}?error=not_ticked`, { ok: false, error: 'not_ticked' }],
  [`${BACK}?error=teapot`, { ok: false, error: 'failed' }],
  [`${BACK}?ok=1&account=%E0%A4%A`, { ok: false, error: 'failed' }],
  [BACK, { ok: false, error: 'failed' }],
  [null, { ok: false, error: 'cancelled' }],
])('a sign-in that comes back as %s', async (address, outcome) => {
  signIns.push(address);
  expect(await connectMailbox('gmail', 'me@gmail.com')).toEqual(outcome);
});

test('a link that is refused says why', async () => {
  const refusals = [
    [new Refused(400, { error: 'login_failed', appPassword: true }), { error: 'login_failed', appPassword: true }],
    [{ ok: false, error: 'too_many' }, { error: 'too_many' }],
    [new Refused(500), { error: 'server' }],
  ] as const;
  for (const [answer, outcome] of refusals) {
    host.answers['/api/receipt-scan'] = answer;
    expect(await connectImap('me@aol.com', 'x')).toMatchObject({ ok: false, ...outcome });
  }
  host.fault = () => 'lost';
  expect(await connectImap('me@aol.com', 'x')).toMatchObject({ ok: false, error: 'offline' });
  host.fault = () => 'error';
  expect(await connectMailbox('gmail')).toEqual({ ok: false, error: 'failed' });
  host.fault = () => undefined;
  host.answers['/api/receipt-scan'] = new Refused(503, { error: 'not_ready' });
  expect(await connectMailbox('gmail')).toEqual({ ok: false, error: 'not_ready' });
});

test.each([
  ['imap', 'ME@BTINTERNET.COM', 'BT'],
  ['imap', 'me@mail.example', 'Email'],
  ['imap', 'nobody', 'Email'],
  ['gmail', 'me@btinternet.com', 'Gmail'],
])('%s %s is called %s', (provider, account, name) => expect(providerName(provider, account)).toBe(name));
