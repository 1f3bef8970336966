import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { save, write } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import {
  addFieldEvent,
  applyFieldTablesFromPull,
  deleteFieldEvent,
  fieldTablesForPush,
  listFieldEvents,
} from './fieldEvents';
import { jobRef, nextJobRef, recentContractors, saveJob, sender, type FieldJob } from './fieldJobs';
import { saveField, type FieldRecord } from './fields';
import { jobMessage, jobTitle, whenText } from './jobMessage';
import { applyJobReplies, latestReplies } from './jobReplies';
import { guessTask } from './jobTasks';
import { jobWarnings } from './jobWarnings';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-02T12:00:00Z') });
  return () => vi.useRealTimers();
});
afterEach(() => setPack('GB-ENG'));

const job: FieldJob = {
  id: 'j',
  ref: 'J-0007',
  fieldIds: '["a","b"]',
  task: 'slurry',
  details: null,
  dueFrom: '2027-03-02',
  dueTo: null,
  contractorName: 'Bob ',
  contractorPhone: '1',
  contractorEmail: null,
  shareToken: null,
  sentVia: null,
  sentAt: '2027-01-01',
  createdAt: '2027-01-01',
};
const details = (given: object) => JSON.stringify(given);

test('a job reference is past every one in use', async () => {
  expect([jobRef(12345), await nextJobRef()]).toEqual(['J-12345', 'J-0001']);
  await saveJob(job);
  expect(await nextJobRef()).toBe('J-0008');
  await saveJob({ ...job, id: 'k', ref: null });
  await saveJob({ ...job, ref: 'J-0001' });
  expect(await nextJobRef()).toBe('J-0003');
});

test('contractors are known by name, as on their newest job', async () => {
  await saveJob(job);
  await saveJob({ ...job, id: 'k', contractorName: 'bob', contractorPhone: '2', createdAt: '2027-02-01' });
  await saveJob({ ...job, id: 'l', contractorName: ' ' });
  expect(await recentContractors()).toEqual([{ name: 'bob', phone: '2', email: null }]);
});

test('a message goes out under the best name there is', async () => {
  expect(await sender()).toEqual({ farm: 'the farm', name: '', phone: '' });
  await save(async (db) => {
    await setMeta('tradingName', '', db);
    await setMeta('userName', 'Ann', db);
  });
  expect(await sender()).toEqual({ farm: 'Ann', name: 'Ann', phone: '' });
});

test.each([
  [null, null, 'When suits — please let me know'],
  ['2025-03-04', '2025-03-04', 'Tue 4 Mar'],
  ['2025-03-04', '', 'Tue 4 Mar'],
  ['2025-03-04', '2025-03-06', 'Any day Tue 4 Mar – Thu 6 Mar'],
  [null, '2025-03-04', 'Any day Tue 4 Mar – Tue 4 Mar'],
])('from %s to %s reads %s', (from, to, text) => expect(whenText(from, to)).toBe(text));

test.each([
  ['muck and slurry', 'slurry'],
  ['Spray the thistles', 'spraying'],
  ['fence off the hedge', 'fencing'],
  ['top the rushes', 'topping'],
  ['first cut', 'silage'],
  ['Roll and chain harrow', 'rolling'],
  ['sow barley', 'drilling'],
  ['limestone track', 'other'],
])('%s is the task %s', (text, task) => expect(guessTask(text)).toBe(task));

test.each([
  [{ typed: true, what: ` ${'x'.repeat(60)}\nmore` }, 'x'.repeat(60)],
  [{ typed: true, what: 'x'.repeat(61) }, `${'x'.repeat(57)}…`],
  [{ typed: true, what: ' ' }, 'Slurry spreading'],
  [{ what: 'Not typed' }, 'Slurry spreading'],
])('the title of %o is %s', (given, title) => expect(jobTitle({ ...job, details: details(given) })).toBe(title));

