import { expect, test } from 'vitest';
import { merge } from './merge';

test('what changed here stays, all else is as there; heads add up, and a payment is one fact', () => {
  const bill = { id: 'b', payee: 'Vet', amount: 5, paid: 1, paidOn: '2027-01-01' };
  const here = { ...bill, amount: 6, paidOn: '2027-01-02' };
  const there = { ...bill, payee: 'Mill Vets', amount: 7, paid: 0, paidOn: null };
  const merged = { payee: 'Mill Vets', amount: 6, paid: 1, paidOn: '2027-01-02' };
  expect(merge('bills', bill, here, there)).toMatchObject(merged);

  const lambs = (headCount: number) => ({ id: 'f', headCount });
  expect(merge('flock', lambs(10), lambs(14), lambs(7))).toMatchObject({ headCount: 11 });
  expect(merge('flock', lambs(10), lambs(2), lambs(3))).toMatchObject({ headCount: 0 });
});

test('a job that is sent again from here keeps the bill that another phone has linked to it', () => {
  const job = (details: object) => ({ id: 'j', details: JSON.stringify(details) });
  const was = { what: 'Roll it', notes: 'Wet', price: '£5' };
  const merged = merge('field_jobs', job(was), job({ what: 'Roll it', price: '£6' }), job({ ...was, billId: 'b' }));
  expect(JSON.parse(String(merged.details))).toEqual({ what: 'Roll it', price: '£6', billId: 'b' });
});

test('who went into a field stays known, whoever doesn’t send it, until they have come out', () => {
  const stay = (animalIds: string | null, outOn: string | null = null) => ({ id: 's', animalIds, outOn });
  const [both, one, none] = [stay('["a","b"]'), stay('["a"]'), stay(null)];
  expect(merge('grazing', both, none, both)).toMatchObject(both);
  expect(merge('grazing', both, both, none)).toMatchObject(both);
  expect(merge('grazing', both, one, none)).toMatchObject(one);
  expect(merge('grazing', both, both, one)).toMatchObject(one);
  expect(merge('grazing', both, one, stay('["a","b"]', '2027-01-02'))).toMatchObject(stay(null, '2027-01-02'));
});

test.each([
  ['Store cattle', 'Breeding', 'Breeding'],
  ['Breeding', 'Store cattle', 'Breeding'],
  ['Finishers', 'Youngstock', 'Finishers'],
  ['Youngstock', 'Calf', 'Youngstock'], // nobody moved it there
  ['Ewe lambs', 'Breeding ewes', 'Ewe lambs'],
  ['Milkers', 'Breeding', 'Milkers'],
  [null, 'Store cattle', null],
])('an animal that went into %s here and into %s there is in %s', (here, there, group) => {
  const inGroup = (groupName: string | null) => ({ id: 'a', groupName });
  expect(merge('animals', inGroup('Calf'), inGroup(here), inGroup(there))).toMatchObject({ groupName: group });
});
