import { join } from 'node:path';
import { DatabaseSync } from '@photostructure/sqlite';
import { expect, test, vi } from 'vitest';
import { openHost } from '@/dev/host/host';
import { recordsOf } from '@/dev/host/play';
import { serveHost } from '@/dev/host/server';
import { makeTestHerd } from '@/dev/host/testHerd';
import { todayIso } from '@/lib/base/days';
import { startPhone } from './phone';

test('“Mark paid” under a notice of a closed app has reached the farm when Android’s task ends', async () => {
  const host = openHost(':memory:', { testHerd: () => makeTestHerd({ today: todayIso(), cattle: 1500 }) });
  const running = await serveHost(host);
  const open = startPhone('android', running.url);
  await vi.waitFor(() => open.press('Skip for now'), 60_000);
  const lastSync = () => {
    const file = new DatabaseSync(join(open.home, 'tavrel.db'));
    const row = file.prepare(`SELECT value FROM meta WHERE key = 'lastSync'`).get();
    file.close();
    return row;
  };
  await expect.poll(lastSync).toBeTruthy();
  const { code } = host.db.prepare('SELECT code FROM farms').get() as { code: string };
  const bills = () => recordsOf(host, code, 'bills');
  const { id, payee } = bills().find(({ paid }) => !paid)!;

  open.ended = true;
  const closed = startPhone('android', running.url, open.home);
  const content = { title: 'Bill due', body: payee, categoryIdentifier: 'bill', dataString: `{"billId":"${id}"}` };
  const notification = { date: 1, request: { identifier: 'n', content } };
  await closed.runTask('notice-buttons', { actionIdentifier: 'paid', notification });
  expect(bills().find((bill) => bill.id === id)).toMatchObject({ paid: 1 });
  expect(closed.errors).toEqual([]);
  closed.stop();
  await running.stop();
});
