import { expect, test } from 'vitest';
import type { AnimalRecord } from '@/lib/store/herd/animals';
import { parseSession } from './sessionFile';

const animal = (id: string, tag: string) => ({ id, tag }) as AnimalRecord;
const HERD = [
  animal('a', 'UK 341234 100643'),
  animal('b', 'UK341234200017'),
  animal('c', 'UK341234300017'),
  animal('d', 'UK341234400018'),
  animal('twin', 'UK341234400018'),
];

const TODAY = '2024-04-10';

/** Each weighing as "animal kilos day". */
function read(...lines: string[]) {
  const { rows, skipped } = parseSession(lines.join('\r\n'), HERD, TODAY);
  return [...rows.map(({ animal, tag, kg, date }) => `${animal?.id ?? tag} ${kg} ${date ?? '?'}`), skipped];
}

test.each<[string, string[], (string | number)[]]>([
  [
    'semicolons, decimal commas, a mark at the start',
    ['\uFEFFTag;Weight;Date', 'uk 3412 3420 0017;412,5;05/03/2024', '', 'UK341234100643;400;5.3.24 10:15'],
    ['b 412.5 2024-03-05', 'a 400 2024-03-05', 0],
  ],
  [
    'quoted cells',
    ['"Date","Group ""A"", pen","Weight (kg)","EID"', '2024-03-05T10:15,"x, y","412,5",826 341234200017'],
    ['b 412.5 2024-03-05', 0],
  ],
  [
    'no header: the electronic number, then the weight',
    ['826341234100643,398', '372000012345678,401.5', ',400', '826341234200017,'],
    ['a 398 ?', '372000012345678 401.5 ?', 2],
  ],
  [
    'the day and the time before the weight, and no header',
    ['826341234100643,12/03/2024,10:15:00,398', '826341234200017,12/03/2024,10:16:00,401.5'],
    ['a 398 2024-03-12', 'b 401.5 2024-03-12', 0],
  ],
  ['a birthday beside the day, and no header', ['826341234100643,01/02/2022,12/03/2024,398'], ['a 398 ?', 0]],
  [
    'a first animal that holds the words of a header',
    ['UK341234100643\t412 kg\tHeritage steers', 'UK341234200017\t420 kg\tHeritage steers'],
    ['a 412 ?', 'b 420 ?', 0],
  ],
  [
    'last digits, where they are one animal',
    ['Tag,Weight', '00643,412', '0643,413', '643,414', '00017,415', '99999,416'],
    ['a 412 ?', 'a 413 ?', 3],
  ],
  [
    'an electronic column with gaps beside the visual one, and a year that is no ear',
    ['Year,EID,VID,Animal weight', '2024,826341234100643,x,410', '2024,,UK341234200017,420'],
    ['a 410 ?', 'b 420 ?', 0],
  ],
  ['a mistyped weight among the first', ['UK341234100643,5,2', 'UK341234200017,420,431'], [2]],
  [
    'days that no calendar has, and the year first',
    ['tag,kg,date', 'UK341234100643,400,31/02/2024', 'UK341234100643,400,2024/03/05'],
    ['a 400 ?', 'a 400 2024-03-05', 0],
  ],
  [
    'two animals with one tag, and no weight for them',
    ['Tag,kg', 'UK341234400018,400', 'UK341234400018,0', 'UK341234400018,-3'],
    ['d 400 ?', 2],
  ],
  [
    'titles above the header, in which commas stand',
    [
      'Session;Heritage steers, pen 3, weights',
      'Date;05/03/2024',
      'Average weight;412,5',
      'Tag;Weight;Date',
      'UK341234100643;412,5;05/03/2024',
    ],
    ['a 412.5 2024-03-05', 0],
  ],
  [
    'a title that holds a word of the header, and no header',
    ['Weights of 5 March', '826341234100643,412'],
    ['a 412 ?', 0],
  ],
  [
    'earlier weights and days before those of the session',
    [
      'Date of birth,EID,Last weight date,Last weight,Gain (kg),Weight date,Weight',
      '01/02/2023,="826341234100643",01/02/2024,380,32,05/03/2024,412.5kg',
    ],
    ['a 412.5 2024-03-05', 0],
  ],
  [
    'what spreadsheets make of it',
    ['Tag,Date,Weight', 'UK341234100643,05-Mar-24,"1,050"', 'UK341234200017,20240305,"1,050.5"'],
    ['a 1050 2024-03-05', 'b 1050.5 2024-03-05', 0],
  ],
  ...[';', '\t'].map((separator): [string, string[], (string | number)[]] => [
    `decimal commas, the shortest header, and ${separator === ';' ? 'semicolons' : 'tabs'}`,
    [`EID${separator}Weight`, `826341234100643${separator}612,50`],
    ['a 612.5 ?', 0],
  ]),
  ['decimal commas and no header', ['826341234100643;612,50', '826341234200017;98,5'], ['a 612.5 ?', 'b 98.5 ?', 0]],
  [
    'commas in its header, and thousands parted by a point or a space',
    ['Steers: tags, weights', 'Tag;Date;Weight, kg', 'UK341234100643;5.3.24;1.050,5', 'UK341234200017;5.3.24;1 020'],
    ['a 1050.5 2024-03-05', 'b 1020 2024-03-05', 0],
  ],
  ['lines of an old computer', ['Tag,Weight\rUK341234100643,412\rUK341234200017,'], ['a 412 ?', 1]],
  ['a header alone', ['Tag,Weight'], [0]],
  ['nothing', [' '], [0]],
])('a session with %s', (_, lines, found) => {
  expect(read(...lines)).toEqual(found);
});

