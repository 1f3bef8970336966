import { expect, test } from 'vitest';
import { chanceFrom } from '@/dev/chance';
import { bytesOf, decode, hexOf, isAboutAnimals, tagIn, textOf, weightWithTag } from './frames';

const WEIGHT = '00002a9d-0000-1000-8000-00805f9b34fb';
const bytes = (hex: string) => hex.split(' ').map((pair) => parseInt(pair, 16));
const text = (words: string) => [...Buffer.from(words, 'latin1')];
const s3 = (motion: string) => bytes(`04 28 23 00 00 00 00 00 00 00 ${motion} 00 00 00 00`);

test.each([
  [s3('00'), { kg: 450, how: 'Tru-Test S3', steady: true }],
  [s3('01'), { kg: 450, how: 'Tru-Test S3', steady: false }],
  [[4, 0xf6, 0xff, ...s3('00').slice(3)], { kg: -0.5, how: 'Tru-Test S3', steady: true }], // not 3,276 kg
  [[5, ...s3('00').slice(1)], { kg: expect.closeTo(90 * 0.453592, 9), how: 'weight scale standard' }],
  [bytes('00 50 46'), { kg: 90, how: 'weight scale standard' }],
  [bytes('01 20 4e'), { kg: expect.closeTo(90.7184, 9), how: 'weight scale standard' }],
  [bytes('00 ff ff'), null], // the measurement failed
  [bytes('34 35'), { kg: 45, how: 'text' }],
  [[], null],
])('the weight-measurement characteristic says %j', (frame, weight) => {
  expect(decode(WEIGHT.toUpperCase(), frame)).toEqual(weight);
  expect(tagIn(WEIGHT, frame)).toBeNull();
});

test.each([
  ['ST,GS,+0452.5kg\r\n', 452.5, 'text with kg'],
  ['ST,GS,+00452.5kg\r\n', 452.5, 'text with kg'],
  ['-1.5 kg', -1.5, 'text with kg'],
  ['452.5 KG', 452.5, 'text with kg'],
  ['452.5 kG', 452.5, 'text'],
  ['452,5', 452.5, 'text'],
  ['ST,GS,+1000.0lb\r\n', 453.592, 'text'],
  ['1000 LB', 453.592, 'text'],
  ['0', 0, 'text'],
  ['123456', 1234, 'text'],
  ['45\r5', 45.5, 'text'],
  ['452\r\n', 452, 'text'],
  ['\x00452.5', 452.5, 'text'],
  ['\t452.5kg', null],
  ['452.5kg\xa0', null],
  ['overload', null],
  ['', null],
])('a text frame %j reads %s', (words, kg, how?: string) => {
  expect(decode('tcp:20108', text(words))).toEqual(kg === null ? null : { kg, how });
});

test.each([
  ['UK 1234 5678 9012 452.5', 'UK123456789012', 452.5],
  ['826 341234100017 12/05/24 10:31 452 KG', 'UK341234100017', 452],
  ['826341234100017,2024-05-12,10:31:05,452.5kg\r\n', 'UK341234100017', 452.5],
  ['372 000012345678 452', '372000012345678', null],
  ['372000012345678 452.5 KG 3.5', '372000012345678', 452.5],
  ['372000012345678 452.5 KG 460.0 KG', '372000012345678', null],
  ['372000012345678 2000.0', '372000012345678', 2000],
  ['372000012345678 2000.5', '372000012345678', null],
  ['372000012345678,+00452.5kg', '372000012345678', 452.5],
  ['372000012345678,1:1052.5kg', '372000012345678', 1052.5], // not 52.5 after the time 1:10
  ['826341234100017,1000.0lb', 'UK341234100017', 453.592],
  ['', null, null],
])('%j is the tag %s with %s kg', (words, tag, kg) => {
  expect(tagIn('tcp:20108', text(words))).toBe(tag);
  expect(weightWithTag(text(words))).toBe(kg);
});

test.each([
  ['0000180F', '00002a19', false], // battery
  ['0000180a', '00002a25', false], // serial number
  ['00001800', '00002a00', false], // name
  ['0000181d', '00002a9e', false], // what the scale can do
  ['0000181d', '00002a9d', true],
  ['0000ffe0', '0000ffe1', true],
  ['6e400001', '6e400003', true],
  ['wifi', 'tcp:20108', true],
])('a value of %s, %s can hold a weight: %s', (service, characteristic, can) =>
  expect(isAboutAnimals(`${service}-0000`, `${characteristic}-0000`)).toBe(can),
);

test('bytes come out of Base64, whatever stands between', () => {
  expect(bytesOf('BCgj')).toEqual([4, 0x28, 0x23]);
  expect(bytesOf(' B-C\ngj==')).toEqual([4, 0x28, 0x23]);
  expect(bytesOf('BCg')).toEqual([4, 0x28]);
  expect([bytesOf(''), bytesOf(null), bytesOf(undefined)]).toEqual([[], [], []]);
  const all = Array.from({ length: 256 }, (_, byte) => byte);
  expect(bytesOf(Buffer.from(all).toString('base64'))).toEqual(all);
  expect(hexOf([4, 0x28, 0x23])).toBe('04 28 23');
  expect(textOf([0x34, 0x35, 0x0d])).toBe('45.');
});

test('no bytes at all make it fail', () => {
  const chance = chanceFrom(7);
  const signs = text('UK826 0123456789.,:/-kg\r\n\0\xff');
  for (let i = 0; i < 5_000; i++) {
    const pick = () => (i % 2 ? signs[Math.floor(chance() * signs.length)]! : Math.floor(chance() * 256));
    const frame = Array.from({ length: Math.floor(chance() * 40) }, pick);
    for (const characteristic of [WEIGHT, 'tcp:1']) {
      const weight = decode(characteristic, frame);
      if (weight) expect(weight.kg).toSatisfy(Number.isFinite);
      tagIn(characteristic, frame);
    }
    const kg = weightWithTag(frame);
    if (kg !== null) expect(kg >= 5 && kg <= 2000).toBe(true);
  }
});