const grass = { landUse: 'grazing', soil: 'Heavy (clay)' } as const;
const sandy = { landUse: 'grazing', soil: 'Light (sandy)' } as const;
const barley = { landUse: 'crop', soil: null } as const;
const closed = (land: string, dates: string) => `In an NVZ, slurry can’t go on ${land} from ${dates}.`;
const onGrass = closed('grassland', '15 Oct to 31 Jan');
const onSand = closed('grassland on sandy or shallow soil', '1 Sep to 31 Dec');
const onTillage = closed('tillage land', '1 Oct to 31 Jan');

test.each([
  ['2026-11-01', null, [grass], [onGrass]],
  ['2026-11-01', null, [], [onGrass]],
  ['2026-09-10', '2026-09-12', [sandy], [onSand]],
  ['2027-01-10', null, [sandy], []],
  ['2027-01-10', null, [sandy, grass, grass], [onGrass]],
  ['2026-11-01', null, [barley, sandy, grass], [onTillage, onSand, onGrass]],
  ['2026-02-01', '2026-10-15', [grass], [onGrass]],
  [null, null, [grass], []],
])('slurry from %s to %s on %o', (from, to, fields, expected) => {
  const warnings = jobWarnings('slurry', from, to, fields);
  expect(warnings.slice(0, -1)).toEqual(expected);
  expect(warnings.at(-1)).toMatch(/^No spreading within 10 m/);
});

test('hedges are left alone while birds nest, and Wales begins its slurry periods later in 2026', () => {
  expect(jobWarnings('hedge', '2026-02-20', '2026-03-05', [])).toEqual([
    'Hedge cutting isn’t allowed 1 Mar – 31 Aug (nesting birds). The farmer is liable if a contractor cuts for him.',
  ]);
  expect(jobWarnings('hedge', '2026-09-01', '2026-09-30', [])).toEqual([]);
  setPack('GB-WLS');
  expect(jobWarnings('slurry', '2026-11-01', null, [grass])).toHaveLength(1);
  expect(jobWarnings('slurry', '2026-11-15', null, [grass])[0]).toContain('from 15 Nov to 15 Jan.');
  expect(jobWarnings('slurry', '2027-11-01', null, [grass])[0]).toContain('from 15 Oct to 15 Jan.');
});

test('the message carries the whole job unless a link does', () => {
  const field = { name: 'Top', areaHa: 4.05, gateLat: null, gateLng: null, hazards: '["Pylon"]' } as FieldRecord;
  const other = { ...field, name: 'Low', areaHa: null, gateLat: 52, gateLng: -2.1234567, hazards: null };
  const given = { what: 'Two loads', price: '£40', contactPhone: '07700', contactName: 'Ann', notes: 'Shut gates' };
  const message = { job: { ...job, details: details(given) }, fields: [field, other], farmName: 'Hill Farm' };
  expect(jobMessage({ ...message, link: 'https://x/j/1' })).toBe(
    '🚜 Job from Hill Farm · ref J-0007\nSlurry spreading – 2 fields, 10.0 ac\nMap and details: https://x/j/1',
  );
  expect(jobMessage({ ...message, warnings: ['Mind the ditch'] }).split('\n')).toEqual([
    '🚜 JOB from Hill Farm · ref J-0007',
    'WHAT: Slurry spreading – Two loads',
    'WHERE: Top, Low – 2 fields, 10.0 ac / 4.05 ha',
    'WHEN: Tue 2 Mar',
    'GATE: https://www.google.com/maps/search/?api=1&query=52.00000,-2.12346',
    '⚠️ WATCH OUT:',
    '- Top: Pylon',
    'RULES:',
    '- Mind the ditch',
    'PRICE: £40 – please put ref J-0007 on the invoice',
    'NOTES: Shut gates',
    'ON THE DAY: Ann 07700',
  ]);
});

