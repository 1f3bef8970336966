import { expect, test } from 'vitest';
import { animal } from '@/dev/animals';
import { tagBox } from '@/lib/herd/tags/tagBox';
import { sayTagsRead, takeReading, takeTag } from './fromScales';
import { begin, endSession, find, newSession, select, sinceLast, takeOff, type Session } from './session';
import { addTyped, returnInTag, isWandsReturn, missing, typeKilos, typeTag } from './typing';

const A = animal({ id: 'a', tag: 'UK 349217 100124' });
const B = animal({ id: 'b', tag: 'UK349217110124' });
const C = animal({ id: 'c', tag: 'UK349217200555' });
const herd = { animals: [A, B, C, animal({ id: 'calf', tag: '' })], whole: true };
const fresh = begin({ ...newSession('2026-06-01', herd), tagsRead: 'on' as const });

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
  expect(current(takeTag(part, C.tag, 0))).toMatch(/isn't found yet/);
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
  for (const session of [fresh, select(fresh, C)]) expect(list(addTyped(after(session)))).toEqual(['c 452']);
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
  expect(addTyped(typed).weighed.map((entry) => entry.kg)).toEqual(kg === null ? [] : [kg]);
  expect(missing({ ...fresh, kilos: tagBox(kilos) })?.[0]).toBe('Which animal?');
});

