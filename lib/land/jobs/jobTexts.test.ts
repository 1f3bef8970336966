import { expect, test } from 'vitest';
import { detailsOf } from '@/lib/store/land/fieldJobs';
import type { FieldRecord } from '@/lib/store/land/fields';
import type { JobReply } from '@/lib/store/land/jobReplies';
import { fenceJob, newJob, whatJobLacks, withEdits, type JobEdits } from './jobEdits';
import { sharedJob } from './jobLink';
import { answerLines, billLines, listedJob } from './jobTexts';

const field = (given: Partial<FieldRecord>) =>
  ({ id: 'top', name: 'Top', areaHa: 10, gateLat: null, gateLng: null, hazards: null, ...given }) as FieldRecord;
const top = field({});
const job = (edits: JobEdits = {}) => withEdits(newJob('j', { name: 'Ann', phone: '07700' }), edits);
const bob = { contractor: { name: ' Bob ', phone: '', email: '' } };
const sentAt = new Date(2025, 2, 4, 12, 5).toISOString();

test.each([
  [{ amount: 450, vat: null }, '£18 per acre', 'Agreed about £444.79 · matches'],
  [{ amount: 460, vat: null }, '£18 per acre', 'Agreed about £444.79 · £15.21 more'],
  [{ amount: 540, vat: 90 }, '18/ac', 'Agreed about £444.79 before VAT · matches'],
  [{ amount: 400, vat: 0 }, '£45 a hectare', 'Agreed about £450.00 before VAT · £50.00 less'],
  [{ amount: 400, vat: null }, '£45 an hour', 'From Probert'],
  [{ amount: null, vat: null }, '£45 a hectare', 'From Probert'],
])('a bill %o for a job at %s reads %s', (bill, price, second) => {
  const lines = billLines({ ...bill, paid: 1, payee: 'Probert' }, price, [top]);
  expect(lines).toEqual([bill.amount ? `Billed £${bill.amount.toFixed(2)} · paid` : 'Billed · paid', second]);
});

test('an answer is read with who gave it, and none as none yet', () => {
  const reply = { status: 'done', note: 'Wet', at: sentAt } as JobReply;
  const sent = { ...job(bob), sentAt };
  const coming = { ...reply, status: 'on_way', note: null } as const;
  expect(answerLines(sent, [coming, reply]).lines).toEqual(['✓ Bob: Done', 'Tue 4 Mar, 12:05 · Wet']);
  expect(answerLines({ ...sent, contractorName: null }, [coming]).lines).toEqual([
    'Contractor: On the way',
    'Tue 4 Mar, 12:05',
  ]);
  // What the last contractor did is known, and isn't taken for this one's word.
  expect(answerLines(sent, [{ ...reply, contractor: 'Jim' }])).toEqual({
    lines: ['Sent 4 Mar, 12:05. Nothing back yet.', 'Jim had it before: Done · Tue 4 Mar, 12:05 · Wet'],
    isDone: false,
  });
  // Nor is what he said himself, before he was sent it again.
  const again = { ...sent, sentAt: new Date(2025, 5, 1, 8, 0).toISOString() };
  expect(answerLines(again, [reply]).lines).toEqual([
    'Sent 1 Jun, 08:00. Nothing back yet.',
    'Bob had it before: Done · Tue 4 Mar, 12:05 · Wet',
  ]);
  const listed = job({ fieldIds: ['top', 'gone'], what: 'Roll it', ...bob });
  expect(listedJob({ ...listed, sentAt }, [top], reply)).toEqual({
    title: 'Roll it · Top, ?',
    sub: 'Bob · 4 Mar 2025',
    state: '✓ Done',
  });
  expect(listedJob(listed, [top])).toMatchObject({ sub: 'Bob · Not sent', state: null });
});

const plan = { fieldIds: ['low'], lines: [[[0, 1] as [number, number], [0, 2] as [number, number]]], what: '120 m' };

test.each([
  ['Put up the netting', 'fencing', '120 m'],
  ['Spray the docks', 'spraying', undefined],
  ['', 'fencing', '120 m'],
])('with a fence worked out, “%s” is %s', (what, task, fence) => {
  const edits = { ...fenceJob(plan), what };
  expect(job(edits)).toMatchObject({ task, fieldIds: '["low"]' });
  expect(detailsOf(job(edits)).fence).toBe(fence);
});

test('a fence keeps the farmer’s words and fields where it has none of its own', () => {
  expect(fenceJob({ ...plan, fieldIds: [] }, 'Fence the brook')).toEqual({
    task: 'fencing',
    typed: true,
    what: 'Fence the brook',
    fence: '120 m',
    fenceLines: plan.lines,
  });
  expect(fenceJob(plan, ' ').what).toBe('Fencing');
});

test('nothing goes out without a field or, the first time, without words', () => {
  expect(whatJobLacks(job({ what: 'Roll it' }), [])?.[0]).toBe('Pick the field first');
  expect(whatJobLacks(job({ what: ' ' }), [top])?.[0]).toBe('What’s the job?');
  expect(whatJobLacks({ ...job(), sentAt }, [top])).toBeNull();
});

test('the contractor gets every word, however long, and the first gate that is marked', () => {
  const shared = (edits: JobEdits, fields = [top]) =>
    sharedJob({ job: job(edits), fields, farm: 'Hill Farm', warnings: [] });
  const long = `Spray the docks ${'by the brook '.repeat(5)}but not the clover`;
  expect(shared({ what: long })).toMatchObject({ task: `${long.slice(0, 57)}…`, what: long });
  expect(shared({ what: 'Fence it', fence: '120 m', task: 'fencing' })).toMatchObject({
    task: 'Fence it',
    what: '120 m',
  });
  const untyped = { typed: false, task: 'spraying', what: 'Docks', product: 'MCPA' } as const;
  expect(shared(untyped)).toMatchObject({ task: 'Spraying', what: 'Docks · MCPA' });
  const fields = [top, field({ name: 'Low', gateLat: 52, gateLng: -2, hazards: '["Pylon"]' })];
  expect(shared({}, fields)).toMatchObject({
    gate: [-2, 52],
    fields: [{ gate: null }, { name: 'Low', areaHa: 10, gate: [-2, 52], hazards: ['Pylon'] }],
    contact: { name: 'Ann', phone: '07700' },
  });
});

test('a job that went at a time which doesn’t read stands in its lists all the same', () => {
  const sent = { ...job(bob), sentAt: 'soon' };
  expect(listedJob(sent, [top])).toMatchObject({ sub: 'Bob · soon', state: 'Sent' });
  expect(answerLines(sent, [{ status: 'done', at: 'soon' } as JobReply]).lines).toEqual(['✓ Bob: Done', 'soon']);
});
