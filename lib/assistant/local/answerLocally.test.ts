/*
 * Puts questions in a farmer's words to answerLocally and expects either an exact text or null,
 * which leaves the question to the service host. The clock stands at noon on 31 March 2027, and
 * the dates in the answers follow from that day and from the records that busyFarm writes. The
 * expected texts are worked out from those records by hand, so a change to the farm changes
 * several of them. Later tests begin with few records or none, to tell "there is nothing" from
 * "the phone can't be sure".
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { recordTreatment, type TreatmentEntry } from '@/lib/store/health/treatments';
import { markPassportApplied, recordDeath, recordMovement } from '@/lib/store/herd/animals';
import { markManyReported, markPassportReturned, passportsToReturn, reportsDue } from '@/lib/store/herd/reports';
import { addBill } from '@/lib/store/money/bills';
import { update } from '@/lib/store/rows';
import { addRota } from '@/lib/store/staff/rota';
import { readDue } from '@/lib/today/attention';
import { attentionRows, NOTHING_DUE, type Due } from '@/lib/today/rows';
import { answerLocally } from './answerLocally';

freshFarm();
process.env.TZ = 'Europe/London';
const TODAY = '2027-03-31';
beforeEach(() => {
  // Only Date is faked: timers run on, so that awaited work in the store can still finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime(`${TODAY}T12:00:00Z`);
  return () => vi.useRealTimers();
});

const answerTo = async (question: string) => (await answerLocally(question))?.text ?? null;
/**
 * Without other details a treatment is of today and has no withdrawal, so each call below names
 * just what matters to its answer.
 */
const treat = (given: Partial<TreatmentEntry>) =>
  recordTreatment({ animals: [], product: 'Draxxin', batch: 'B1', treatedAt: TODAY, withdrawalDays: 0, ...given });
/**
 * Ids and tags count from 0, as those of the herd in busyFarm do: one(1) is its second animal, the
 * bull born on 5 December 2025.
 */
const one = (id: number) => [{ id: `${id}`, tag: `UK${id}` }];

/** Something of everything that the answers tell of. */
async function busyFarm() {
  // With a passport applied for, no birth waits to be told to BCMS, and the two movements below
  // are all that is owed.
  const known = { passportAppliedAt: '2020-01-01', sex: 'male', breed: 'Limousin' } as const;
  // On 31 March the steer, UK0, is ten days short of 30 months (10 April). Of the bulls, UK1
  // reaches 16 months on 5 April and UK2 did so on 20 March. The other seven have no birth date
  // here and appear in no age deadline.
  await keepAnimals(
    { ...known, dob: '2024-10-10', maleType: 'steer' },
    { ...known, dob: '2025-12-05', maleType: 'bull' },
    { ...known, dob: '2025-11-20', maleType: 'bull' },
    ...Array.from({ length: 7 }, () => known),
  );
  await treat({ animals: one(1), withdrawalDays: 9 });
  // A second medicine on UK1 that clears sooner than the first: the animal must be counted once,
  // with the later day.
  await treat({ animals: one(1), withdrawalDays: 4, product: 'Metacam' });
  // Milk alone: with 0 days for meat, UK4 belongs in the milk sentence and not among the 45.
  await treat({ animals: one(4), withdrawalDays: 0, withdrawalMilkDays: 3 });
  await treat({
    animals: one(5),
    treatedAt: '2027-03-30',
    withdrawalDays: 1,
    withdrawalMilkDays: 3,
    product: 'Orbenin',
  });
  await treat({ animals: one(2), withdrawalDays: 31 });
  for (const id of [6, 8, 9]) await treat({ animals: one(id), withdrawalDays: 30 });
  // One record for 40 ewes: it adds 40 to the count but takes one place in the list.
  await treat({ flockDose: { group: 'Ewes', count: 40 }, species: 'sheep', withdrawalDays: 20, product: 'Dip' });
  // UK8 was treated above for 30 days, yet having left it is missing from the withdrawal answers.
  // Its move is due on 29 March, three days after it, and so overdue; that of UK7 is due on 2
  // April.
  await recordMovement({ animalId: '8', direction: 'off', place: 'Hawes', date: '2027-03-26' });
  await recordMovement({ animalId: '7', direction: 'off', place: 'Hawes', date: '2027-03-30' });
  for (const [worker, onDate, job] of [
    ['Billy', TODAY, ''],
    ['Ann', '2027-04-01', 'Silage'],
    ['Bob', '2027-04-01', ''],
  ] as const)
    await addRota({ worker, onDate, job });
  // 30 April is still within the next month and 1 May is not. The bill without an amount shows
  // that the answer then leaves the sum out.
  for (const [payee, dueDate, amount] of [
    ['Mill Vets', '2027-04-30', 1234.5],
    ['Feed Co', '2027-03-29', null],
    ['Too late', '2027-05-01', 10],
  ] as const)
    await addBill({ payee, dueDate, amount });
}

