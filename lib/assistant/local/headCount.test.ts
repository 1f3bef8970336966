import { beforeEach, expect, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { fitting, isHere } from '@/lib/herd/register/register';
import { herdCounts, listAnimals, type AnimalRecord } from '@/lib/store/herd/animals';
import { setFlockGroup } from '@/lib/store/herd/flock';
import { KINDS } from '@/lib/store/herd/kinds';
import { answerLocally } from './answerLocally';

freshFarm();
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-05-31T12:00') }));

const bull = { sex: 'male', maleType: 'bull' } as const;
const steer = { sex: 'male', maleType: 'steer' } as const;
const cow = { sex: 'female', femaleType: 'cow' } as const;
const heifer = { sex: 'female', femaleType: 'heifer' } as const;

const HERD: Partial<AnimalRecord>[] = [
  { ...bull, breed: 'AA', groupName: 'Breeding', dob: '2024-11-30' }, // 30 months today
  { ...steer, breed: 'Aberdeen Angus X', groupName: 'Finishers', dob: '2024-12-01' },
  { ...steer, breed: 'lim x', groupName: 'Finishers', dob: '2026-05-31' }, // a year today
  { ...cow, breed: 'brbx', groupName: 'Breeding' },
  { ...cow, breed: 'Hereford', groupName: 'Breeding', dob: '2020-01-01' },
  { ...heifer, breed: 'BB', groupName: 'Calf' },
  { sex: 'male', breed: 'HOL', groupName: 'Calf' },
  { sex: 'female', maleType: 'steer', breed: 'Sussex', groupName: 'Youngstock' }, // its sex was put right later
  { groupName: 'Store cattle' },
  { ...cow, breed: 'AA', status: 'moved_off' },
];

const answersTo = async (questions: readonly string[]) => {
  const answers: Record<string, string | undefined> = {};
  for (const question of questions) answers[question] = (await answerLocally(question))?.text;
  return answers;
};

test('counts the cattle that a question names', async () => {
  await keepAnimals(...HERD);
  const unmarked = '— not counted. Mark them on the Livestock page.';
  const blues = 'British and Belgian Blue counted together — they both get called Blues.';
  const answers = {
    'how many animals?': '9 cattle on the farm.',
    'how much stock have i got left on the farm, please?': '9 cattle on the farm.',
    'how many finishers have i got?': '2 finishers on the farm.',
    "count the calves we've got": '2 calves on the farm.',
    'how many bullocks?': `2 steers on the farm. 1 male not yet marked bull or steer ${unmarked}`,
    'how many cows?': `2 cows on the farm. 1 female not yet marked cow or heifer ${unmarked}`,
    'how many heifer calves over 2 years old?': `None. No heifers calves over 2 years old on the farm at the moment. 1 female not yet marked cow or heifer ${unmarked}`,
    'how many blue cows?': `1 cows Blues on the farm. ${blues} Crosses included.`,
    'can you tell me how many young stock we’ve got': '1 youngstock on the farm.',
    'how many herefords': '1 Hereford on the farm.',
    'how many limos': '1 Limousin on the farm. Crosses included.',
    'how many female breeding hereford': '1 female breeding stock Hereford on the farm.',
    'how many male cattle?': '4 male cattle on the farm.',
    'how many cattle female and male?': '9 cattle on the farm: 4 female, 4 male. 1 with no sex recorded.',
    'how many cattle over 30 months?': '2 cattle over 30 months old on the farm.',
    'how many beasts over 1 year old?': '4 cattle over 1 years old on the farm.',
    'how many sheep?': 'None. No sheep on the farm at the moment.',
  };
  expect(await answersTo(Object.keys(answers))).toEqual(answers);
});

test('leaves to the service host what it may mistake', async () => {
  await keepAnimals(...HERD);
  const left = [
    'cattle over 30 months',
    'how many?',
    'how many breeding?',
    'how many hoggs?',
    'how many reports do i owe bcms?',
    'how many cattle in the top field?',
    'how many cattle in the bull yard?',
    'how many cattle over 12 months over 24 months?',
    'how many heifers and bulls?',
    'how many steers & calves?',
    'how many steers, finishers?',
    'how many cows and calves?',
    'how many calves have the cows got?',
    'how many calves has the bull got?',
    'how many heifers have calves?',
    'does a calf count?',
    'how many cattle and sheep?',
    'how many store lambs?',
    'how many highland ewes?',
    'how many of my sheep are lambs?',
    'how many lambs have the ewes got?',
    'how many ewes in lamb?',
    'how many female bulls?',
    'how many stock bulls?',
    "what's the number of the bull?",
    'how many in-calf heifers?',
    'how many heifers are in calf?',
    'how many calves today?',
    'how many calves did we get today?',
    'how many cattle got in today?',
    'how many cattle have we just got?',
    'how many calves do we get?',
    'how many cattle have we finished?',
    'how many ewes lamb today?',
    'how many cattle have i got? how many over 2 years old?',
    'how many cattle have left?',
    'how many cattle left the farm today?',
  ];
  expect(Object.values(await answersTo(left)).filter(Boolean)).toEqual([]);
});

test.each(['Angus', 'char x', 'HO', 'Black Angus'])('a breed written down as %s may be any', async (breed) => {
  await keepAnimals({ ...bull, breed: 'AA' }, { ...steer, breed });
  expect(await answersTo(['how many angus bulls?', 'how many angus?'])).toEqual({
    'how many angus bulls?': '1 bulls Aberdeen Angus on the farm.',
    'how many angus?': undefined,
  });
});

test('sheep are those tagged one by one and those kept by head count, of which less is known', async () => {
  const questions = ['how many sheep?', 'how many ewes and lambs?', 'how many female sheep?', 'how many animals?'];
  const answers = async () => Object.values(await answersTo(questions));
  await keepAnimals({ species: 'sheep', sex: 'female' }, { species: 'sheep', sex: 'male' });
  const tagged = '2 sheep on the farm.';
  expect(await answers()).toEqual([tagged, tagged, '1 female sheep on the farm.', tagged]);
  await setFlockGroup('Cull ewes', 40);
  const all = `${(await herdCounts()).sheep} sheep on the farm.`;
  expect(await answers()).toEqual([all, all, undefined, all]);
  await keepAnimals({ id: 'cow' });
  expect(await answers()).toEqual([all, all, undefined, '1 cattle on the farm.']);
});

test('counts whom the register lists for the same words, and nobody whom one of them excludes', async () => {
  await keepAnimals(...HERD);
  const here = (await listAnimals()).filter(isHere);
  const groups = {
    '': null,
    calf: 'Calf',
    youngstock: 'Youngstock',
    store: 'Store cattle',
    fat: 'Finishers',
    breeding: 'Breeding',
  };
  const breeds = { '': /^/, angus: /^AA|Angus/, blue: /^(BB|BRB)/i };
  const wrong: string[] = [];
  for (const word of ['', 'male', 'female', 'bull', 'steer', 'cow', 'heifer'])
    for (const [groupWord, group] of Object.entries(groups))
      for (const [breedWord, breed] of Object.entries(breeds))
        for (const age of ['', 'over 12 months']) {
          if (word === 'cow' && group === 'Calf') continue;
          const kind = KINDS.find(({ key }) => key === word)?.key ?? null;
          const fits = fitting(here, { filters: { group, kind, breed: null } }).filter(
            (one) =>
              (!word || !!kind || one.sex === word) &&
              breed.test(one.breed ?? '') &&
              (!age || (one.dob && one.dob <= '2026-05-31')),
          );
          const question = `how many ${breedWord} ${word} ${groupWord} cattle ${age}`;
          const text = (await answerLocally(question))?.text ?? '';
          if (!text.startsWith(fits.length ? `${fits.length} ` : 'None.')) wrong.push(`${question}: ${text}`);
        }
  expect(wrong).toEqual([]);
});
