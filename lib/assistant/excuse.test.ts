/*
 * Asks a question while the connection, the host or the phone's own store fails, and compares what
 * the chat then says with the exact sentence. What stands in brackets at its end is the host's
 * status or, where there is none, the error's own words.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { answered, askTovo } from '@/dev/askTovo';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { setOffline } from '@/lib/device/network.node';
import { deviceKey } from '@/lib/link/deviceKey';
import { Refused } from '@/lib/link/failures';
import { write } from '@/lib/store/db';
import { busySince } from './busy';
import { readChat } from './chat';
import { send } from './send';

freshFarm();
const host = freshHost();

afterEach(() => {
  setOffline(false);
  vi.useRealTimers();
});

const MY_END = "Couldn't get an answer just then — that's my end, not your signal. Try me again. ";
const NO_SIGNAL = "No signal out here. I'll be ready when you're back in range.";

test.each<[what: string, befalls: Fault | object, says: string]>([
  ['a connection that is lost', 'reply lost', NO_SIGNAL],
  ["a hotel's own page", 'page', `${MY_END}[200]`],
  ['a host that fails', 'error', `${MY_END}[500]`],
  ['a reply without an answer', { answer: ' ', draft: null }, `${MY_END}[200]`],
  ['a refusal', new Refused(413, { error: 'Too large' }), `${MY_END}[413]`],
])('%s is told as what it is', async (_, befalls, says) => {
  // The key is fetched while the host still works, so that the fault meets the question and not
  // the registering.
  await deviceKey();
  if (typeof befalls === 'string') host.fault = () => befalls as Fault;
  else host.answers['/api/tovo'] = befalls;
  expect((await askTovo('Why?')).text).toBe(says);
});

test('what keeps a question on the phone is told too', async () => {
  host.fault = (_, action) => (action === 'register' ? 'error' : undefined);
  expect((await askTovo('Why?')).text).toBe(`${MY_END}[500]`); // there is signal, and no key
  setOffline(true);
  host.fault = () => 'lost';
  expect((await askTovo('Why?')).text).toBe(NO_SIGNAL);
  // The phone is still offline here, but the question fails at its own table before the network
  // counts, so the error is told and not the signal.
  await write((db) => db.run('DROP TABLE treatments'));
  expect((await askTovo('Why?')).text).toBe(`${MY_END}[no such table: treatments]`);
});

test('a question that is never answered ends', async () => {
  await deviceKey();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let hasCome = false;
  host.fault = () => ((hasCome = true), 'never');
  await send('Why?', [{ uri: '', base64: 'A'.repeat(800_000) }]);
  // The clock is moved on only when the question has reached the host. With a picture of this
  // length it still waits at 74 seconds and has given up by 76.
  await vi.waitUntil(() => hasCome);
  await vi.advanceTimersByTimeAsync(74_000);
  expect(busySince.get()).not.toBeNull();
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  await answered();
  expect((await readChat()).at(-1)!.text).toMatch(/^That took too long and I've given up on it\./);
});