/**
 * Milk is clear from the day of treatment plus its days, without the extra day that meat has: UK5
 * from 30 March + 3 = 2 April, UK4 from 31 March + 3 = 3 April.
 */
const MILK =
  '2 animals still in milk withdrawal. UK5 (Orbenin) clear from 2027-04-02; UK4 (Draxxin) clear from 2027-04-03.';
/**
 * Meat is clear from the day after its last day: UK1 from 31 March + 9 + 1 = 10 April. The 45 are
 * UK1, UK2, UK5, UK6, UK9 and the 40 ewes. Five entries are listed, soonest first, so UK2, clear
 * on 2 May, becomes the "1 more".
 */
const WITHDRAWAL = `45 animals still in withdrawal. UK5 (Orbenin) clear from 2027-04-01; UK1 (Draxxin) clear from 2027-04-10; 40 ewes (Dip) clear from 2027-04-21; UK6 (Draxxin) clear from 2027-05-01; UK9 (Draxxin) clear from 2027-05-01, and 1 more. ${MILK}`;
/**
 * Without the ewes five entries are left, which just fit, so nothing is said of more.
 */
const OF_CATTLE = `5 animals still in withdrawal. UK5 (Orbenin) clear from 2027-04-01; UK1 (Draxxin) clear from 2027-04-10; UK6 (Draxxin) clear from 2027-05-01; UK9 (Draxxin) clear from 2027-05-01; UK2 (Draxxin) clear from 2027-05-02. ${MILK}`;
/**
 * The milk sentence is left out here, as both animals in it are cattle.
 */
const OF_SHEEP = '40 animals still in withdrawal. 40 ewes (Dip) clear from 2027-04-21.';
const BCMS =
  "2 things still to tell BCMS, and 1 of them already past the deadline. Soonest is UK8, due 2027-03-29. They're all on the Tell BCMS page.";
/**
 * Each age limit is told by itself, and what is past apart from what is to come, each with its
 * first day.
 */
const DEADLINES =
  '1 beast coming up to 30 months, first on 2027-04-10. 1 bull past 16 months, first on 2027-03-20. 1 bull coming up to 16 months, first on 2027-04-05. Book the abattoir before the spec penalty.';
const ROTA = 'Today: Billy.';
const ROTA_TOMORROW = 'Tomorrow: Ann (Silage), Bob.';
const BILLS =
  '2 bills due in the next month, 1 of them already overdue. Oldest is Feed Co on 2027-03-29. Next is Mill Vets for £1234.50 on 2027-04-30.';

/**
 * Each key is the whole answer expected to the questions under it. A question about deadlines in
 * general gets a further sentence, since bills and reports are running too; one that speaks of
 * ages or the spec doesn't.
 */
