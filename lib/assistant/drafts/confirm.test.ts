import { beforeEach, expect, test } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { withFault } from '@/dev/wholeOrNot';
import { addDays, todayHere } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { medicineBook } from '@/lib/store/health/treatments';
import { listAnimals, recordDeath } from '@/lib/store/herd/animals';
import { setDairy } from '@/lib/store/money/dairy';
import { saveTovoChat } from '@/lib/store/talk/tovoChat';
import { addMessage, readChat } from '../chat';
import { confirmDraft } from './confirm';
import { readDraft } from './draft';
import { draftLines } from './draftLines';

freshFarm();
beforeEach(() => void (asked.length = 0));

const today = todayHere();
const COW = 'UK341234100311';
const HERD = [
  { tag: COW, sex: 'female', breed: 'LIM', dob: '2020-03-01' },
  { tag: 'UK341234200411', sex: 'female', breed: 'LIM', dob: '2020-03-01' },
  { tag: 'UK341234200018', sex: 'male' },
  { tag: 'UK512345600311', species: 'sheep', sex: 'female' },
  { tag: 'UK341234199999', status: 'moved_off' },
] as const;

/** Has the assistant come with a draft and the farmer confirm it; gives what the assistant says then. */
async function confirm(given: object) {
  const draft = readDraft(given)!;
  await addMessage({ role: 'assistant', text: 'There you are.', draft });
  const { id } = (await readChat()).at(-1)!;
  const form = await confirmDraft(id, draft);
  const chat = await readChat();
  const { draftDone = false, draftOpened = false } = chat.find((message) => message.id === id)!;
  return { form, said: chat.at(-1)!.id === id ? null : chat.at(-1)!.text, draftDone, draftOpened, id, draft };
}

const CALF = { kind: 'birth', calfTag: 'uk341234100999', damTag: '100311' };
const birth = (more: object = {}) => ({ ...CALF, sex: 'female', ...more });
const dose = (more: object = {}) => ({
  kind: 'treatment',
  animalTags: ['0018'],
  product: 'Wormer',
  batch: 'b1',
  withdrawalDays: 28,
  ...more,
});
const treated = async () => (await medicineBook()).map(({ animalTag }) => animalTag).sort();

test('a calf is written down with its mother’s whole tag, and once only', async () => {
  await keepAnimals(...HERD);
  expect(await confirm(birth())).toMatchObject({
    said: 'Saved. The passport clock is running on the Home screen.',
    draftDone: true,
  });
  expect((await listAnimals('100999'))[0]).toMatchObject({
    tag: 'UK341234100999',
    damTag: 'UK 341234 100311',
    sex: 'female',
    species: 'cattle',
    dob: today,
    breed: null,
  });
  for (const calfTag of ['UK 341234-100999', '0999'])
    expect(await confirm(birth({ calfTag }))).toMatchObject({
      said: 'UK341234100999 is on the register already — look it up in Livestock.',
      draftDone: false,
    });
  expect((await confirm(birth({ calfTag: 'UK341234200999' }))).draftDone).toBe(true); // her twin
});

test.each([
  [{}, 'Bull or heifer?', 'Bull', 'male cattle'],
  [{ species: 'sheep', damTag: '600311' }, 'Ram or ewe?', 'Ewe', 'female sheep'],
])('whether %j is a male nobody guesses: “%s”', async (more, title, answer, line) => {
  await keepAnimals(...HERD);
  answers.push('Cancel', answer);
  expect(await confirm({ ...CALF, ...more })).toMatchObject({ said: null, draftDone: false });
  expect(await listAnimals('100999')).toEqual([]);
  const { id, draftDone } = await confirm({ ...CALF, ...more });
  expect([draftDone, ...asked.map((question) => question.title)]).toEqual([true, title, title]);
  const [sex] = line.split(' ');
  expect(await listAnimals('100999')).toMatchObject([{ sex }]);
  const { draft } = (await readChat()).find((message) => message.id === id)!;
  expect(draftLines(id, draft!)[0]).toContain(line);
});

test('a calf that was written down before it had a tag isn’t written down again with it', async () => {
  await keepAnimals(...HERD);
  await born('', { damTag: COW, dob: today });
  expect((await confirm(birth())).said).toBe(
    `Untagged calf — dam ${COW} is on the register already — look it up in Livestock.`,
  );
  expect((await confirm(birth({ date: addDays(today, -400) }))).draftDone).toBe(true);
});

