import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addMessage, readChat } from '@/lib/assistant/chat';
import { confirmDraft } from '@/lib/assistant/drafts/confirm';
import type { PendingPhoto } from '@/lib/assistant/photos';
import { questionFor, type AskTovo } from '@/lib/assistant/question';
import { tagKey } from '@/lib/base/compareTags';
import { todayIso } from '@/lib/base/days';
import { ask } from '@/lib/link/ask';
import { hostUrl } from '@/lib/link/request';
import { medicineBook, recordTreatment } from '@/lib/store/health/treatments';
import { listAnimals } from '@/lib/store/herd/animals';

freshFarm();
freshHost();

const COW = { tag: 'UK341234100311', sex: 'female', femaleType: 'cow', dob: '2020-03-01' } as const;
const askTovo = async (text: string, photos: PendingPhoto[] = [], seconds = 60) =>
  ask<AskTovo>('/api/tovo', await questionFor(text, photos, []), { seconds });

test('he counts what came, and says that he is made up', async () => {
  await keepAnimals(COW, {});
  expect((await askTovo('Who is lame?', [{ uri: 'a', base64: 'AAAA' }])).answer).toMatch(
    /^Made-up .* came 1 photo and 2 animals\.$/,
  );
});

/** Confirms what he drafts, and gives the form that opens. */
async function confirm(what: string) {
  const { answer = '', draft } = await askTovo(`Draft ${what}, please.`);
  await addMessage({ role: 'assistant', text: answer, draft });
  return confirmDraft((await readChat()).at(-1)!.id, draft!);
}

test('what he drafts can be confirmed as it is, time and again', async () => {
  await keepAnimals({ status: 'dead' }, COW);
  const given = {
    product: 'Wormer',
    batch: 'A1',
    treatedAt: '2026-01-01',
    withdrawalDays: 9,
    species: 'cattle',
  } as const;
  await recordTreatment({ ...given, animals: [{ id: '1', tag: COW.tag }] });
  for (const what of ['a birth', 'a birth', 'a treatment']) expect(await confirm(what)).toBeNull();
  expect((await listAnimals()).filter(({ damTag }) => tagKey(damTag) === COW.tag)).toHaveLength(2);
  expect(await medicineBook()).toMatchObject([{ ...given, treatedAt: expect.any(String) }, given]);
  expect(await confirm('an invoice')).toMatchObject({ pathname: '/new/invoice' });
});

test('of sheep he drafts a lamb, and of animals that can’t have had it nothing', async () => {
  const draftOf = async (what: string) => (await askTovo(`Draft ${what}`)).draft;
  expect([await draftOf('a birth'), await draftOf('a treatment')]).toEqual([undefined, undefined]);
  await keepAnimals({ sex: 'female', dob: todayIso() }, { sex: 'male' });
  expect(await draftOf('a birth')).toBeUndefined();
  await keepAnimals({ id: 'ewe', tag: 'UK512345600311', species: 'sheep', sex: 'female' });
  expect(await confirm('a birth')).toBeNull();
  expect(await listAnimals('999999')).toMatchObject([{ species: 'sheep', damTag: expect.stringMatching(/600311$/) }]);
});

test.each([
  ['Remember that the beck floods', { kind: 'fact', text: 'the beck floods' }],
  ['Remember our goal is more grass', { kind: 'goal', text: 'more grass' }],
])('%s: he writes it down', async (text, note) => {
  expect((await askTovo(text)).notes).toEqual([note]);
});

test('he takes his time, or says nothing at all, when he is asked to', async () => {
  const start = performance.now();
  await askTovo('Answer after 1 second');
  expect(performance.now() - start).toBeGreaterThan(900);
  await expect(askTovo('Never answer this', [], 0.5)).rejects.toMatchObject({ isLate: true });
});

test('a phone that he doesn’t know, and a question without its farm, are refused', async () => {
  const stranger = await fetch(hostUrl('/api/tovo'), { method: 'POST', body: '{}' });
  expect(stranger.status).toBe(401);
  const { farm, ...rest } = await questionFor('Who is lame?', [], []);
  expect(farm.animals).toEqual([]);
  await expect(ask('/api/tovo', rest)).rejects.toMatchObject({ status: 400 });
});