const ASKED: Record<string, string[]> = {
  [WITHDRAWAL]: [
    "What's in withdrawal right now?",
    ' what’s   in\nWITHDRAWAL ',
    'whats in withdrawal',
    'Anything still withheld?',
    'owt in withdrawal?',
    'We got anything in withdrawal?',
    'Tovo, can you tell me if anything’s still in withdrawal',
    'How many animals are in withdrawal at the moment?',
    'Who’s in withdrawal today?',
    'Is everything clear of withdrawal?',
    'Any withdrawals?',
    'check whats coming out of withdrawl next',
  ],
  [OF_CATTLE]: ['Any beasts in withdrawal?', 'How many cattle are in withdrawal?'],
  [OF_SHEEP]: ['Any sheep in withdrawal?'],
  [MILK]: ['Any milk in withdrawal?', 'Whose milk is withheld?'],
  [BCMS]: [
    'Do I owe BCMS anything?',
    'What have I still to report?',
    'Has everything been reported to BCMS?',
    'Have we reported to BCMS?',
    'What’s outstanding with BCMS?',
    'Am I up to date with BCMS?',
    'Any movements to report?',
  ],
  [`${DEADLINES} Other deadlines are running too.`]: ['Any deadlines coming up?', 'Am I past any deadlines?'],
  [DEADLINES]: [
    'Any age deadlines coming up?',
    'How many cattle over thirty months?',
    'Is anything going out of spec?',
    'Which cattle are near 30 months?',
    'Any bulls coming up to 16-months?',
  ],
  [ROTA]: ["Who's on?", 'who’s on today', 'What’s the rota?'],
  [ROTA_TOMORROW]: [
    'Who’s on tomorrow?',
    'Show me tomorrow’s rota',
    'Whose on tomorrow?',
    'Who’s working tomorrow?',
    "Who's on the rota tomorrow morning?",
  ],
  [BILLS]: [
    'How many bills are due?',
    'What bills do I owe?',
    'When’s my next bill due?',
    'Any bills in the next month?',
    'Any unpaid bills?',
  ],
};

test.each(Object.entries(ASKED))('%s', async (answer, questions) => {
  await busyFarm();
  // The question is compared along with its answer so that a failure shows which one it was.
  for (const question of questions) expect([question, await answerTo(question)]).toEqual([question, answer]);
});

// The farm is the busy one, so null comes from the wording and not from a lack of records. Many
// differ by little from a question that is answered: "Any withdrawals?" is, "What's the
// withdrawal?" isn't. A text for one of these would answer something that wasn't asked.
test.each([
  'What’s the withdrawal?', // on a medicine spoken of before
  'What’s the withdrawal on Closamectin?',
  'How long is the withdrawal period?',
  'Is she still in withdrawal?',
  'Is 0412 in withdrawal?',
  'Any heifers in withdrawal?',
  'Which are clear of withdrawal?', // a list of those that aren't may be taken for the answer
  'How many have we clear of withdrawal?',
  'What’s the withdrawals for cattle?',
  'Which animals have no withdrawals?',
  'I’ve got cattle in withdrawal',
  'What’s in withdrawal? How many cattle have I got?',
  'What’s in withdrawal and how many cattle have I got?',
  'Anything in withdrawal in the top field?',
  'What was in withdrawal yesterday?',
  'Are we clear of TB?',
  'What’s BCMS?',
  'What do I owe?',
  'What am I owed?',
  'How many reports do I owe BCMS?',
  'How do I report to BCMS?',
  'Do I need to tell BCMS?', // of what was spoken of before
  'Have I got to report to BCMS?',
  'What have I told BCMS?',
  'Can you tell BCMS?',
  'How to tell BCMS?',
  'I have movements to report',
  'What’s the deadline?',
  'Is 30 months too old?',
  'How old is too old?',
  'How many cattle up to 30 months?',
  'When’s the VAT deadline?',
  'Any deadlines this week?',
  'Who is on the rota?',
  'Is Billy on the rota tomorrow?',
  'Who’s on the rota on Friday?',
  'Who’s on today and tomorrow?',
  'Is Bill here?',
  'What do I owe Mill Vets?',
  'Any bills due this week?',
  'What bills are paid?',
  'Any bills to check?',
  'Remind me to pay the bills',
  'Are we owed any bills?',
  'Who has unpaid bills?',
  'What did I spend this month?',
  ' ',
])('%s is left to the service host', async (question) => {
  await busyFarm();
  expect(await answerTo(question)).toBeNull();
});