test('a lamb has no passport, and a mother of whom nobody knows is written down as she was named', async () => {
  await keepAnimals(...HERD);
  const lamb = birth({ species: 'sheep', damTag: '0311', sex: 'male', date: '2026-03-01' });
  expect((await confirm(lamb)).said).toBe('Saved. The lamb is on your register.');
  await confirm(birth({ calfTag: 'uk2', damTag: 'uk1' }));
  const [calf, lambBorn] = await listAnimals();
  expect(lambBorn).toMatchObject({ species: 'sheep', sex: 'male', damTag: 'UK 512345 600311', dob: '2026-03-01' });
  expect(calf).toMatchObject({ tag: 'UK2', damTag: 'UK1', breed: null });
});

test.each([
  [birth({ damTag: '' }), 'Missing the tag numbers — add them by hand in Record.'],
  [birth({ date: '2026-02-30' }), '“2026-02-30” isn’t a day I can be sure of — record it from the Record tab.'],
  [birth({ date: '1970-01-01' }), '1 Jan 1970 is too long ago — record it from the Record tab.'],
  [birth({ calfTag: 'not tagged yet' }), '“not tagged yet” isn’t one ear tag — record it from the Record tab.'],
  [birth({ calfTag: '0123, 0124' }), '“0123, 0124” isn’t one ear tag — record it from the Record tab.'],
  [birth({ damTag: 'Daisy' }), '“Daisy” isn’t one ear tag — record it from the Record tab.'],
  [birth({ calfTag: '0311' }), '0311 is the mother’s tag — record it from the Record tab.'],
  [birth({ date: '2190-03-01' }), '1 Mar 2190 is still to come — record it from the Record tab.'],
  [dose({ animalTags: [''], product: '' }), "Couldn't match those tags — record it from the Record tab."],
  [dose({ animalTags: ['299999'] }), "Couldn't match those tags — record it from the Record tab."],
  [dose({ animalTags: ['199999'] }), 'UK 341234 199999 isn’t on the farm any more, so nothing was saved.'],
  [dose({ animalTags: ['0018', { tag: '0411' }] }), "Couldn't match (tag?) — record it from the Record tab."],
  [dose({ animalTags: ['0018', '777'] }), "Couldn't match 777 — record it from the Record tab."],
  [
    dose({ animalTags: ['0018', '200018'] }),
    'Two of those tags fit UK 341234 200018 alone — record it from the Record tab.',
  ],
  [dose({ product: '' }), 'No product named — record it from the Record tab.'],
  [dose({ date: 'Tuesday' }), '“Tuesday” isn’t a day I can be sure of — record it from the Record tab.'],
  [
    dose({ animalTags: ['0018', '600311'] }),
    'Cattle and sheep have withdrawals of their own — record each from the Record tab.',
  ],
])('%j isn’t saved: %s', async (draft, said) => {
  await keepAnimals(...HERD);
  expect(await confirm(draft)).toMatchObject({ said, draftDone: false, form: null });
  expect([(await listAnimals()).length, await treated(), asked]).toEqual([HERD.length, [], []]);
});

test('a medicine goes to the animals whose tags end so', async () => {
  await keepAnimals(...HERD);
  expect(await confirm(dose({ animalTags: ['0018', '00-18', COW], date: '2026-10-01' }))).toMatchObject({
    said: 'Saved into the medicine book — withdrawal is being watched.',
    draftDone: true,
    draftOpened: false,
  });
  expect(asked).toEqual([]);
  const line = { batch: 'B1', withdrawalEnd: '2026-10-29', species: 'cattle' };
  expect(await medicineBook()).toMatchObject([line, line]);
  await confirm(dose({ animalTags: ['600311'] }));
  expect((await medicineBook())[0]).toMatchObject({ species: 'sheep' });
});

test.each([
  ['11', 'None of these', []],
  ['11', 'UK 341234 100311', [COW]], // a ewe's tag ends so too
  ['4200', 'Both of them', ['UK341234200018', 'UK341234200411']],
])('of %s, which several tags hold, the farmer says which: %s', async (piece, answer, tags) => {
  await keepAnimals(...HERD);
  answers.push(answer);
  const { draftDone } = await confirm(dose({ animalTags: [piece] }));
  expect([await treated(), draftDone]).toEqual([tags, tags.length > 0]);
  expect(asked).toMatchObject([{ title: `Which one is ${piece}?` }]);
});

test('the end of a tag that one carried who died since isn’t taken for another’s', async () => {
  await keepAnimals(...HERD, { id: 'dead', tag: 'UK341234300018' });
  await recordDeath({ animalId: 'dead', date: today });
  answers.push('None of these');
  await confirm(dose({ animalTags: ['018'], date: addDays(today, -1) }));
  expect([await treated(), asked.length]).toEqual([[], 1]);
  await confirm(dose({ animalTags: ['200018'] }));
  expect([await treated(), asked.length]).toEqual([['UK341234200018'], 1]);
});

