import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { outboxOf } from '@/dev/host/outbox';
import type { Fault } from '@/dev/host/server';
import { sentInvoice } from '@/dev/sentInvoice';
import { setOffline } from '@/lib/device/network.node';
import { printer } from '@/lib/device/printer.node';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { chase, sendAgain } from './followUp';
import { openInvoice } from './invoiceDocument';

freshFarm();
const host = freshHost();

async function invoice() {
  await createFarmBackup('Hill Farm');
  return sentInvoice();
}
const sent = () => outboxOf(host).map(({ attached }) => attached);

test('the kept copy goes again; where that is gone a new one, whose address is noted', async () => {
  const get = await invoice();
  await openInvoice(await get());
  const { docPath: first } = await get();
  expect(await sendAgain(await get())).toEqual(['Sent again', 'INV-0042 is on its way to ned@b.example.']);
  expect(sent()).toEqual([first]);
  host.db.exec('DELETE FROM files');
  host.answers['/api/invoice'] = (_, usual) => ({ ...usual(), docPath: 'new.pdf' });
  await sendAgain(await get());
  expect([sent().length, (await get()).docPath]).toEqual([2, 'new.pdf']);
});

test('an invoice that nothing is kept of can’t go again, nor one whose PDF can’t be made', async () => {
  const get = await invoice();
  await expect(sendAgain({ ...(await get()), items: '[]' })).rejects.toThrow(
    /^Nothing kept for this one: .* to send again/,
  );
  printer.makesPdfs = false;
  await expect(sendAgain(await get()).finally(() => (printer.makesPdfs = true))).rejects.toThrow(
    "Didn't send: Nothing was sent. This browser can’t make a PDF.",
  );
  expect(sent()).toEqual([]);
});

const maybe = /^No answer: It may have gone already\./;
test.each<{ what: string; fault?: Fault; answer?: Refused; offline?: boolean; says: RegExp; gone?: number }>([
  { what: 'had its answer lost', fault: 'reply lost', says: maybe, gone: 1 },
  { what: 'was lost', fault: 'lost', says: maybe },
  { what: 'met a hotel’s Wi-Fi', fault: 'page', says: maybe },
  { what: 'met a machine that failed', answer: new Refused(500), says: maybe },
  { what: 'had no signal', fault: 'lost', offline: true, says: /^No signal: Try again when you have bars\./ },
  { what: 'was refused', answer: new Refused(429), says: /^Didn't send: Nothing was sent.*\(Error 429\.\)$/ },
  {
    what: 'was refused in words',
    answer: new Refused(422, { error: 'It bounced' }),
    says: /^Didn't send: It bounced$/,
  },
])('a mail to a customer that $what', async ({ fault, answer, offline, says, gone = 0 }) => {
  const get = await invoice();
  if (answer) host.answers['/api/invoice'] = answer;
  host.fault = (path) => (path === '/api/invoice' ? fault : undefined);
  setOffline(!!offline);
  for (const follow of [sendAgain, chase]) await expect(follow(await get())).rejects.toThrow(says);
  setOffline(false);
  expect(sent()).toHaveLength(2 * gone);
});

test('a reminder goes without the invoice', async () => {
  const get = await invoice();
  expect(await chase(await get())).toEqual(['Reminder sent', 'A polite chase is on its way to ned@b.example.']);
  expect(outboxOf(host)).toMatchObject([{ recipient: 'ned@b.example', attached: null }]);
});