test.each([
  ['EID,ADG (kg/day),Weight', '1.05,412'],
  ['EID,Target weight,Weight change,Estimated carcase weight,Weight (kg)', '600,12,230,412'],
  ['EID,Weaning weight,200 day weight,Live weight,Price per kg', '230,240,412,3.1'],
  ['EID,Weight (lb),Weight (kg)', '908.3,412'],
  ['EID,Animal weight (kg),Animal weight (lb)', '412,908.3'],
  ['EID,Weight (lb)', '908.3'],
  ['EID,Weight units,Weight', 'lb,908.3'],
  ['EID,Weight,Units', '908.3,lb'],
  ['EID,Weight', '908.3 lbs'],
  ['EID,Target weight,Scales', '600,412'],
  ['EID,Last weight', '412'],
  ['EID,Old Weight,New Weight', '380,412'],
  ['EID,Start weight (kg),End weight (kg)', '380,412'],
  ['EID,First weight,Last weight', '380,412'],
  ['EID,Weight in kg,Weight out kg', '380,412'],
  ['EID,Weight in kg,Lot', '412,31'],
  ['EID,Start,End', '380,412'],
  ['EID,In,Out', '380,412'],
])('of the columns "%s" the right one is taken, in kilos', (header, cells) => {
  expect(read(header, `826341234100643,${cells}`)).toEqual(['a 412 ?', 0]);
});

test.each([
  ['Daily gain (kg)', 12],
  ['Age (days)', 412],
  ['Days since last', 28],
  ['Lot no.', 31],
  ['Pen', 12],
  ['Old Weight', 380],
  ['Start', 380],
  ['First weight (kg)', 380],
])('what stands under "%s" is never a weight', (header, value) => {
  expect(read(`EID,${header}`, `826341234100643,${value}`)).toEqual([1]);
});

test.each([
  ['Datum', '5.3.24'],
  ['Dyddiad geni,Dyddiad', '01/02/2022,05/03/2024'],
  ['Born,Weighed on', '01/02/2022,05/03/2024'],
  ['Day', '05/03/2024'],
  ['Purchase date,Date', '01/02/2022,05/03/2024'],
  ['Last weight date,Date & time', '01/02/2022,05/03/2024 10:15'],
  ['Start weight,Start date,End date', '380,01/02/2022,05/03/2024'],
  ['Start date,Start time', '05/03/2024,10:15'],
])('the day stands under "%s"', (header, cells) => {
  expect(read(`EID,Weight,${header}`, `826341234100643,412,${cells}`)).toEqual(['a 412 2024-03-05', 0]);
});

test.each([
  ['Geburtsdatum', '01/02/2022'],
  ['Bought', '01/02/2022'],
  ['Last weight date', '01/02/2022'],
  ['Days since last', '28'],
])('"%s" says nothing of the day', (header, cells) => {
  expect(read(`EID,Weight,${header}`, `826341234100643,412,${cells}`)).toEqual(['a 412 ?', 0]);
});

test.each([
  [['03/04/2024', '03/25/2024'], ['2024-03-04', '2024-03-25'], undefined],
  [['03/04/2024', '25/03/2024'], ['2024-04-03', '2024-03-25'], undefined],
  [['03/25/2024', '25/03/2024'], [null, '2024-03-25'], undefined],
  [['03/03/2024', '03/04/2024 10:15'], ['2024-03-03', '2024-04-03'], '2024-04-03'],
  [['2024-04-03', '04/04/2024'], ['2024-04-03', '2024-04-04'], undefined],
  [['04/05/2024'], ['2024-04-05'], undefined],
  [['04/05/2024', '25/03/2024'], [null, '2024-03-25'], undefined],
  [['11/12/2024'], [null], undefined],
])('of %s the month may come first', (days, found, unsure) => {
  const session = parseSession(
    ['EID,Weight,Date', ...days.map((day) => `826341234100643,412,${day}`)].join('\n'),
    HERD,
    TODAY,
  );
  expect(session.rows.map(({ date }) => date)).toEqual(found);
  expect(session.unsure?.day).toBe(unsure);
});
