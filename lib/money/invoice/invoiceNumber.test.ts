/*
 * Checks where an invoice's number comes from: the service host for a phone on a farm, otherwise
 * the phone's own stored count. One hand from `numberInHand` keeps its number through repeated
 * takes, so a second number needs a second hand. The stored count is read back beside the numbers
 * to show when it has moved.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addInvoiceRec, getInvoiceSeq, setInvoiceSeq } from '@/lib/store/money/invoices';
import { numberInHand, startInvoicesAt } from './invoiceNumber';

freshFarm();
const host = freshHost();

const take = () => numberInHand().take();

test('a phone without a farm there counts by itself, and a look uses no number up', async () => {
  const number = numberInHand();
  expect([await number.look(), await numberInHand().look(), await getInvoiceSeq()]).toEqual([
    'INV-0001',
    'INV-0001',
    0,
  ]);
  // The last look gives the number this hand has counted, not the stored 1 plus 1.
  expect([await number.take(), await number.take(), await number.look()]).toEqual(Array(3).fill('INV-0001'));
  expect([await take(), await getInvoiceSeq()]).toEqual(['INV-0002', 2]);
});

test('the service host counts for all phones of a farm, and without its answer there is only a look', async () => {
  await createFarmBackup('Hill Farm');
  await setInvoiceSeq(56);
  const number = numberInHand();
  expect(await Promise.all([number.look(), number.take()])).toEqual(['INV-0057', 'INV-0057']);
  await setInvoiceSeq(41); // another phone, which hasn't sent for a while
  // The host has given out 57 already, so it answers 58 although this phone reports only 41, and
  // the phone's count jumps to 58.
  expect([await take(), await getInvoiceSeq()]).toEqual(['INV-0058', 58]);
  host.fault = () => 'lost';
  const next = numberInHand();
  await expect(next.take()).rejects.toThrow();
  // A failed look falls back on 58 + 1 and stores nothing; the older hand still holds its 57 and
  // needs no request.
  expect([await next.look(), await next.look(), await number.take()]).toEqual(['INV-0059', 'INV-0059', 'INV-0057']);
  host.fault = () => undefined;
  expect([await next.look(), await next.take()]).toEqual(['INV-0059', 'INV-0059']);
  expect((await Promise.all([take(), take(), take()])).sort()).toEqual(['INV-0060', 'INV-0061', 'INV-0062']);
  expect(await getInvoiceSeq()).toBe(62);
});

// 41 isn't above the count, 41.5 and 'x' aren't whole numbers, and what a refusal carries isn't
// read, so the phone takes its own 42.
test.each([{ seq: 41 }, { seq: 41.5 }, { seq: 'x' }, {}, new Refused(400, { seq: 57 })])(
  'answered %o, the phone counts on, and asks again before the next try',
  async (answer) => {
    await createFarmBackup('Hill Farm');
    await setInvoiceSeq(41);
    host.answers['/api/invoice'] = answer;
    const number = numberInHand();
    expect([await number.take(), await number.take(), await getInvoiceSeq()]).toEqual(['INV-0042', 'INV-0042', 42]);
    // A number from the host goes before the 42 that this hand counted itself, and may come as
    // text.
    host.answers['/api/invoice'] = { seq: '57' };
    expect([await number.take(), await number.take()]).toEqual(['INV-0057', 'INV-0057']);
  },
);

test('a new number lies above those that other phones have sent', async () => {
  const farm = await createFarmBackup('Hill Farm');
  await take();
  await onPhone('other', async () => {
    await joinFarm(farm);
    await addInvoiceRec({ number: 'INV-0019', recipient: 'ned@b.example' });
    await syncNow();
  });
  await syncNow();
  // 17 is below the 19 that came with the sync, so it is passed over.
  host.answers['/api/invoice'] = { seq: 17 };
  expect([await numberInHand().look(), await take()]).toEqual(['INV-0020', 'INV-0020']);
});

test('numbering only moves on', async () => {
  await setInvoiceSeq(41);
  // 42 would put the count at 41, where it stands already; 99.5 would put it at 98.5, which is
  // higher but not whole.
  for (const n of [42, 30, 12.5, 99.5, Number.NaN]) await startInvoicesAt(n);
  expect(await getInvoiceSeq()).toBe(41);
  await startInvoicesAt(100);
  expect(await take()).toBe('INV-0100');
});
