import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { save } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';
import {
  applyBusinessFromServer,
  businessForSync,
  getBusinessDetails,
  getBusinessProfile,
  setBusinessDetails,
  setBusinessProfile,
  settleBusiness,
} from './business';
import { getVatScheme, getYearEnd, setVatScheme, setYearEnd } from './vatAndYearEnd';

freshFarm();

test('a new farm, and settings that say nothing sound, read as the defaults', async () => {
  const defaults = async () => [await getVatScheme(), await getYearEnd(), await getBusinessProfile()];
  const expected = ['registered', 'tax', { type: '', vatAccounting: 'standard' }];
  expect(await defaults()).toEqual(expected);
  expect(await businessForSync()).toMatchObject({ fields: {}, updatedAt: null });
  await setMeta('vatScheme', 'exempt');
  await setMeta('yearEnd', '13');
  await setMeta('businessType', 'x');
  await setMeta('vatAccounting', 'y');
  expect(await defaults()).toEqual(expected);
});

test('details are trimmed, kept when not given, and fall back to what can be printed', async () => {
  await setMeta('farmName', 'Hill Farm');
  await setBusinessDetails({ tradingName: ' Hill Produce ', phone: '01234', colour: '#1F5F3A', template: 'plain' });
  await setBusinessDetails({ tradingName: '', payDays: ' 14 ' });
  expect(await getBusinessDetails()).toMatchObject({
    tradingName: 'Hill Farm',
    phone: '01234',
    colour: 'forest',
    template: 'plain',
    payDays: '14',
    email: '',
  });
  expect((await businessForSync()).fields).toEqual({});
});

test('the block is dated only by a save that changes it, and always later than before', async () => {
  const stamp = () => meta('businessUpdatedAt');
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await setBusinessDetails({ phone: '01234' });
  expect(await stamp()).toBe(''); // or a new phone would blank the farm's VAT details
  expect(notice).toHaveBeenCalledTimes(1);

  await save(async (db) => {
    await setBusinessDetails({ tradingName: 'Hill' }, db);
    await setVatScheme('flat', db);
    await setBusinessProfile({ type: 'company' }, db);
  });
  expect(notice).toHaveBeenCalledTimes(2);
  const first = await stamp();
  await setVatScheme('flat');
  await setBusinessDetails({ email: 'a@b.uk' });
  expect(await stamp()).toBe(first);

  await setMeta('businessUpdatedAt', '2999-01-01T00:00:00.000Z'); // a phone whose clock was wrong
  await setYearEnd('03');
  expect(await businessForSync()).toMatchObject({
    fields: { businessType: 'company', vatScheme: 'flat', yearEnd: '03', tradingName: 'Hill' },
    updatedAt: '2999-01-01T00:00:00.001Z',
  });
});

test("the service host's block is taken when it is newer, and only what it holds", async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await setMeta('vatScheme', 'flat'); // set by a version that dated nothing
  expect((await businessForSync()).updatedAt).toBe('1970-01-01T00:00:00.000Z');
  await applyBusinessFromServer({ fields: { vatScheme: 'none' }, updatedAt: '2026-01-01T00:00:00.000Z' });
  expect(await businessForSync()).toMatchObject({
    fields: { vatScheme: 'none' },
    updatedAt: '2026-01-01T00:00:00.000Z',
  });

  await setYearEnd('03');
  notice.mockClear();
  const theirs = { fields: { vatScheme: 'flat', yearEnd: '' }, updatedAt: '2999-01-01T00:00:00.000Z' };
  await applyBusinessFromServer(theirs);
  const taken = { fields: { vatScheme: 'flat', yearEnd: '03' }, updatedAt: theirs.updatedAt };
  expect(await businessForSync()).toMatchObject(taken);
  const older = { fields: { vatScheme: 'registered' }, updatedAt: '2998-01-01T00:00:00.000Z' };
  await applyBusinessFromServer(older);
  await applyBusinessFromServer(undefined);
  expect(await businessForSync()).toMatchObject(taken);
  expect(notice).toHaveBeenCalledTimes(1);
});

test('two phones that dated their details alike end with the same ones', async () => {
  await setMeta('businessUpdatedAt', '2999-01-01T00:00:00.000Z');
  await setYearEnd('03');
  const theirs = { fields: { yearEnd: '12' }, updatedAt: '2999-01-01T00:00:00.001Z' };
  await applyBusinessFromServer(theirs);
  expect(await businessForSync()).toMatchObject(theirs);
});

test('details that were never dated fill what the farm lacks', async () => {
  await setMeta('vatScheme', 'flat');
  await setMeta('tradingName', 'Hill');
  await applyBusinessFromServer({ fields: { vatScheme: 'none' }, updatedAt: '2999-01-01T00:00:00.000Z' });
  const both = { fields: { vatScheme: 'none', tradingName: 'Hill' }, updatedAt: '2999-01-01T00:00:00.001Z' };
  expect(await businessForSync()).toMatchObject(both);
});

const [early, noon, late] = ['2027-01-01T08:00:00.000Z', '2027-01-01T12:00:00.000Z', '2027-01-01T18:00:00.000Z'];
const vat = (vatNumber: string | undefined, changed: string | undefined) => ({
  fields: vatNumber ? { vatNumber } : {},
  updatedAt: noon,
  ...(changed && { changedAt: { vatNumber: changed } }),
});

test.each([
  ['the later change holds', vat('ours', late), vat('theirs', early), 'ours'],
  ['from either side', vat('ours', early), vat('theirs', late), 'theirs'],
  ['of two at one time theirs holds', vat('ours', noon), vat('theirs', noon), 'theirs'],
  ['a number that was taken away stays away', vat('ours', early), vat('', late), undefined],
  ['and can be given anew', vat('ours', late), vat('', early), 'ours'],
  ['without dates of its own a field is as old as its block', vat('ours', late), vat('theirs', undefined), 'ours'],
  ['and one that is missing says nothing', vat('ours', early), vat('', undefined), 'ours'],
])('of two blocks: %s', (_, mine, theirs, expected) => {
  expect(settleBusiness(mine, theirs).fields.vatNumber).toBe(expected);
});

test("a new phone takes the farm's block as it is", async () => {
  const theirs = { fields: { vatNumber: 'GB1' }, updatedAt: noon, changedAt: { vatNumber: early, yearEnd: noon } };
  await applyBusinessFromServer(theirs);
  expect(await businessForSync()).toEqual(theirs);
});

test('a block that lacks what was changed here is news to the farm', async () => {
  await setBusinessDetails({ vatNumber: 'GB1' });
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const theirs = { fields: { yearEnd: '03' }, updatedAt: '2999-01-01T00:00:00.000Z', changedAt: { yearEnd: early } };
  await applyBusinessFromServer(theirs);
  const both = { fields: { vatNumber: 'GB1', yearEnd: '03' }, updatedAt: '2999-01-01T00:00:00.001Z' };
  expect(await businessForSync()).toMatchObject(both);
  await applyBusinessFromServer(await businessForSync());
  expect(notice).toHaveBeenCalledTimes(1);
});

test.each([
  ['fields', 5],
  ['vatNumber', 7],
  ['vatNumber', { text: 'an object' }],
])('a block whose %s is %j changes nothing, and starts no other run', async (name, odd) => {
  await setBusinessDetails({ vatNumber: 'GB 1', tradingName: 'Hill Farm' });
  const mine = await businessForSync();
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const fields = name === 'fields' ? odd : { ...mine.fields, [name]: odd };
  await applyBusinessFromServer({ ...mine, fields } as never);
  expect([await businessForSync(), notice.mock.calls]).toEqual([mine, []]);
});
