import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { todayHere } from '@/lib/base/days';
import { dayInFull } from '@/lib/base/when';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { opened } from '@/lib/device/links.node';
import { map } from '@/lib/device/MapView.node';
import { shared, sheet } from '@/lib/device/share.node';
import { handOff } from '@/lib/land/fence/fence';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { write } from '@/lib/store/db';
import { detailsOf, getJob, listJobs, saveJob, type FieldJob } from '@/lib/store/land/fieldJobs';
import { saveField } from '@/lib/store/land/fields';
import { applyJobReplies } from '@/lib/store/land/jobReplies';
import { setMeta } from '@/lib/store/meta';
import FieldJobScreen from '@/routes/field-job';
import FieldJobs from '@/routes/field-jobs';
import { asksToLeave, goBack, next, params, press, router, type } from './setup';

freshFarm();
const host = freshHost();
beforeEach(async () => {
  asked.length = opened.length = shared.length = 0;
  await saveField({ id: 'top', name: 'Top', gateLat: 52, gateLng: -2 });
  await saveField({ id: 'low', name: 'Low', hazards: '["Power line"]' });
  await write((db) => setMeta('userName', 'Ann', db));
});
const says = (text: string | RegExp) => screen.findByText(text);
const box = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
const title = () => asked.at(-1)?.title;
async function tapField(id: string) {
  map.under = { 'fields-fill': [{ properties: { id } }] as never };
  await act(async () => map.press([-2, 52]));
}

const sent: FieldJob = {
  id: 'j',
  ref: 'J-0001',
  fieldIds: '["top"]',
  task: 'rolling',
  details: '{"typed":true,"what":"Roll it","billId":"b"}',
  dueFrom: null,
  dueTo: null,
  contractorName: 'Bob',
  contractorPhone: '07700 900123',
  contractorEmail: null,
  shareToken: 'abc',
  sentVia: 'whatsapp',
  sentAt: '2027-03-01T09:00:00.000Z',
  createdAt: '2027-03-01T09:00:00.000Z',
};
const reply = { id: 'r', jobId: 'j', status: 'done', note: 'Wet', at: '2027-03-02T10:00:00.000Z' };

test('a job is put together step by step, kept once it was sent, and shown as sent', async () => {
  render(<FieldJobScreen />);
  await press('Next');
  await says('Tap at least one field on the map.');
  await tapField('low');
  await says('Low');
  await tapField('top');
  await says('Low, Top');
  await next();
  await type('The job', 'Spray the docks');
  await next();
  await type('Name', 'Bob Smith');
  await press('Next');
  await says('Their name and their mobile.');
  await type('Mobile', '07700 900123');
  await next();
  await says('No gate marked for Low. Open the field to show where it is.');
  await press('+ Add a note');
  await type('A note for him', 'Shut gates');
  expect(await listJobs()).toEqual([]);
  await press('Send on WhatsApp');
  await expect.poll(title).toBe('Sent without the map link');
  const text = decodeURIComponent(opened[0]!);
  expect(text).toMatch(/^https:\/\/wa\.me\/447700900123\?text=🚜 JOB from Ann · ref J-0001\nWHAT: Spray the docks/);
  expect(text).toContain('⚠️ WATCH OUT:\n- Low: Power line');
  expect(text).toContain('NOTES: Shut gates');
  await says(/Nothing back yet/);
  expect(await listJobs()).toMatchObject([
    { task: 'spraying', fieldIds: '["low","top"]', contractorName: 'Bob Smith', shareToken: null, sentVia: 'whatsapp' },
  ]);
});

test('an answer shows by itself beside what is being changed; the next message takes only that along', async () => {
  await saveJob(sent);
  params.id = 'j';
  render(<FieldJobScreen />);
  await type('Anything else', 'Shut gates');
  await applyJobReplies([reply]);
  await says('✓ Bob: Done');
  expect(await box('Anything else')).toBe('Shut gates');
  await saveJob({ ...sent, contractorPhone: '07700 900456' });
  await expect.poll(() => box('Their mobile (for WhatsApp)')).toBe('07700 900456');

  sheet.taken = false;
  await press('Other');
  await expect.poll(() => shared).toHaveLength(1);
  sheet.taken = true;
  expect(asked).toEqual([]); // the farmer closed the sheet: nothing went anywhere
  const kept = (await getJob('j'))!;
  expect(kept).toMatchObject({ contractorPhone: '07700 900456', shareToken: 'abc', sentVia: 'share', ref: 'J-0001' });
  expect(detailsOf(kept)).toMatchObject({ typed: true, what: 'Roll it', billId: 'b', notes: 'Shut gates' });
});

