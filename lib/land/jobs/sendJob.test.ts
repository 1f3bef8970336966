import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { opened } from '@/lib/device/links.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { matchBills } from '@/lib/money/jobBills';
import { nowIso } from '@/lib/store/ids';
import { detailsOf, getJob, saveJob, sendings, type FieldJob } from '@/lib/store/land/fieldJobs';
import { deleteField, saveField, type FieldRecord } from '@/lib/store/land/fields';
import { addBill, getBill } from '@/lib/store/money/bills';
import { newJob, withEdits } from './jobEdits';
import { keepSent, passOn, prepareJob } from './sendJob';

freshFarm();
const host = freshHost();

const shown = newJob('j', { name: 'Ann', phone: '07700' });
const bob = { name: 'Bob', phone: '07700 900123', email: ' bob+jobs@example.com ' };
const said = { fieldIds: ['top'], what: 'Roll & harrow', contractor: bob };
const fields = [{ id: 'top', name: 'Top', areaHa: null, gateLat: null, gateLng: null, hazards: null } as FieldRecord];
const outgoing = (job: FieldJob) => ({ job, fields, farm: 'Hill Farm', warnings: [] });
const link = 'https://x.uk/j/abc-1';

test('sent again, a job keeps what others wrote into it meanwhile, its reference and its link', async () => {
  const ready = { ...withEdits(shown, said), ref: 'J-0001' };
  const first = await wholeOrNot(() => keepSent(ready, said, { via: 'whatsapp', link }));
  expect(first).toMatchObject({ ref: 'J-0001', shareToken: 'abc-1', contractorEmail: 'bob+jobs@example.com' });

  const details = JSON.stringify({ ...detailsOf(first), billId: 'b', notBills: ['c'], later: 1, price: '£5' });
  await saveJob({ ...first, details, dueFrom: '2027-05-01' });
  const edits = { notes: 'Shut gates' };
  await keepSent(withEdits(first, edits), edits, { via: 'email', link: null });
  const again = (await getJob('j'))!;
  expect(again).toMatchObject({
    ...first,
    details: again.details,
    dueFrom: '2027-05-01',
    sentVia: 'email',
    sentAt: again.sentAt,
  });
  expect(detailsOf(again)).toEqual({ ...JSON.parse(details), notes: 'Shut gates', earlier: sendings(first) });
});

test('a bill is held against all that was agreed, also once a field of the job is deleted', async () => {
  for (const id of ['top', 'low']) await saveField({ id, name: id, areaHa: 5 });
  const edits = { ...said, fieldIds: ['top', 'low'], price: '£30/ha' };
  const ready = { ...withEdits(shown, edits), sentAt: nowIso() };
  const sent = await keepSent(ready, edits, { via: 'email', link: null });
  await deleteField('top');
  const bill = (await getBill(await addBill({ payee: 'Bob', amount: 300, dueDate: '' })))!;
  const agreed = async () => (await matchBills([bill])).get(bill.id)?.expected;
  expect(await agreed()).toBe(300);
  await keepSent(sent, {}, { via: 'email', link: null }); // which names the field that is left
  expect(await agreed()).toBe(150);
});

test('a job that was deleted elsewhere is not sent anew', async () => {
  const gone = { ...shown, createdAt: '2027-01-01' };
  await expect(keepSent(gone, {}, { via: 'share', link: null })).rejects.toThrow('That job’s gone');
  expect(await getJob('j')).toBeNull();
});

test.each([
  [
    'whatsapp',
    bob,
    /^https:\/\/wa\.me\/447700900123\?text=%F0%9F%9A%9C%20Job%20from%20Hill%20Farm%0ARoll%20%26%20harrow/,
  ],
  ['whatsapp', { ...bob, phone: '' }, /^https:\/\/wa\.me\/\?text=/],
  [
    'email',
    bob,
    /^mailto:bob%2Bjobs%40example\.com\?subject=Job%3A%20Roll%20%26%20harrow%20%E2%80%93%20Top%20\(Hill%20Farm\)&body=%F0/,
  ],
  ['email', { ...bob, email: '' }, /^mailto:\?subject=/],
] as const)('by %s to %o the message is handed over', async (via, contractor, address) => {
  await passOn(outgoing(withEdits(shown, { ...said, contractor })), { via, link });
  expect(opened.at(-1)).toMatch(address);
});

test('no more than half a minute is waited for the link, the last of it for a page without a picture', async () => {
  await createFarmBackup('Hill Farm');
  const prepare = () => prepareJob(outgoing(shown), async () => 'data:image/png;base64,AAAA');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const slow = holdAnswer(host, 'jobShare');
    const ready = prepare();
    await slow.asked;
    await vi.advanceTimersByTimeAsync(20_000);
    expect((await ready).link).toMatch(/\/j\//);
    slow.answer();

    const first = holdAnswer(host, 'jobShare');
    const inWords = prepare();
    await first.asked;
    const second = holdAnswer(host, 'jobShare');
    await vi.advanceTimersByTimeAsync(20_000);
    await second.asked;
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await inWords).toMatchObject({ link: null, job: { ref: 'J-0001' } });
    first.answer();
    second.answer();
  } finally {
    vi.useRealTimers();
  }
});

test('a send that was stopped leaves the contractor’s page as it was', async () => {
  await createFarmBackup('Hill Farm');
  const ending = new AbortController();
  const picture = async () => {
    ending.abort();
    return null;
  };
  expect(await prepareJob(outgoing(shown), picture, ending.signal)).toMatchObject({ link: null });
  expect(host.db.prepare('SELECT * FROM job_pages').all()).toEqual([]);
});
