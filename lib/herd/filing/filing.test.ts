import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { setPack } from '@/lib/base/regions';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { setFilingManagedByUs } from '@/lib/store/herd/reports';
import { setMeta } from '@/lib/store/meta';
import { describeFiling, fileMovement, filingReadiness, type Movement } from './filing';

freshFarm();
const host = freshHost();

const CPH = '12/345/6789';
const SHEEP: Movement = {
  direction: 'off',
  otherHolding: '98/765/4321',
  date: '2026-10-05',
  species: 'sheep',
  tags: ['UK011111100001', 'UK011111100002'],
};
const CATTLE: Movement = { ...SHEEP, species: 'cattle', tags: ['UK111111100001'] };

test('cattle are filed by the farm’s agent or not at all, and nothing without the holding’s number', async () => {
  host.answers['/api/gov'] = () => {
    throw new Error('nothing is sent');
  };
  await setFilingManagedByUs(true);
  expect(await filingReadiness()).toEqual({ ready: false, missing: ['your CPH number (Farm settings)'] });
  for (const movement of [CATTLE, SHEEP])
    expect(await fileMovement(movement)).toEqual({
      status: 'not_ready',
      message: 'Add your CPH number (Farm settings) before filing.',
    });

  await setMeta('cph', CPH);
  expect(await filingReadiness()).toEqual({ ready: true, missing: [] });
  expect((await fileMovement(CATTLE)).status).toBe('filed');
  await setFilingManagedByUs(false);
  expect(await fileMovement(CATTLE)).toMatchObject({
    status: 'not_ready',
    message: expect.stringMatching(/report it the usual way for now\.$/),
  });
});

test('where another register has the stock the farmer reports it, whatever BCMS was once told of an agent', async () => {
  await setFilingManagedByUs(true);
  setPack('GB-NIR');
  expect(await fileMovement(CATTLE)).toEqual({
    status: 'not_ready',
    message: "Report it to NIFAIS within 7 days. It's on Home until you mark it as filed.",
  });
  expect((await describeFiling(CATTLE)).at(-1)).toBe('Filed with NIFAIS');
  expect((await fileMovement(SHEEP)).message).toBe('Report it to NIFAIS the usual way.');
  setPack('GB-ENG');
});

test('sheep are sent with both holdings in their places', async () => {
  await createFarmBackup('Hill Farm');
  await setMeta('cph', CPH);
  const sent: object[] = [];
  host.answers['/api/gov'] = (body, usual) => (sent.push(body), usual());
  const filed = await fileMovement(SHEEP);
  expect(filed).toMatchObject({ status: 'filed', message: 'Filed with Livestock Information.' });
  expect(filed.requestId && filed.trackingId).toBeTruthy();
  await fileMovement({ ...SHEEP, direction: 'on' });
  const same = { action: 'lis_submit_movement', userHolding: CPH, species: 'Sheep', tags: SHEEP.tags };
  const holdings = { sourceHolding: CPH, destinationHolding: SHEEP.otherHolding };
  expect(sent).toEqual([
    { ...same, ...holdings, transferDate: '2026-10-05T12:00:00Z' },
    {
      ...same,
      sourceHolding: SHEEP.otherHolding,
      destinationHolding: CPH,
      transferDate: '2026-10-05T12:00:00Z',
    },
  ]);
});

const AGAIN = "Couldn't file it. Your record is saved — try again shortly.";
const OFF = "Sheep filing isn't switched on yet.";

test.each<[reply: object, status: string, message: string]>([
  [{}, 'failed', AGAIN],
  [{ ok: false, error: 'No such holding.' }, 'failed', 'No such holding.'],
  [{ error: OFF }, 'not_ready', OFF],
  [new Refused(503, { error: OFF }), 'not_ready', OFF],
  [new Refused(500), 'failed', AGAIN],
])('sheep answered with %j are not filed', async (reply, status, message) => {
  await setMeta('cph', CPH);
  host.answers['/api/gov'] = reply;
  expect(await fileMovement(SHEEP)).toEqual({ status, message });
});

test.each<Fault>(['lost', 'reply lost', 'page'])(
  'sheep that went out and got no answer (%s) may have arrived',
  async (fault) => {
    await setMeta('cph', CPH);
    host.fault = (path) => (path === '/api/gov' ? fault : undefined);
    expect(await fileMovement(SHEEP)).toEqual({
      status: 'failed',
      message: expect.stringMatching(/may have been filed/),
    });
  },
);

test('sheep that never left the phone can be filed again', async () => {
  await setMeta('cph', CPH);
  process.env.EXPO_PUBLIC_SERVICE_HOST = 'http://localhost:1'; // not even a key is to be had
  expect((await fileMovement(SHEEP)).message).toMatch(/^No signal\. Your record is saved/);
});

test('a movement is described as it would be filed', async () => {
  const arrived: Movement = { ...SHEEP, direction: 'on', otherHolding: ' ' };
  expect(await describeFiling(arrived)).toEqual([
    '2 sheep',
    'From (not given)',
    'To (your CPH — not set)',
    'Moved 2026-10-05',
    'Filed with Livestock Information',
  ]);
  await setMeta('cph', CPH);
  expect((await describeFiling(CATTLE)).slice(1, 3)).toEqual([`From ${CPH}`, `To ${SHEEP.otherHolding}`]);
});
