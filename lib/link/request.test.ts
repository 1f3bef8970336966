import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { post } from './request';

afterEach(() => void vi.useRealTimers());

test('an answer may take its time while it goes on; one that was cut off half-way ends', async () => {
  const answers: Record<string, ServerResponse> = {};
  const server = createServer(({ url }, answer) => void (answers[url!] = answer.writeHead(200)));
  await new Promise<void>((listening) => server.listen(0, listening));
  process.env.EXPO_PUBLIC_SERVICE_HOST = `http://localhost:${(server.address() as AddressInfo).port}`;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const heard = vi.spyOn(globalThis, 'clearTimeout');

  const [slow, cut] = [post('/slow', {}), post('/cut', {})];
  const hasEnded = expect(cut).rejects.toMatchObject({ isLate: true });
  await expect.poll(() => Object.keys(answers)).toHaveLength(2);
  answers['/cut']!.write('{"records":[');
  await expect.poll(() => heard.mock.calls.length).toBeGreaterThan(0);
  for (const part of ['{"records":[', '1', ',2', ',3']) {
    heard.mockClear();
    answers['/slow']!.write(part);
    await expect.poll(() => heard.mock.calls.length).toBeGreaterThan(0);
    await vi.advanceTimersByTimeAsync(50_000);
  }
  answers['/slow']!.end(']}');
  expect(await slow).toEqual({ records: [1, 2, 3] });
  await hasEnded;
  server.close();
});