test('a word that may be a name, a day or a place leaves every question to the service host', async () => {
  await busyFarm();
  const words = [
    'Closamectin',
    'Billy’s',
    'Müller',
    '0412',
    'heifers',
    'yesterday',
    'last year',
    'next week',
    'on Friday',
    'in the shed',
  ];
  // Takes the questions that were answered above, so one added there is tried here with every word
  // too.
  for (const question of Object.values(ASKED).flat())
    for (const word of words) {
      // The word goes before the question mark: "Any unpaid bills?" becomes "Any unpaid bills
      // yesterday?". It needn't make sense, as one word that isn't understood must be enough for
      // null.
      const asked = `${question.replace('?', '')} ${word}?`;
      expect([asked, await answerTo(asked)]).toEqual([asked, null]);
    }
});

test('the figures are those that Home has', async () => {
  await busyFarm();
  let due: Due = NOTHING_DUE;
  // The news comes in parts, each laid over what is known so far, starting from nothing due.
  await readDue((news) => void (due = { ...due, ...news }));
  const rows = attentionRows(due, TODAY).map(({ lead, text = '', more = [] }) => [lead + text, ...more].join(' · '));
  // Home splits what the answer adds up: 5 cattle and 40 ewes here are the 45 there. Rows that
  // Home has besides these don't matter.
  expect(rows).toEqual(
    expect.arrayContaining([
      expect.stringContaining('5 cattle in withdrawal'),
      expect.stringContaining('40 ewes — in withdrawal, clear on 21 Apr.'),
      expect.stringContaining('2 cows — milk out of the tank, first clears 02/04/2027'),
      expect.stringContaining('2 to tell BCMS — 1 already overdue'),
      'UK0 — 30 months on 10 Apr. Book the abattoir.',
      '1 bull past 16 months · 1 bull coming up to 16 months',
      'Feed Co — bill OVERDUE since 29/03/2027',
    ]),
  );
});

/**
 * On a farm without records a kind such as fat lambs can be answered too: where nothing at all is
 * in withdrawal, none of them is. On the busy farm the same sort of question, about heifers, gives
 * null.
 */
const NOTHING: [string, string][] = [
  ['Anything in withdrawal?', 'Nothing in withdrawal. All clear.'],
  ['Any fat lambs in withdrawal?', 'Nothing in withdrawal. All clear.'],
  ['Do I owe BCMS anything?', 'Nothing owed to BCMS. Every cattle movement and death is reported.'],
  ['Any deadlines?', 'Nothing near an age deadline. No 30-month or 16-month clocks running.'],
  ['Who’s on?', 'Nobody down on the rota for today.'],
  ['Any bills due?', 'No bills due in the next month.'],
];

test.each(NOTHING)('%s %s', async (question, answer) => expect(await answerTo(question)).toBe(answer));

