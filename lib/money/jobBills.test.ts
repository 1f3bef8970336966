/*
 * Tests how a contractor's bill is matched to a field job, and what the farmer's answer then
 * writes. Jobs and some bills are really saved, so the tests go through the stores and not just
 * the matching; other bills are plain objects handed to `matchBills`. The later tables check the
 * price worked out from a job's fields and the sentence that compares it with the bill.
 */
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { getJob, saveJob, type FieldJob, type FieldJobDetails } from '@/lib/store/land/fieldJobs';
import { saveField } from '@/lib/store/land/fields';
import { addBill, deleteBill, getBill, type BillRecord } from '@/lib/store/money/bills';
import { billForJob, checkLine, linkBill, matchBills, notThisJob, rateOf, type BillMatch } from './jobBills';

freshFarm();

// A rate needs both a number and a unit tied to it: "8am" isn't taken for a price, and "for the
// acres" isn't a unit price. Where no rate is expected, `rate && …` makes the expected result
// null.
test.each([
  ['£35 per acre', 35, 'acre'],
  ['about 1,250.50/ha, plus VAT', 1250.5, 'ha'],
  ['£42 an hr', 42, 'hour'],
  ['3 each bale', 3, 'bale'],
  ['£.75 a bale', 0.75, 'bale'],
  ['Start 8am, £35 per ac', 35, 'acre'],
  ['Mow it, an acre at most', null, null],
  ['£35 for the acres', null, null],
  [null, null, null],
])('%s is %s per %s', (text, rate, per) => expect(rateOf(text)).toEqual(rate && { rate, per }));

/**
 * `given` is spread last and overrides the defaults. Saving an id again stands for a later change
 * to the same job.
 */
const sentJob = (id: string, given: Partial<FieldJob> = {}, details: FieldJobDetails = {}) =>
  saveJob({
    ...{ id, ref: null, fieldIds: '[]', task: 'slurry', dueFrom: null, dueTo: null, shareToken: null, sentVia: null },
    ...{ contractorName: 'J. Probert Contracting', contractorPhone: null, contractorEmail: null },
    ...{ details: JSON.stringify(details), sentAt: '2026-06-01T09:00:00.000Z', createdAt: '2026-06-01' },
    ...given,
  });

const bill = (given: Partial<BillRecord>) =>
  ({ id: 'bill', payee: 'Somebody', createdAt: '2026-06-10T09:00:00.000Z', ...given }) as BillRecord;

const PROBERT = { payee: 'Probert', amount: 120, vat: 20, dueDate: '2026-07-01', billedOn: '2026-06-10' };
/**
 * Each call stores another bill with the same contents, so two of them differ by id and not by
 * payee or amount.
 */
const keptBill = async () => (await getBill(await addBill(PROBERT)))!;

const jobOf = async (given: Partial<BillRecord>) => (await matchBills([bill(given)])).get('bill')?.job.id;

test('a bill finds its job by the reference, else by the firm, near the day it was sent', async () => {
  // The same firm as "near", but sent 101 days before the bill was made; "near" was sent 9 days
  // before and wins.
  await sentJob('far', { sentAt: '2026-03-01T09:00:00.000Z' });
  await sentJob('near');
  await sentJob('named', { ref: 'J-0012', contractorName: 'A B Contracting Ltd' });
  await sentJob('unsent', { ref: 'J-0013', sentAt: null });

  const probert = { payee: 'PROBERT & Sons' };
  expect(await jobOf(probert)).toBe('near');
  expect(await jobOf({ sender: 'Jim Probert <jim@example.com>' })).toBe('near');
  // The payee points to "near", so these show that a reference outranks the firm, in several
  // spellings.
  for (const subject of ['Your job j0012', 'J 0012', 'J-0012.'])
    expect(await jobOf({ ...probert, subject })).toBe('named');
  // A longer number, a job not yet sent and a doubled hyphen find nothing. The payee is
  // "Somebody", so no firm can step in.
  for (const subject of ['J-00123', 'J-0013', 'J--0012']) expect(await jobOf({ subject })).toBeUndefined();
  expect(await jobOf({ payee: 'A B Contracting Ltd' })).toBeUndefined();

  const reference = 'J-0012';
  // The job was sent on 1 June. A bill may be dated 3 days before that but not 4, and 183 days
  // after but not 184. "01/12/2026" has to be read as 1 December to fall inside.
  const onDay = (billedOn: string) => jobOf({ reference, billedOn });
  expect(await Promise.all(['2026-05-28', '2026-05-29', '01/12/2026', '2026-12-02'].map(onDay))).toEqual([
    undefined,
    'named',
    'named',
    undefined,
  ]);
});

test('of two jobs that two phones called alike, a bill is for the one of its firm', async () => {
  await sentJob('hers', { ref: 'J-0012', contractorName: 'Jones', sentAt: '2026-05-01T09:00:00.000Z' });
  await sentJob('his', { ref: 'J-0012' });
  // "his" was sent nearer to the bill's day, so the firm must be what decides for "hers"; with a
  // firm that fits neither, the nearer job wins.
  expect(await jobOf({ payee: 'T. Jones', reference: 'J-0012' })).toBe('hers');
  expect(await jobOf({ payee: 'Somebody', reference: 'J-0012' })).toBe('his');
});

