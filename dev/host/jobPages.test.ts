import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { newJob, withEdits, type JobEdits } from '@/lib/land/jobs/jobEdits';
import { keepSent, prepareJob } from '@/lib/land/jobs/sendJob';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { listFieldEvents } from '@/lib/store/land/fieldEvents';
import { getJob } from '@/lib/store/land/fieldJobs';
import { listFields, saveField } from '@/lib/store/land/fields';
import { latestReplies, repliesFor } from '@/lib/store/land/jobReplies';

freshFarm();
freshHost();
beforeEach(async () => {
  await createFarmBackup('Hill Farm');
  await saveField({ id: 'top', name: '<b>Top</b>', gateLat: 52, gateLng: -2.5, hazards: '["Power \\"line\\""]' });
});

const PNG = `data:image/png;base64,${Buffer.from('89504e470d0a1a0a00', 'hex').toString('base64')}`;

/** Sends the job as a phone does, and gives its link. */
async function send(edits: JobEdits, picture: string | null = PNG) {
  const stored = (await getJob('job')) ?? newJob('job', { name: 'Ann', phone: '07700 900123' });
  const job = withEdits(stored, edits);
  const fields = await listFields();
  const { link, ...ready } = await prepareJob(
    { job, fields, farm: '<script>alert(1)</script>', warnings: [] },
    async () => picture,
  );
  await keepSent(ready.job, edits, { via: 'whatsapp', link });
  return link!;
}
const to = (name: string, what = 'Spray docks') => ({
  what,
  fieldIds: ['top'],
  contractor: { name, phone: '1', email: '' },
});
const page = async (link: string) => {
  const reply = await fetch(link);
  return { status: reply.status, text: await reply.text() };
};
const answer = (link: string, form: Record<string, string>) =>
  fetch(link, { method: 'POST', body: new URLSearchParams(form) });
const answers = async () => {
  await syncNow();
  return (await repliesFor('job')).map(({ status, note }) => [status, note]);
};

test('the page shows the job and escapes it; only what is posted is an answer, and a double tap is one', async () => {
  const link = await send(to('Bob'));
  const { text } = await page(link);
  expect(text).toContain('&lt;b&gt;Top&lt;/b&gt;');
  expect(text).toContain('⚠ Power &quot;line&quot;');
  expect(text).toContain('https://www.google.com/maps/search/?api=1&amp;query=52.00000,-2.50000');
  expect(text).not.toMatch(/<script|<b>/);

  await fetch(`${link}?status=done&sign=1`);
  await answer(link, { status: 'nonsense', sign: '1' });
  expect(await answers()).toEqual([]);

  const [, sign = ''] = /name="sign" value="([^"]+)"/.exec(text)!;
  const [first] = await Promise.all([
    answer(link, { status: 'on_way', note: ' Ten\r\nminutes ', sign }),
    answer(link, { status: 'on_way', note: ' Ten\r\nminutes ', sign }),
  ]);
  expect(await first.text()).toMatch(/The farm has your answer: On the way · .*Ten\nminutes/);
  await answer(link, { status: 'done', note: '', sign });
  expect(await answers()).toEqual([
    ['on_way', 'Ten\nminutes'],
    ['done', null],
  ]);
});

test('a job keeps its link with its contractor; once another has it, the old page takes no more answers', async () => {
  const bobs = await send(to('Bob'));
  expect(await send(to('bob ', 'Spray thistles'))).toBe(bobs);
  expect((await page(bobs)).text).toContain('Spray thistles');
  await answer(bobs, { status: 'cant', sign: '1' });
  expect(await answers()).toEqual([['cant', null]]);

  const jims = await send(to('Jim'));
  expect(jims).not.toBe(bobs);
  const old = await page(bobs);
  expect(old).toMatchObject({ status: 410, text: expect.stringContaining('This job has gone to someone else') });
  expect(old.text).not.toContain('Top');
  expect((await fetch(`${bobs}/map`)).status).toBe(410);
  expect((await answer(bobs, { status: 'done', sign: '2' })).status).toBe(410);
  expect((await latestReplies()).size).toBe(0); // Bob's answer isn't Jim's
  await answer(jims, { status: 'on_way', sign: '3' });
  expect(await answers()).toEqual([
    ['cant', null],
    ['on_way', null],
  ]);
  expect((await latestReplies()).get('job')?.status).toBe('on_way');

  // To a third in words only: the farm's records tell the host.
  await keepSent((await getJob('job'))!, to('Sue'), { via: 'whatsapp', link: null });
  await syncNow();
  expect((await page(jims)).status).toBe(410);
  expect((await getJob('job'))?.shareToken).toBeNull();
});

test('a page says when its job went out again in words only, which may name another field', async () => {
  const link = await send(to('Bob'));
  await syncNow();
  expect((await page(link)).text).not.toContain('Go by that message');
  const again = { ...(await getJob('job'))!, sentAt: '2099-01-01T00:00:00.000Z' };
  await keepSent(again, { what: 'Spray thistles' }, { via: 'whatsapp', link: null });
  await syncNow();
  expect((await page(link)).text).toContain('Go by that message');
  await send({});
  await syncNow();
  expect((await page(link)).text).not.toContain('Go by that message');
});

test('a job that is sent again to the same contractor waits for a new answer, and what was done before stays', async () => {
  const link = await send(to('Bob'));
  await answer(link, { status: 'done', sign: '1' });
  expect(await answers()).toEqual([['done', null]]);
  expect((await page(link)).text).toContain('The farm has your answer: Done');

  expect(await send({ what: 'Top thistles' })).toBe(link);
  await syncNow();
  expect((await latestReplies()).size).toBe(0);
  expect((await page(link)).text).not.toContain('The farm has your answer');
  await answer(link, { status: 'done', sign: '2' });
  await syncNow();
  expect((await latestReplies()).get('job')?.status).toBe('done');
  await answer(link, { status: 'done', sign: '3', note: 'The corner too' });
  for (let run = 0; run < 3; run++) await syncNow(); // the farm has it, too
  const notes = (await listFieldEvents('top')).map(({ note }) => note);
  expect(notes.sort()).toEqual(['Spray docks by Bob', 'Top thistles by Bob — The corner too']);
});

test('work that was done before another got the job is recorded as his who did it, though the farm hears of it late', async () => {
  const bobs = await send(to('Bob'));
  await answer(bobs, { status: 'done', sign: '1' });
  await send(to('Jim'));
  expect(await answers()).toEqual([['done', null]]);
  expect((await latestReplies()).size).toBe(0);
  expect(await listFieldEvents('top')).toMatchObject([{ note: 'Spray docks by Bob' }]);
});

test.each([
  [PNG, 'image/png'],
  ['data:image/jpeg;base64,/9j/4AAQ', 'image/jpeg'],
  ['data:image/png;base64,PGh0bWw+', null],
  ['data:text/html;base64,PGh0bWw+', null],
  ['javascript:alert(1)', null],
  [null, null],
])('of the picture %s the page has %s', async (picture, type) => {
  const link = await send(to('Bob'), picture);
  const map = await fetch(`${link}/map`);
  expect([map.status, map.headers.get('content-type')]).toEqual(type ? [200, type] : [404, 'text/html; charset=utf-8']);
  expect((await page(link)).text.includes('<img')).toBe(!!type);
});

test('a token that nobody was given leads nowhere', async () => {
  const link = await send(to('Bob'));
  expect(link).toMatch(/\/j\/[\w-]{32}$/);
  for (const address of [link.slice(0, -1), `${link}x`, link.replace(/[^/]+$/, '')])
    expect((await page(address)).status).toBe(404);
});
