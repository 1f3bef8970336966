import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { setOffline } from '@/lib/device/network.node';
import { closeAccount, createFarmBackup } from '@/lib/link/farm/farm';
import { deviceKey } from '@/lib/link/phone/deviceKey';
import type { Transcribe } from '@/lib/link/waiting/voice';
import { ask } from './ask';
import { NoAnswer, NotSent, Refused } from './failures';

freshFarm();
const host = freshHost();

const transcribe = () =>
  ask<Transcribe>('/api/transcribe', { audioBase64: 'c291bmQ=', mimeType: 'audio/m4a' }, { seconds: 1 });
const failure = () => transcribe().catch((error) => error);

test('a failure tells whether the request never left, was refused, or may have arrived', async () => {
  host.fault = (_, action) => (action === 'register' ? 'error' : undefined);
  expect(await failure()).toBeInstanceOf(NotSent); // without a key
  host.fault = () => undefined;
  await deviceKey();

  setOffline(true);
  host.fault = () => 'lost';
  expect(await failure()).toBeInstanceOf(NotSent);
  setOffline(false);
  for (const [fault, why] of [
    ['lost', { isLate: false, status: undefined }],
    ['reply lost', { isLate: false, status: undefined }],
    ['never', { isLate: true, status: undefined }],
    ['page', { isLate: false, status: 200 }],
  ] as const) {
    host.fault = () => fault;
    const error = await failure();
    expect([fault, error]).toEqual([fault, expect.any(NoAnswer)]);
    expect(error).toMatchObject(why);
  }

  host.fault = () => undefined;
  host.answers['/api/transcribe'] = new Refused(402, { error: 'no credit', say: 'Top up first.' });
  const refused = await failure();
  expect(refused).toBeInstanceOf(Refused);
  expect(refused).toMatchObject({ message: 'no credit', status: 402, reply: { say: 'Top up first.' } });
});

test('a request that names no farm is for the one joined last, and once that is closed for none', async () => {
  expect((await transcribe()).text).toContain('the old dog');
  await keepAnimals({ tag: 'UK1' });
  await createFarmBackup('Hill Farm');
  expect((await transcribe()).text).toContain('UK1');
  await closeAccount();
  expect((await transcribe()).text).toContain('the old dog');
});