test('an answer stands with what the job holds by then, and each bill and job are linked once', async () => {
  await sentJob('older', { sentAt: '2026-05-01T09:00:00.000Z' });
  await sentJob('newer', {}, { notes: 'Shut gates' });
  const probert = await keptBill();
  // Held across the change below on purpose: its copy of the job is out of date when the answer is
  // given.
  const match = (await matchBills()).get(probert.id)!;
  await sentJob('newer', { dueTo: '2026-07-01' }, { notes: 'Mind the ditch', notBills: ['other'] }); // another phone

  await wholeOrNot(() => notThisJob(match, probert));
  const job = (await getJob('newer'))!;
  // The newer note and the other refused bill survive, so the answer was added to the stored job
  // and not to the copy in `match`.
  expect(JSON.parse(job.details!)).toEqual({ notes: 'Mind the ditch', notBills: ['other', probert.id] });
  expect(job.dueTo).toBe('2026-07-01');

  // Refusing one job leaves the bill free to find the next.
  const next = (await matchBills()).get(probert.id)!;
  expect(next.job.id).toBe('older');
  await wholeOrNot(() => linkBill(next, probert));
  const linked = (await getJob('older'))!;
  expect(JSON.parse(linked.details!)).toEqual({ billId: probert.id, billAmount: 120, billVat: 20 });
  expect(await billForJob(linked)).toEqual(probert);
  const second = await keptBill();
  // The first bill and "older" are linked and drop out. "newer" refused the first bill only, so it
  // can take the second.
  expect([...(await matchBills())].map(([id, { job }]) => [id, job.id])).toEqual([[second.id, 'newer']]);
});

test('a job whose bill was deleted, as one typed twice, takes the next one', async () => {
  await sentJob('job');
  const wrong = await keptBill();
  await linkBill((await matchBills()).get(wrong.id)!, wrong);
  const right = await keptBill();
  // The job is still taken by the wrong bill, so the right one finds nothing until that bill is
  // deleted.
  expect([...(await matchBills()).keys()]).toEqual([]);
  await deleteBill(wrong.id);
  expect(await billForJob((await getJob('job'))!)).toBeNull();
  expect([...(await matchBills()).keys()]).toEqual([right.id]);
});

test.each([
  ['£30 per acre', 741.32],
  ['£30/ha', 300],
  ['£30 an hour', null],
  [undefined, null],
])('a job over 10 ha at %s should come to %s', async (price, expected) => {
  // The areas come to 10 ha, with nothing added for the unknown one. At 2.4711 acres to the
  // hectare that is 24.711 acres, and at £30 about £741.32. Hours can't be told from an area, so
  // that price gives null.
  const areas = [4, 6, null].map((areaHa, i) => saveField({ name: `Field ${i}`, areaHa, archived: i }));
  const fields = await Promise.all(areas);
  // An id without a field is passed over, while archived fields still count.
  const fieldIds = JSON.stringify(['gone', ...fields.map(({ id }) => id)]);
  await sentJob('job', { ref: 'J-0001', fieldIds }, { price });
  const match = (await matchBills([bill({ payee: 'Probert' })])).get('bill')!;
  expect(match).toMatchObject({ fields, expected, rateText: price ?? null });
});

const HEAD = 'J-0001 · Slurry spreading · Top, Low';
// VAT is taken off first where it is known: 900 less 150 is 750, which is £8.68 over and still
// matches. On about £100 a gap of £5.00 passes and £5.01 doesn't, so the allowance isn't one flat
// sum. VAT of 0 counts as known; null brings the hint that VAT may explain the excess.
test.each([
  [741.32, 900, 150, ' · agreed about £741.32 — this bill matches before VAT'],
  [741.32, 800, null, ' · agreed about £741.32 — this bill is £58.68 more (if VAT is on top, that’s part of it)'],
  [741.32, 800, 100, ' · agreed about £741.32 — this bill is £41.32 less before VAT'],
  [100.1, 105.1, null, ' · agreed about £100.10 — this bill matches'],
  [100, 105.01, 0, ' · agreed about £100.00 — this bill is £5.01 more before VAT'],
  [100, null, null, ' · agreed £30 per acre'],
  [null, 100, null, ' · agreed £30 per acre'],
])('of £%s a bill of £%s with £%s VAT', (expected, amount, vat, words) => {
  // Only what the sentence needs is filled in; the casts stand in for the rest of the records.
  const job = { ref: 'J-0001', task: 'slurry', details: null } as FieldJob;
  const fields = [{ name: 'Top' }, { name: 'Low' }] as BillMatch['fields'];
  expect(checkLine({ job, fields, expected, rateText: '£30 per acre' }, { amount, vat })).toBe(HEAD + words);
});