test('Back asks before it loses what was said on a sent job, until that is sent', async () => {
  await saveJob(sent);
  params.id = 'j';
  render(<FieldJobScreen />);
  await type('Price agreed (optional)', '£22 per acre');
  await expect.poll(asksToLeave).toBe(true);
  answers.push('Stay');
  goBack();
  await expect.poll(() => asked.at(-1)?.message).toMatch('It’s kept when you send it again.');
  expect(router.back).not.toHaveBeenCalled();
  await type('Price agreed (optional)', '');
  await expect.poll(asksToLeave).toBe(false);

  await tapField('low');
  await expect.poll(asksToLeave).toBe(true);
  await tapField('low');
  await expect.poll(asksToLeave).toBe(false);
  await type('Price agreed (optional)', '£22 per acre');
  await press('Other');
  await expect.poll(() => shared).toHaveLength(1);
  await expect.poll(asksToLeave).toBe(false);
});

test('a job’s last day takes the first along, or no rule would seem to hold', async () => {
  await saveJob({ ...sent, dueFrom: '2099-05-01' });
  params.id = 'j';
  render(<FieldJobScreen />);
  await press(/^To \(optional\)/);
  await press('Today');
  await screen.findByRole('button', { name: `From (optional): ${dayInFull(todayHere())}` });
});

test('what can’t be kept isn’t sent', async () => {
  await saveJob(sent);
  await write((db) =>
    db.run(`CREATE TRIGGER full BEFORE INSERT ON field_jobs BEGIN SELECT RAISE(ABORT, 'disk full'); END`),
  );
  params.id = 'j';
  render(<FieldJobScreen />);
  await press('Send again on WhatsApp');
  await expect.poll(title).toBe("Didn't save");
  expect(opened).toEqual([]);
  await screen.findByRole('button', { name: 'Send again on WhatsApp' });
});

test('whoever leaves while the link is waited for sends nothing', async () => {
  await createFarmBackup('Hill Farm');
  await saveJob(sent);
  params.id = 'j';
  const { unmount } = render(<FieldJobScreen />);
  await says(/Nothing back yet/);
  const held = holdAnswer(host, 'jobShare');
  await press('Email');
  await held.asked;
  await says('Getting the map ready…');
  unmount();
  held.answer();
  await new Promise((next) => setTimeout(next, 500));
  expect(opened).toEqual([]);
  expect(await getJob('j')).toEqual(sent);
});

test('a fence that was worked out is sent from the third step on, to someone used before', async () => {
  await saveJob({ ...sent, contractorPhone: null });
  handOff({ fieldIds: ['top'], lines: [[[-2, 52], [-2, 52.001]]], what: '111 m of stock netting' }); // prettier-ignore
  Object.assign(params, { task: 'fencing', fields: 'top,,' });
  render(<FieldJobScreen />);
  await says('Who’s doing it?');
  await press('Bob');
  await type('Bob’s mobile', '07700 900123');
  await press('Back');
  await says('111 m of stock netting');
  await press('Change the fence ›');
  expect(router.push).toHaveBeenCalledWith({ pathname: '/fence', params: { field: 'top', back: '1' } });
  expect(await box('The job')).toBe('Fencing');
});

test('a job that isn’t here says so, and shows once it comes', async () => {
  params.id = 'j';
  render(<FieldJobScreen />);
  await says(/^This job isn’t on this phone/);
  await saveJob(sent);
  await says(/Nothing back yet/);
});

test('the list says how each job stands, and opens it', async () => {
  render(<FieldJobs />);
  await says(/^No jobs sent yet/);
  await saveJob({ ...sent, fieldIds: '["top","gone"]' });
  await applyJobReplies([{ ...reply, status: 'on_way' }]);
  await says('On the way');
  await press(/^Roll it · Top, \?/);
  expect(router.push).toHaveBeenCalledWith({ pathname: '/field-job', params: { id: 'j' } });
});