test('a calf that is down by the end of its tag alone isn’t taken for the cow whose tag ends so', async () => {
  await keepAnimals(...HERD, { id: 'calf', tag: '0018' });
  answers.push('UK 341234 200018');
  await confirm(dose());
  expect([await treated(), asked.length]).toEqual([['UK341234200018'], 1]);
});

test('a mother is asked for too, and what fits half the herd isn’t', async () => {
  await keepAnimals(...HERD, ...[1, 2, 3].map((n) => ({ id: `more${n}`, tag: `UK34123430000${n}` })));
  answers.push('UK 341234 200411');
  await confirm(birth({ damTag: '11' }));
  expect((await listAnimals('100999'))[0]).toMatchObject({ damTag: 'UK 341234 200411' });
  expect((await confirm(dose({ animalTags: ['341234'] }))).said).toBe(
    '7 animals have 341234 in their tag — record it from the Record tab.',
  );
});

test('without its batch, or the withdrawal of the meat or of milk that is sold, a treatment opens in its form', async () => {
  await keepAnimals(...HERD);
  const form = { pathname: '/new/treatment', params: { product: 'Wormer', batch: 'b1' } };
  const opened = { form, said: null, draftDone: true, draftOpened: true };
  expect(await confirm(dose({ withdrawalDays: '7 to 14' }))).toMatchObject(opened);
  const unnamed = { pathname: '/new/treatment', params: { product: 'Wormer', batch: '', withdrawal: '28' } };
  expect(await confirm(dose({ batch: 'not given' }))).toMatchObject({ ...opened, form: unnamed });
  const on = async (date: string) => (await confirm(dose({ date, withdrawalDays: undefined }))).form;
  expect(await on('2026-10-01')).toMatchObject({ params: { date: '2026-10-01' } });
  expect(await on('Tuesday')).toMatchObject({ params: { date: '' } }); // for the farmer to pick
  await setDairy(true);
  expect(await confirm(dose())).toMatchObject(opened);
  expect(await treated()).toEqual([]);
  expect((await confirm(dose({ animalTags: ['600311'] }))).form).toBeNull();
  expect(await treated()).toEqual(['UK512345600311']);
});

test('an invoice opens with what was drafted of it, and no second time', async () => {
  const lines = [{ description: 'Mowing', amount: 100, vatPct: 20 }];
  const { form, id, draft, ...rest } = await confirm({ kind: 'invoice', customerName: 'J Hill', lines, total: 5 });
  const params = { draft: JSON.stringify({ customerName: 'J Hill', customerEmail: null, lines, note: null }) };
  expect([form, rest]).toMatchObject([
    { pathname: '/new/invoice', params },
    { draftDone: true, said: null },
  ]);
  expect(await confirmDraft(id, draft)).toBeNull();
});

test('what was said to have happened today is of the day on which it was said', async () => {
  await keepAnimals(...HERD);
  const yesterday = addDays(today, -1);
  const draft = readDraft(birth())!;
  const id = `a${Date.parse(`${yesterday}T12:00:00`)}`;
  await saveTovoChat([{ id, role: 'assistant', text: '', draft }]);
  await Promise.all([confirmDraft(id, draft), confirmDraft(id, draft)]); // from two open screens
  expect((await listAnimals('100999')).map(({ dob }) => dob)).toEqual([yesterday]);
  expect(await readChat()).toHaveLength(2);
});

test('a draft that left the chat before it was saved isn’t saved in silence, nor at all', async () => {
  await keepAnimals(...HERD);
  await confirmDraft('a1', readDraft(dose())!);
  expect([await treated(), (await readChat()).at(-1)!.text]).toEqual([[], "Couldn't save that one."]);
});

test.each([birth(), dose()])('whichever statement fails, $kind and chat agree', async (given) => {
  await keepAnimals(...HERD);
  const draft = readDraft(given)!;
  await addMessage({ role: 'assistant', text: '', draft });
  const { id } = (await readChat()).at(-1)!;
  const records = async () => (await listAnimals()).length + (await medicineBook()).length;
  const before = await records();
  for (let statement = 1; ; statement++) {
    await withFault(statement, () => confirmDraft(id, draft));
    const chat = await readChat();
    const { draftDone = false } = chat.find((message) => message.id === id)!;
    expect([await records(), chat.at(-1)!.text]).toEqual(
      draftDone ? [before + 1, expect.stringMatching(/^Saved/)] : [before, 'disk full'],
    );
    if (draftDone) break;
  }
});
