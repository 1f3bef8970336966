/*
 * Checks what becomes of an error on the phone: sent at once, kept in a file for the next launch,
 * or not told at all. The test host's `fault` decides how a request fails, and the reports are
 * read back from its database.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { rejectUnhandled, throwUncaught } from '@/lib/device/errors.node';
import { fileSize, inDocuments } from '@/lib/device/files';
import { flushPendingCrash, installCrashReporting, reportCrash, setCurrentScreen } from './crash';

freshFarm();
const host = freshHost();

const reports = () =>
  (host.db.prepare('SELECT report FROM crashes').all() as { report: string }[]).map(({ report }) => JSON.parse(report));

test('a fatal error without signal is sent by the next launch', async () => {
  setCurrentScreen('/herd');
  host.fault = () => 'lost';
  await reportCrash(new Error('Out of hay'), 'js', true);
  expect(await fileSize(inDocuments('crash-pending.json'))).toBeGreaterThan(0);
  host.fault = () => undefined;
  await flushPendingCrash();
  // The second flush must find nothing left: the list below has to match in length, so a report
  // sent twice would fail.
  await flushPendingCrash();
  expect(reports()).toMatchObject([
    {
      message: 'Out of hay (sent on the next launch)',
      kind: 'js',
      fatal: true,
      screen: '/herd',
      update: 'embedded',
      os: 'android 36',
    },
  ]);
  expect(await fileSize(inDocuments('crash-pending.json'))).toBeNull();
});

test('whatever was thrown is told in words, and a lost signal not at all', async () => {
  // Even a fatal error isn't kept when its message tells of a lost connection, in whatever case it
  // is written.
  for (const why of ['Network request failed', 'The request TIMED OUT', 'Aborted', 'time out'])
    await reportCrash(new Error(why), 'promise', true);
  expect(await fileSize(inDocuments('crash-pending.json'))).toBeNull();
  // An object without a prototype can't be turned into a string; reporting it must still not
  // throw.
  for (const thrown of ['plain text', null, new Error('x'.repeat(600)), Object.create(null)])
    await reportCrash(thrown, 'render');
  // A thrown text or null has no stack, and 600 characters are cut to 500.
  expect(reports().map(({ message, stack }) => [message.slice(0, 10), message.length, stack.length > 0])).toEqual([
    ['plain text', 10, false],
    ['unknown', 7, false],
    ['xxxxxxxxxx', 500, true],
  ]);
  installCrashReporting();
  installCrashReporting();
  rejectUnhandled(new Error('Nobody waited'));
  // Nothing here can be awaited, so the host is polled. The first three reports are those from
  // above, and one more is expected though the handlers were installed twice.
  await expect
    .poll(() => reports().slice(3))
    .toMatchObject([{ message: 'Nobody waited', kind: 'promise', fatal: false }]);
});

test('an error is passed on though the service host never answers', async () => {
  installCrashReporting();
  // Unlike a lost request, this one never fails by itself, so only a time limit can end the wait.
  host.fault = () => 'never';
  const began = Date.now();
  await throwUncaught(new Error('Stuck'), true);
  expect(Date.now() - began).toBeLessThan(30_000); // any other request waits for a minute
});
