import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { signIns } from '@/lib/device/links.node';
import { setOffline } from '@/lib/device/network.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { connectHmrc, hmrcStatus } from './hmrc';
import { itsaFinal, itsaYeAdjust } from './incomeTax/itsa';
import { draftReturn } from './vat/returns';

freshFarm();
const host = freshHost();

const OURS = 'Something went wrong at our end. Nothing was sent to HMRC.';

test.each([
  [
    'a refusal in its own words',
    new Refused(409, { error: 'busy', say: 'Try after 6pm.' }),
    'busy',
    'Try after 6pm.',
    false,
  ],
  ['a refusal that says why only in its code', new Refused(500, { error: 'teapot' }), 'teapot', OURS, true],
  ['a refusal without a word', new Refused(500), 'http_500', OURS, true],
  ['a machine on the way that gave up waiting', new Refused(504), 'http_504', OURS, 'later'],
  ['a refusal with a good status', { ok: false, say: 'Not today.' }, 'http_200', 'Not today.', false],
])('%s', async (_, answer, code, message, mayHaveArrived) => {
  host.answers['/api/hmrc'] = answer;
  await expect(hmrcStatus()).rejects.toMatchObject({ code, message, mayHaveArrived });
});

test('a lost signal is told from a lost answer', async () => {
  const failure = { code: 'offline', message: 'Needs signal. Nothing was sent.' };
  await createFarmBackup('Hill Farm');
  host.fault = (path) => (path === '/api/hmrc' ? 'reply lost' : undefined);
  await expect(hmrcStatus()).rejects.toMatchObject({ ...failure, mayHaveArrived: true });
  host.fault = (path) => (path === '/api/hmrc' ? 'page' : undefined);
  await expect(hmrcStatus()).rejects.toMatchObject({ code: 'http_200', message: OURS, mayHaveArrived: true });
  setOffline(true);
  host.fault = () => 'lost';
  await expect(hmrcStatus()).rejects.toMatchObject({ ...failure, mayHaveArrived: false });
  setOffline(false);
});

test('a request says what it is and who asks, and goes without the device’s facts where they can’t be had', async () => {
  await createFarmBackup('Hill Farm');
  const asked: object[] = [];
  host.answers['/api/hmrc'] = (body) => (asked.push(body), {});
  await itsaFinal('2026-27', 'c1');
  await write((db) => db.run('DROP TABLE meta'));
  await itsaYeAdjust('2026-27');
  expect(asked.map((body) => Object.keys(body))).toEqual([
    ['action', 'taxYear', 'calculationId', 'declaration', 'amend', 'fraud'],
    ['action', 'taxYear'],
  ]);
  expect(asked[0]).toMatchObject({ declaration: true, amend: false });
});

test('a phone without a farm is told what it lacks', async () => {
  await expect(draftReturn({ periodKey: '26A1', start: '2026-01-01', end: '2026-03-31' })).rejects.toThrow(
    /^Turn on cloud backup first/,
  );
});

const BACK = 'tavrel://hmrc-connected';

test.each([
  [`${BACK}?ok=1`, { ok: true }],
  [`${BACK}?error=expired#x`, { ok: false, error: 'expired' }],
  [`${BACK}?x=1&error=no%20access`, { ok: false, error: 'no access' }],
  [`${BACK}?error=%E0%A4%A`, { ok: false, error: 'failed' }],
  [BACK, { ok: false, error: 'failed' }],
  [null, { ok: false, error: 'cancelled' }],
])('a sign-in that comes back as %s', async (address, outcome) => {
  await createFarmBackup('Hill Farm');
  signIns.push(address);
  expect(await connectHmrc()).toEqual(outcome);
});
