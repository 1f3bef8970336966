import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { tagBox } from '@/lib/herd/tags/tagBox';
import { takeReading, takeTag } from './fromScales';
import { woken } from './onScales';
import { begin, endSession, find, newSession, passOver, select, sinceLast, takeOff, type Session } from './session';
import { addTyped, returnInTag, isWandsReturn, missing, typeKilos, typeTag } from './typing';

const A = animal({ id: 'a', tag: 'UK 349217 100124' });
const B = animal({ id: 'b', tag: 'UK349217110124' });
const C = animal({ id: 'c', tag: 'UK349217200555' });
const herd = { animals: [A, B, C, animal({ id: 'calf', tag: '' })], whole: true };
const fresh = begin(newSession('2026-06-01', herd));

const current = ({ animal: now, choices, notice }: Session) =>
  now?.id ?? (choices.length ? `${choices.map(({ id }) => id).join()}: ${notice}` : notice);
const list = ({ weighed }: Session) => weighed.map(({ animalId, kg }) => `${animalId} ${kg}`);

test.each([
  ['00124', 'a'],
  ['124', 'a,b: 2 end in 124 — which one?'],
  ['12', "12 isn't on your farm"],
  ['49217100124', "49217100124 isn't on your farm"],
  ['uk 3492 1711 0124', 'b'],
  ['826 349217110124', 'b'],
  [' UK1 ', "UK1 isn't on your farm"],
  [' - ', ''],
])('"%s" finds %s', (text, expected) => {
  expect(current(find(fresh, text))).toBe(expected);
});