test('an animal stands on the list once, with its newest weight, at the top', () => {
  const weigh = (session: Session, who: typeof A, kilos: string) =>
    addTyped({ ...select(session, who), kilos: tagBox(kilos) });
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

const STRANGER = 'UK349217999999';
const HERE = { a: A, b: B, c: C };

/**
 * Plays what happens, a second each: "a" is A's tag as the scales send it, "x" that of an animal from elsewhere, "A" is A
 * selected by hand, "450" a steady weight, "~440" one that moves, "=455" one recorded with the tag, and "…" a long silence.
 */
function play(events: string, from = fresh) {
  let at = 0;
  return events.split(' ').reduce((session, event) => {
    at += event === '…' ? 10_000 : 1000;
    const animal = HERE[event.toLowerCase() as keyof typeof HERE];
    if (event === '…') return session;
    if (animal && event < 'a') return select(session, animal);
    if (animal || event === 'x') return takeTag(session, animal?.tag ?? STRANGER, at);
    const how = event.startsWith('=') ? 'recorded with the tag' : 'text';
    return takeReading(session, { kg: Number(event.replace(/^\D/, '')), steady: !event.startsWith('~'), how }, at);
  }, from);
}

test.each([
  ['each selection takes one steady weight', '~440 A 450 450', ['a 450']],
  ['without an animal none is taken', '450', []],
  ['nor one too heavy for any animal', 'A 3000', []],
  ['the last animal’s weight isn’t the next one’s', '~440 A 450 B 450', ['a 450']],
  ['nor when that animal shifts', '~440 A 450 B ~445 445', ['a 450']],
  ['nor at half of it', '~440 A 450 B ~225 460', ['a 450']],
  ['once it has left, the next one’s counts', '~440 A 450 B ~200 460', ['b 460', 'a 450']],
  ['as it does after a silence', '~440 A 450 B … 460', ['b 460', 'a 450']],
  ['the same animal may be weighed again at once', '~440 A 450 A 452', ['a 452']],
  ['one that is read further behind doesn’t take it', '~440 a b 450 0 ~440 b 460', ['b 460', 'a 450']],
  ['nor where the first was read before, too', 'a ~440 a b 450 b 450 0 ~440 b 460', ['b 460', 'a 450']],
  ['nor where the first isn’t on the farm', '~440 x b 450 0 ~440 b 460', ['b 460']],
  ['one read as it walked off gives it up', '~300 ~140 a 0 ~440 450 b 450', ['b 450']],
  ['and so does one that ran over the scales', 'a ~440 0 ~440 450 B 450', ['b 450']],
  ['one that is read again on its way out keeps its own', '~440 a 450 0 a ~440 460 b 460', ['b 460', 'a 450']],
  ['a weight recorded with a tag counts at once', '~440 A 450 b =455 c =460', ['c 460', 'b 455', 'a 450']],
  ['also where the last one before had it until then', 'a ~440 0 ~440 450 b =450', ['b 450']],
  ['but for no other animal than the tag’s', 'A x =455 455', []],
  ['whichever is selected by then', 'b A =455 =455', ['b 455']],
])('where tags are read on the scales, %s', (_, events, expected) => {
  expect(list(play(events))).toEqual(expected);
});

const before: Session = { ...fresh, tagsRead: 'before' };

test.each([
  ['a weight is that of the last one read by then', '0 a ~440 b 450 450 0 ~440 c 460', ['b 460', 'a 450']],
  ['one whose tag was missed gets none, nor does the next one get it', '0 ~440 b 450 0 ~440 c 460', ['b 460']],
  ['one that is read again as it stands there holds up nobody', '0 a ~440 b 450 a 0 ~440 460', ['b 460', 'a 450']],
  ['nobody gets that of one that stepped on while the link was lost', '0 a ~440 b … 460 0 c ~440 470', ['c 470']],
])('where tags are read before the scales, %s', (_, events, expected) => {
  expect(list(play(events, before))).toEqual(expected);
});

test('until the farmer has said where tags are read no weight counts, and he may change it at any time', () => {
  const unasked = play('a ~440 450 =450', { ...fresh, tagsRead: null });
  expect(unasked).toMatchObject({ animal: A, weighed: [], unplaced: null });
  const answered = play('450 0 ~440 b 460 0', { ...unasked, tagsRead: 'on' });
  expect(list(answered)).toEqual(['b 460', 'a 450']);
  expect(list(play('c ~440 a 470', { ...answered, tagsRead: 'before' }))).toEqual(['c 470', 'b 460', 'a 450']);
});

test('a wrong answer is put right for whoever stands there, and those weighed before are to be checked', () => {
  const wrong = play('0 a ~440 450 0 ~440 b 460', before);
  expect(list(wrong)).toEqual(['a 450']);
  const right = sayTagsRead(wrong, 'on');
  expect(right.notice).toMatch(/^Check those weighed so far/);
  expect(list(play('=460 0 ~440 c 470', right))).toEqual(['c 470', 'b 460', 'a 450']);
  expect(sayTagsRead(right, 'on')).toBe(right);
  expect(sayTagsRead({ ...fresh, tagsRead: null }, 'on').notice).toBe('');
});

test.each([
  ['on', '~440 450'],
  ['before', '~440 a 450'],
  ['before', '~440 x 450'],
  ['on', 'x =450'],
] as const)('with tags read %s the scales, the weight that nobody got in "%s" is told', (tagsRead, events) => {
  const session = play(events, { ...fresh, tagsRead });
  expect([list(session), session.unplaced]).toEqual([[], 450]);
  expect(play('~200 0 ~440', session).unplaced).toBe(450); // also once it has left
  expect(addTyped({ ...select(session, C), kilos: tagBox('450') })).toMatchObject({
    weighed: [{ animalId: 'c', kg: 450 }],
    unplaced: null,
  });
});

test('the next one doesn’t get the kilos typed for the last', () => {
  const typed = typeKilos(play('~440 A'), '398', 1000);
  for (const next of [keys(typed, '826349217200555', 5000), returnInTag(typeTag(typed, '00555', 5000))])
    expect(next).toMatchObject({ animal: C, kilos: { text: '' }, notice: `The 398 kg of ${A.tag} isn't on the list.` });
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
  const waiting = play('~440 A 450 B 450');
  expect(waiting.notice).toMatch(/^This one is weighed once the scales have emptied/);
  expect(play('~0', waiting)).toMatchObject({ notice: '', animal: B });
});

test('a weight that leaves the list doesn’t do so without a word', () => {
  const moved = play('A 450 B 450');
  expect([list(moved), moved.notice]).toEqual([
    ['b 450'],
    `The 450 kg is ${B.tag}'s, and no longer on the list for ${A.tag}.`,
  ]);
});

test('after a weight typed for one on the scales they have to empty, too', () => {
  const typed = addTyped({ ...play('~440 A'), kilos: tagBox('1000') });
  expect(list(play('B 452', typed))).toEqual(['a 1000']);
  expect(list(play('B 452 0 460', typed))).toEqual(['b 460', 'a 1000']);
});

test('while kilos are typed for one animal, the scales weigh the others', () => {
  // C went without its weight. As it's typed in, B steps on, is read and weighed.
  const typing = typeKilos(play('C'), '39', 0);
  const on = play('~440 b', typing);
  expect(on).toMatchObject({ animal: C, kilos: { text: '39' } });
  expect(list(addTyped(typeKilos(play('460', on), '398', 9000)))).toEqual(['c 398', 'b 460']);
  expect(list(play('460', addTyped(typeKilos(on, '398', 9000))))).toEqual(['b 460', 'c 398']);
  // With a reader before the scales B waits meanwhile.
  const next = addTyped(typeKilos(play('~440 b 450', typeKilos(select(before, C), '39', 0)), '398', 9000));
  expect(next.animal).toBe(B);
  expect(list(play('450 0 ~440 460', next))).toEqual(['b 460', 'c 398']);
  // Kilos that were typed before any tag are for the one that is read then.
  expect(takeTag(typeKilos(fresh, '45', 0), B.tag, 0)).toMatchObject({ animal: B, kilos: { text: '45' } });
});

test('of two animals with one tag the farmer says which', () => {
  const twins = { ...fresh, herd: { animals: [A, animal({ id: 'twin', tag: A.tag })], whole: true } };
  const asked = play('a =450 450', twins);
  expect([list(asked), asked.choices.length, asked.unplaced]).toEqual([[], 2, 450]);
  expect(list(play('450', select(asked, A)))).toEqual(['a 450']);
});

test('nothing counts before the start, nor while the weights are being saved', () => {
  for (const session of [newSession('2026-06-01', herd), { ...fresh, saving: true }])
    expect(play('a 450', { ...session, tagsRead: 'on' })).toMatchObject({ animal: null, weighed: [] });
});

test('the gain is told since the last weighing, unless that came later', () => {
  const last = { date: '2026-05-01', kg: 400, days: null, gain: null, dlwg: null };
  expect(sinceLast(last, 431, '2026-06-01')).toBe('Last 400 kg · 1.00 kg/day');
  expect(sinceLast(last, 431, '2026-05-01')).toBe('Last 400 kg · —');
  expect(sinceLast(null, 431, '2026-05-01')).toBe('First weighing');
});
