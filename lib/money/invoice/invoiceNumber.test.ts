import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { getInvoiceSeq, setInvoiceSeq } from '@/lib/store/money/invoices';
import { reserveInvoiceNumber, startInvoicesAt } from './invoiceNumber';

freshFarm();
const host = freshHost();

test('a phone without a farm there counts by itself', async () => {
  expect([await reserveInvoiceNumber(), await getInvoiceSeq()]).toEqual(['INV-0001', 1]);
});

test('the service host counts for all phones of a farm', async () => {
  await createFarmBackup('Hill Farm');
  await setInvoiceSeq(56);
  expect(await reserveInvoiceNumber()).toBe('INV-0057');
  await setInvoiceSeq(41); // another phone, which hasn't sent for a while
  expect([await reserveInvoiceNumber(), await getInvoiceSeq()]).toEqual(['INV-0058', 58]);
  host.fault = () => 'lost';
  expect(await reserveInvoiceNumber()).toBe('INV-0059');
});

test.each([{ seq: 41 }, { seq: 41.5 }, { seq: 'x' }, {}, new Refused(500, { seq: 57 })])(
  'answered %o, the phone counts on',
  async (answer) => {
    await createFarmBackup('Hill Farm');
    await setInvoiceSeq(41);
    host.answers['/api/invoice'] = answer;
    expect([await reserveInvoiceNumber(), await getInvoiceSeq()]).toEqual(['INV-0042', 42]);
    host.answers['/api/invoice'] = { seq: '57' };
    expect(await reserveInvoiceNumber()).toBe('INV-0057');
  },
);

test('numbering only moves on', async () => {
  await setInvoiceSeq(41);
  for (const n of [42, 30, 12.5, 99.5, Number.NaN]) await startInvoicesAt(n);
  expect(await getInvoiceSeq()).toBe(41);
  await startInvoicesAt(100);
  expect(await reserveInvoiceNumber()).toBe('INV-0100');
});