test('nobody says that an animal isn’t on the farm while not all of them could be read', () => {
  const part = { ...fresh, herd: { animals: [A], whole: false } };
  expect(current(find(part, '00555'))).toMatch(/isn't found yet: not all your animals have loaded/);
  expect(current(takeTag(part, C.tag))).toMatch(/isn't found yet/);
});

/** What a wand types, key by key, 5 ms apart; Return follows. */
const keys = (session: Session, read: string, from: number) =>
  [...read].reduce((now, key, i) => typeTag(now, now.tag.text + key, from + 5 * i), session);

test('the wand selects without a key press, also into a box that still shows the last tag', () => {
  const first = keys(fresh, '826349217100124', 0);
  expect([current(first), first.tag.text]).toEqual(['a', A.tag]);
  expect(current(returnInTag(first))).toBe('a');
  const begun = typeTag(first, `${A.tag}8`, 5000);
  expect(begun.animal).toBeNull(); // whoever stands on the scales now, it isn't the last one
  expect(current(keys(first, '826349217200555', 5000))).toBe('c');
  expect(current(keys(first, '826349217999999', 5000))).toBe("UK349217999999 isn't on your farm");
});

test('typed digits are looked for only when the box is left; a changed tag is no longer its animal’s', () => {
  const typed = keys(fresh, '00124', 0);
  expect(current(typed)).toBe('');
  expect(current(returnInTag(typed))).toBe('a');
  expect(typeTag(returnInTag(typed), A.tag.slice(0, -1), 9000).animal).toBeNull();
});

/** The same into the kilos box. */
const kiloKeys = (session: Session, read: string, from: number) =>
  [...read].reduce((now, key, i) => typeKilos(now, now.kilos.text + key, from + 5 * i), session);

test.each(['826 349217200555', '826349217200555'])('%s, typed by the wand into the kilos box, is a tag', (read) => {
  const next = kiloKeys(select(fresh, A), read, 0);
  expect([current(next), next.kilos.text, list(next), isWandsReturn(next)]).toEqual(['c', '', [], true]);
  expect(isWandsReturn(typeKilos(next, '4', 5000))).toBe(false);
  expect(isWandsReturn(returnInTag(next))).toBe(false);

  // Kilos that were typed before the tag are for the animal selected by then, or else for this one.
  const after = (session: Session) => kiloKeys(typeKilos(session, '452', 0), read, 5000);
  const lost = `The 452 kg of ${A.tag} isn't on the list.`;
  expect(after(select(fresh, A))).toMatchObject({ animal: C, kilos: { text: '' }, notice: lost });
  expect(keys(typeKilos(select(fresh, A), '452', 0), read, 5000)).toMatchObject({ animal: C, notice: lost });
  for (const session of [fresh, select(fresh, C)]) expect(list(addTyped(after(session), 6000))).toEqual(['c 452']);
  expect(missing(typeKilos(select(fresh, A), `452${read}`, 0))?.[0]).toBe('How heavy?');
});

test.each([
  ['0', null],
  ['-5', null],
  ['2000.5', null],
  ['', null],
  ['heavy', null],
  ['826 34921', null],
  ['2000', 2000],
  ['0.5', 0.5],
  ['452,5', 452.5],
  ['1,150', 1150],
  ['452 kg', 452],
])('"%s" typed adds %s', (kilos, kg) => {
  const typed = { ...select(fresh, A), kilos: tagBox(kilos) };
  expect(missing(typed)?.[0]).toBe(kg === null ? 'How heavy?' : undefined);
  expect(addTyped(typed, 0).weighed.map((entry) => entry.kg)).toEqual(kg === null ? [] : [kg]);
  expect(missing({ ...fresh, kilos: tagBox(kilos) })?.[0]).toBe('Which animal?');
});

test('an animal stands on the list once, with its newest weight, at the top', () => {
  const weigh = (session: Session, who: typeof A, kilos: string) =>
    addTyped({ ...select(session, who), kilos: tagBox(kilos) }, 0);
  const both = weigh(weigh(fresh, A, '400'), B, '410');
  expect([list(both), both.notice, both.animal, both.tag.text, both.kilos.text]).toEqual([
    ['b 410', 'a 400'],
    '',
    null,
    '',
    '',
  ]);
  const again = weigh(both, A, '405');
  expect([list(again), again.notice]).toEqual([
    ['a 405', 'b 410'],
    'UK 349217 100124 weighed again — the new weight replaces the first.',
  ]);
  expect(list(takeOff(again, 'a'))).toEqual(['b 410']);
  expect(list(takeOff({ ...again, saving: true }, 'a'))).toHaveLength(2);
  expect(endSession(again)).toMatchObject({ started: false, day: '2026-06-01', weighed: [] });
});

type Event = [at: number, what: string | number | Link | Session['animal'], steady?: boolean | 'tag'];
type Link = { scales: string };
const LINK: Link = { scales: 'These' };

/** Plays what happens, by the second: a tag that the scales send, a weight, an animal selected, or a link to these or other scales. */
const play = (events: Event[], from = fresh) =>
  events.reduce((session, [second, what, steady = true]) => {
    const at = second * 1000;
    if (typeof what === 'string') return takeTag(session, what);
    if (typeof what === 'object')
      return 'scales' in what!
        ? { ...session, scales: woken(session.scales, at, what.scales) }
        : select(session, what!);
    const how = steady === 'tag' ? 'recorded with the tag' : 'text';
    return takeReading(session, { kg: what, steady: !!steady, how }, at);
  }, from);

const A_WEIGHED: Event[] = [
  [0, A],
  [1, 440, false],
  [2, 450],
];

const EMPTIED: Event[] = [[-1, 0, false]];

test.each<[string, Event[], string[]]>([
  ['each selection takes one steady weight', [...A_WEIGHED, [2.1, 450]], ['a 450']],
  ['without an animal none is taken', [[1, 450]], []],
  [
    'nor one too heavy for any animal',
    [
      [0, A],
      [1, 3000],
    ],
    [],
  ],
  ['the last animal’s weight isn’t the next one’s', [...A_WEIGHED, [3, B], [3.1, 450]], ['a 450']],
  ['nor when that animal shifts', [...A_WEIGHED, [3, B], [4, 445, false], [6, 445]], ['a 450']],
  ['nor at half of it', [...A_WEIGHED, [3, B], [4, 225, false], [6, 460]], ['a 450']],
  ['once it has left, the next one’s counts', [...A_WEIGHED, [3, B], [4, 200, false], [6, 460]], ['b 460', 'a 450']],
  ['as it does after a silence', [...A_WEIGHED, [3, B], [7, 460]], ['b 460', 'a 450']],
  [
    'but not where the scales send noughts when they are empty: then only the link was silent',
    [[-2, LINK], [-1, 0, false], ...A_WEIGHED, [2.5, LINK], [3, B], [9, 450]],
    ['a 450'],
  ],
  [
    'which is found out anew for other scales',
    [[-1, 0, false], ...A_WEIGHED, [2.5, LINK], [3, B], [9, 460]],
    ['b 460', 'a 450'],
  ],
  ['a lost link is no silence', [...A_WEIGHED, [3, B], [9, LINK], [9.1, 450]], ['a 450']],
  ['the same animal may be weighed again at once', [...A_WEIGHED, [3, A], [3.1, 452]], ['a 452']],
  [
    'a tag that the scales send selects its animal',
    [
      [0, 'UK349217100124'],
      [1, 450],
    ],
    ['a 450'],
  ],
  [
    'a weight recorded with a tag counts at once',
    [...A_WEIGHED, [3, B.tag], [3, 455, 'tag'], [4, C.tag], [4, 460, 'tag']],
    ['c 460', 'b 455', 'a 450'],
  ],
  [
    'but for no other animal than the tag’s',
    [
      [0, A],
      [1, 'UK349217999999'],
      [1, 455, 'tag'],
      [2, 455],
    ],
    [],
  ],
  [
    'nor does an animal that was read again on its way out get the next one’s',
    [...A_WEIGHED, [3, A.tag], [4, 0, false], [9, 460]],
    ['a 450'],
  ],
  [
    'a tag that is read behind an animal waits for that one’s weight',
    [...EMPTIED, [0, A.tag], [1, 440, false], [1.5, B.tag], [2, 450], [2.5, 450], [3, 0, false], [6, 460]],
    ['b 460', 'a 450'],
  ],
  [
    'also where that one isn’t on the farm',
    [...EMPTIED, [0, 'UK349217999999'], [1, 440, false], [1.5, B.tag], [2, 450], [3, 0, false], [6, 460]],
    ['b 460'],
  ],
  [
    'one that steps back keeps its turn',
    [...EMPTIED, [0, A.tag], [1, 240, false], [1.5, B.tag], [2, 0, false], [4, 450], [6, 0, false], [8, 460]],
    ['b 460', 'a 450'],
  ],
  [
    'one that ran over the scales doesn’t get the next one’s weight',
    [...EMPTIED, [0, A.tag], [1, 440, false], [2, 0, false], [4, 460]],
    [],
  ],
  ['nor does one whose tag was read as it left', [...EMPTIED, [1, 450], [2, 0, false], [3, A.tag], [4, 460]], []],
  [
    'nor one that was weighed and is read once more on its way',
    [...EMPTIED, ...A_WEIGHED, [3, 0, false], [3.5, A.tag], [5, 460]],
    ['a 450'],
  ],
  [
    'whichever is selected by then',
    [
      [0, B.tag],
      [1, A],
      [2, 455, 'tag'],
      [3, 455, 'tag'],
    ],
    ['b 455'],
  ],
])('%s', (_, events, expected) => {
  expect(list(play(events))).toEqual(expected);
});

test('of two that were read before either stepped on, the farmer says which it is; the other one is next', () => {
  const asked = play([...EMPTIED, [0, A.tag], [1, B.tag], [3, 450]]);
  expect([list(asked), current(asked)]).toEqual([[], 'a,b: Which one is on the scales?']);
  const answered: Event[] = [
    [4, A],
    [4.1, 450],
    [5, 0, false],
    [8, 460],
  ];
  expect(list(play(answered, asked))).toEqual(['b 460', 'a 450']);
  // Unanswered, they are asked about again: nobody knows which of them has gone.
  const again = play([...answered.slice(2), [8.1, 460]], asked);
  expect([list(again), current(again)]).toEqual([[], 'a,b: Which one is on the scales?']);
  const next: Event[] = [
    [9, B],
    [9.1, 460],
    [10, 0, false],
    [11, C.tag],
    [12, 470],
  ];
  expect(list(play(next, again))).toEqual(['c 470', 'b 460']);
});

test('where tags are read behind the scales, the next one’s isn’t taken for that of an animal whose own was missed', () => {
  const missed: Event[] = [
    [3, 0, false],
    [5, 460],
    [6, C.tag],
    [6.1, 460],
  ];
  // The reader has read nobody behind another yet: C's tag came late.
  expect(list(play([...EMPTIED, [0, A.tag], [2, 450], ...missed]))).toEqual(['c 460', 'a 450']);
  const behind = play([...EMPTIED, [0, A.tag], [1, 440, false], [1.5, B.tag], [2, 450], [3, 0, false], [4, 455]]);
  const asked = play(
    missed.map(([second, ...what]) => [second + 3, ...what]),
    behind,
  );
  expect([list(asked), current(asked)]).toEqual([['b 455', 'a 450'], 'c: Is it this one on the scales?']);
  // It wasn't. Now C steps on.
  const next = play(
    [
      [10, 0, false],
      [12, 470],
    ],
    asked,
  );
  expect(
    list(
      play(
        [
          [13, C],
          [13.1, 470],
        ],
        next,
      ),
    ),
  ).toEqual(['c 470', 'b 455', 'a 450']);
});

test('a wrong read is put right: the one that waits is the one on the scales', () => {
  const waiting = play([...EMPTIED, [0, A.tag], [1, 440, false], [1.5, B.tag]]);
  expect(waiting).toMatchObject({ animal: A, waiting: [B.tag] });
  expect(list(play([[2, 450]], passOver(waiting)))).toEqual(['b 450']);
  // But the one that was weighed has to leave first.
  const weighed = play(
    [
      [2, 450],
      [2.5, C.tag],
      [2.6, 450],
    ],
    waiting,
  );
  expect(weighed).toMatchObject({ animal: B, waiting: [C.tag] });
  expect(list(play([[3, 450]], passOver(weighed)))).toEqual(['a 450']);
});

test.each([
  ['the wand', (session: Session) => keys(session, '826349217200555', 5000)],
  ['hand', (session: Session) => returnInTag(typeTag(session, '00555', 5000))],
])('the next one, selected by %s, gets neither the weight of the last one nor the kilos typed for it', (_, next) => {
  const onScales = play([...EMPTIED, [0, A], [1, 440, false]]);
  const selected = next(typeKilos(onScales, '398', 1000));
  expect(selected).toMatchObject({
    animal: C,
    kilos: { text: '' },
    notice: `The 398 kg of ${A.tag} isn't on the list.`,
  });
  const held = play([[6, 450]], selected);
  expect([list(held), held.notice]).toEqual([[], expect.stringMatching(/^The last animal isn't off the scales yet/)]);
  expect(
    list(
      play(
        [
          [7, 0, false],
          [9, 460],
        ],
        held,
      ),
    ),
  ).toEqual(['c 460']);
});

test('kilos stay while no other animal was found, and those typed before any tag', () => {
  const typed = typeKilos(select(fresh, A), '398', 0);
  const slip = returnInTag(typeTag(typed, '999', 5000));
  expect(slip).toMatchObject({ animal: null, kilos: { text: '398' } });
  expect(returnInTag(typeTag(slip, '00124', 9000))).toMatchObject({ animal: A, kilos: { text: '398' } });
  expect(returnInTag(typeTag(slip, '00555', 9000))).toMatchObject({ animal: C, kilos: { text: '' } });
  expect(returnInTag(typeTag(typeKilos(fresh, '398', 0), '00555', 5000)).kilos.text).toBe('398');
});

test('why a weight isn’t taken is said until the scales are empty', () => {
  const waiting = play([...A_WEIGHED, [3, B], [3.1, 450]]);
  expect(waiting.notice).toMatch(/^The last animal isn't off the scales yet/);
  expect(play([[4, 0, false]], waiting)).toMatchObject({ notice: '', animal: B });
});

test.each([
  ['1000', 'a mistyped one'],
  ['455', 'a right one'],
])('after a weight typed as %s, %s, the scales still have to empty', (kilos) => {
  const typed = addTyped(
    {
      ...play([
        [0, A],
        [1, 452, false],
      ]),
      kilos: tagBox(kilos),
    },
    1500,
  );
  expect(
    list(
      play(
        [
          [2, B],
          [3, 452],
        ],
        typed,
      ),
    ),
  ).toEqual([`a ${kilos}`]);
  expect(
    list(
      play(
        [
          [2, B],
          [3, 0],
          [4, 460],
        ],
        typed,
      ),
    ),
  ).toEqual(['b 460', `a ${kilos}`]);
});

test('scales that hold up the next animal for want of a nought do so once', () => {
  const held = play([[-1, 0, false], ...A_WEIGHED, [3, B], [9, 460]]);
  expect(list(held)).toEqual(['a 450']);
  const typed = addTyped({ ...held, kilos: tagBox('460') }, 10_000);
  expect(
    list(
      play(
        [
          [11, C],
          [17, 470],
        ],
        typed,
      ),
    ),
  ).toEqual(['c 470', 'b 460', 'a 450']);
});

test('a tag that the scales send takes no kilos over from another animal, and leaves those of its own', () => {
  const typing = typeKilos(select(fresh, A), '45', 0);
  expect(takeTag(typing, A.tag)).toMatchObject({ animal: A, kilos: { text: '45' } });
  expect(takeTag(typing, B.tag)).toMatchObject({ animal: B, kilos: { text: '' } });
  expect(takeTag(typeKilos(fresh, '45', 0), B.tag)).toMatchObject({ animal: B, kilos: { text: '45' } });
});

test('of two animals with one tag the farmer says which', () => {
  const twins = { ...fresh, herd: { animals: [A, animal({ id: 'twin', tag: A.tag })], whole: true } };
  const asked = play(
    [
      [0, A.tag],
      [0, 450, 'tag'],
      [1, 450],
    ],
    twins,
  );
  expect([list(asked), asked.choices.length]).toEqual([[], 2]);
});

test('nothing counts before the start, nor while the weights are being saved', () => {
  const events: Event[] = [
    [0, A.tag],
    [1, 450],
  ];
  for (const session of [newSession('2026-06-01', herd), { ...fresh, saving: true }])
    expect(play(events, session)).toMatchObject({ animal: null, weighed: [] });
});

test('the gain is told since the last weighing, unless that came later', () => {
  const last = { date: '2026-05-01', kg: 400, days: null, gain: null, dlwg: null };
  expect(sinceLast(last, 431, '2026-06-01')).toBe('Last 400 kg · 1.00 kg/day');
  expect(sinceLast(last, 431, '2026-05-01')).toBe('Last 400 kg · —');
  expect(sinceLast(null, 431, '2026-05-01')).toBe('First weighing');
});