test('a finished job is recorded on each of its fields, once', async () => {
  await saveJob({ ...job, details: details({ product: 'Digestate' }) });
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const done = { id: 'r1', jobId: 'j', status: 'done', note: 'Wet', at: '2027-03-01T09:00:00Z' };
  const replies = [
    { id: 'r0', jobId: 'unknown', status: 'done', at: '2027-02-01T09:00:00Z' },
    done,
    { id: 'r2' },
    null,
  ];
  expect((await applyJobReplies(replies)).map(({ id }) => id)).toEqual(['r0', 'r1']);
  expect(await applyJobReplies(replies)).toEqual([]);
  expect(await applyJobReplies(undefined)).toEqual([]);
  expect(notice).toHaveBeenCalledTimes(1);

  await applyJobReplies([{ ...done, id: 'r3', at: '2027-03-02T09:00:00Z', note: null }]);
  const events = await listFieldEvents();
  expect(events.map(({ id }) => id).sort()).toEqual(['job-j-a', 'job-j-b']);
  expect(events[0]).toMatchObject({
    kind: 'slurry',
    happenedOn: '2027-03-02',
    product: 'Digestate',
    note: 'Slurry spreading by Bob ',
  });
  expect((await latestReplies()).get('j')?.id).toBe('r3');
});

test('a job that is sent again is another one: what is done has a record for each time, on every phone', async () => {
  const done = (id: string, day: string) => ({ id, jobId: 'j', status: 'done', at: `2027-02-${day}T17:00` });
  const records = async () => (await listFieldEvents()).map(({ happenedOn }) => happenedOn).sort();
  await saveJob({ ...job, fieldIds: '["a"]', sentAt: '2027-02-10T08:00' });
  await applyJobReplies([done('r1', '09')]); // before it was sent again, though it is heard of after
  expect((await latestReplies()).size).toBe(0);
  await applyJobReplies([done('r2', '11')]);
  await applyJobReplies([done('r3', '12')]); // he meant the same time
  expect(await records()).toEqual(['2027-02-09', '2027-02-12']);
  expect((await latestReplies()).get('j')?.id).toBe('r3');

  // Another phone writes the same rows, and one that joins the farm changes none of them.
  const kept = await listFieldEvents();
  for (const forgotten of ['job_replies, field_events', 'job_replies']) {
    for (const table of forgotten.split(', ')) await write((db) => db.run(`DELETE FROM ${table}`));
    await applyJobReplies([done('r1', '09'), done('r2', '11'), done('r3', '12')]);
    expect(await listFieldEvents()).toEqual(kept);
  }

  await saveJob({ ...job, fieldIds: '["a"]', sentAt: '2027-02-20T08:00' });
  await applyJobReplies([done('r4', '21')]);
  expect(await records()).toEqual(['2027-02-09', '2027-02-12', '2027-02-21']);
});

test('a record that the farmer deleted stays so; what is done after that has an id that no service host refuses', async () => {
  const done = { id: 'r1', jobId: 'j', status: 'done', at: '2027-02-01T09:00' };
  await saveJob({ ...job, fieldIds: '["a"]' });
  await applyJobReplies([done]);
  const [tooEarly] = await listFieldEvents();
  await deleteFieldEvent(tooEarly!.id);
  await applyJobReplies([done]);
  expect(await listFieldEvents()).toEqual([]);
  await applyJobReplies([{ ...done, id: 'r2', at: '2027-02-05T09:00' }]);
  const [record] = await listFieldEvents();
  expect(record).toMatchObject({ happenedOn: '2027-02-05' });
  expect(record!.id).not.toBe(tooEarly!.id);
});

test('land rows travel whole, and one without its needed columns is passed over', async () => {
  const field = await saveField({ name: 'Top' });
  const event = await addFieldEvent({ fieldId: field.id, kind: 'cut', happenedOn: '2027-01-01' });
  const pushed = await fieldTablesForPush();
  expect(pushed).toEqual({ fields: [field], field_events: [event], grazing: [], field_jobs: [] });

  await deleteFieldEvent(event.id);
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await applyFieldTablesFromPull({ ...pushed, fields: [{ id: 'x' }, { ...field, name: 'Renamed' }] });
  expect(await fieldTablesForPush()).toEqual({ ...pushed, fields: [{ ...field, name: 'Renamed' }] });
  expect(notice).not.toHaveBeenCalled();
});