describe('nothing is called clear or paid that may not be', () => {
  test('milk alone, and meat alone', async () => {
    // 20 March + 12 days makes the milk clear on 1 April.
    await treat({ animals: one(1), treatedAt: '2027-03-20', withdrawalMilkDays: 12 });
    const milk = '1 animal still in milk withdrawal. UK1 (Draxxin) clear from 2027-04-01.';
    expect(await answerTo('What’s in withdrawal?')).toBe(milk);
    // 20 March + 11 days + 1 makes the meat clear on 1 April as well, so one step of the clock
    // ends both.
    await treat({ animals: one(2), treatedAt: '2027-03-20', withdrawalDays: 11 });
    const meat = '1 animal still in withdrawal. UK2 (Draxxin) clear from 2027-04-01.';
    expect(await answerTo('Any cattle in withdrawal?')).toBe(`${meat} ${milk}`);
    vi.setSystemTime('2027-04-01T12:00:00Z');
    expect(await answerTo('What’s in withdrawal?')).toBe('Nothing in withdrawal. All clear.');
    await treat({ animals: one(2), treatedAt: '2027-04-01', withdrawalDays: 3 });
    // Only the meat of UK2 is in withdrawal now. Asked about milk or sheep, the phone gives no
    // answer, rather than say that nothing is.
    for (const other of ['milk', 'sheep']) expect(await answerTo(`Any ${other} in withdrawal?`)).toBeNull();
  });

  test('BCMS waits for births and passports too', async () => {
    const { id } = await born('UK7', { dob: '2027-03-10' });
    const all = 'Every cattle movement and death is reported.';
    expect(await answerTo('Do I owe BCMS anything?')).toBe(
      `${all} 1 calf birth not told to BCMS, first due 2027-04-06.`,
    );
    // This settles the birth. The death that follows leaves two things to do: to report it, and to
    // post the passport back.
    await markPassportApplied(id);
    await recordDeath({ animalId: id, date: '2027-03-30' });
    await markManyReported((await reportsDue()).map((report) => report.id));
    // The same date as above for another reason: 6 April was 27 days after the birth, and is seven
    // days after the death.
    expect(await answerTo('Do I owe BCMS anything?')).toBe(`${all} 1 passport to post back, first due 2027-04-06.`);
    for (const { reportId } of await passportsToReturn()) await markPassportReturned(reportId);
    expect(await answerTo('Do I owe BCMS anything?')).toBe(`Nothing owed to BCMS. ${all}`);
  });

  test('sheep that were sold are reported elsewhere, and the phone doesn’t know whether', async () => {
    await keepAnimals({ id: 'ewe', species: 'sheep' });
    await recordMovement({ animalId: 'ewe', direction: 'off', place: 'Hawes', date: '2027-03-24' });
    // Neither question names BCMS, so the ewe's move may be meant. The one below does name it, and
    // the answer speaks of cattle alone.
    for (const question of ['Any movements to report?', 'What do I need to report?'])
      expect([question, await answerTo(question)]).toEqual([question, null]);
    expect(await answerTo('Do I owe BCMS anything?')).toMatch('Every cattle movement');
  });

  test('where no age is near, other deadlines may be meant', async () => {
    // An overdue bill is a deadline too. Without it the same question gets "Nothing near an age
    // deadline", as on the empty farm.
    await addBill({ payee: 'Mill Vets', dueDate: '2027-03-20' });
    expect(await answerTo('Any deadlines?')).toBeNull();
    expect(await answerTo('Anything near 30 months?')).toMatch(/^Nothing near an age deadline/);
  });

  test('a beast past its age isn’t coming up to it', async () => {
    // 30 months from 1 September 2024 was 1 March 2027. With nothing still to come, the answer
    // also drops the words about the spec penalty.
    await keepAnimals({ dob: '2024-09-01', passportAppliedAt: '2024-09-10', sex: 'male', maleType: 'steer' });
    expect(await answerTo('Any deadlines?')).toBe('1 beast past 30 months, first on 2027-03-01. Book the abattoir.');
  });

  test('a bill that is overdue isn’t the next', async () => {
    await addBill({ payee: 'Feed Co', amount: 50, dueDate: '2027-03-20' });
    // There is no "Next is" sentence, as the one bill there is has already been told as the
    // oldest.
    expect(await answerTo('Any bills due?')).toBe('1 bill overdue. Oldest is Feed Co for £50.00 on 2027-03-20.');
  });

  // The first two may be due within the month, and the phone can't tell, so it gives null. The
  // last two surely aren't, so it can say that there are none.
  test.each([
    ['nobody has checked yet', { dueDate: '2027-04-02', confirmed: 0 }, null],
    ['has no day', { dueDate: 'end of month' }, null],
    ['is due later', { dueDate: '2027-05-01' }, 'No bills due in the next month.'],
    ['is paid', { dueDate: '2027-04-02', paid: 1 }, 'No bills due in the next month.'],
  ])('a bill that %s', async (_, bill, answer) => {
    const id = await addBill({ payee: 'Mill Vets', dueDate: bill.dueDate });
    // Written straight to the row, since the entry above is given just a payee and a day.
    await save((db) => update(db, 'bills', id, bill));
    expect(await answerTo('Any bills due?')).toBe(answer);
  });
});

test('today is the farmer’s own day, also in the first hour of a summer’s', async () => {
  await addRota({ worker: 'Ann', onDate: '2027-05-01' });
  // 23:30 UTC on 30 April is 00:30 on 1 May in London, so a day taken from UTC would miss Ann.
  vi.setSystemTime('2027-04-30T23:30:00Z');
  expect(await answerTo('Who’s on today?')).toBe('Today: Ann.');
});
