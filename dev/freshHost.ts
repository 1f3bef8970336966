import { afterEach, beforeEach } from 'vitest';
import { deviceKey, forgetDeviceKey } from '@/lib/link/call';
import { openHost, type Host } from './host/host';
import { serveHost, type Running } from './host/server';

/** Has the host act on the next request of that action, or at that path, but hold its answer back. */
export function holdAnswer(host: Pick<Running, 'fault'>, action: string) {
  const held = {} as {
    /** Settles once the request is with the host. */
    asked: Promise<void>;
    answer: () => void;
  };
  const until = new Promise<void>((answer) => (held.answer = answer));
  held.asked = new Promise((arrived) => {
    host.fault = (path, asked) => {
      if (asked !== action && path !== action) return undefined;
      host.fault = () => undefined;
      arrived();
      return { until };
    };
  });
  return held;
}

/** Gives each test of a file its own service host, on HTTP, and has the phone under test ask it. */
export function freshHost(options?: Parameters<typeof openHost>[1]) {
  const fresh = {} as Host & Pick<Running, 'fault'>;
  let running: Running;
  beforeEach(async () => {
    forgetDeviceKey();
    const host = openHost(':memory:', options);
    running = await serveHost(host);
    running.fault = (path, action) => fresh.fault(path, action);
    Object.assign(fresh, host, { fault: () => undefined });
    process.env.EXPO_PUBLIC_SERVICE_HOST = running.url;
  });
  afterEach(async () => {
    await running.stop();
    await deviceKey().catch(() => {}); // a key that is still being asked for must not reach the next test
  });
  return fresh;
}
