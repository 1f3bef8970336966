import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { pack, setPack } from '@/lib/base/regions';
import { setMeta } from '@/lib/store/meta';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';
import {
  flushAboutYou,
  getAboutYou,
  getFarmTypes,
  loadRegion,
  needsAboutYou,
  saveAboutYou,
  saveRegion,
  skipAboutYou,
} from './aboutYou';

freshFarm();
const host = freshHost();

const told = () => host.db.prepare('SELECT name, phone FROM phones').all();

test('the name and number go once for each farm code, and again when they changed on the way', async () => {
  const first = holdAnswer(host, 'aboutYou');
  await saveAboutYou(' Jo   Hill ', '07700 900123');
  await first.asked;
  const more: string[] = [];
  host.fault = (_, action) => void (action === 'aboutYou' && more.push(action));
  await saveAboutYou('Jo Hill', '07700 900456');
  first.answer();
  await Promise.all([flushAboutYou(), flushAboutYou()]);
  expect(told()).toEqual([{ name: 'Jo Hill', phone: '07700 900456' }]);
  expect([more.length, await flushAboutYou()]).toEqual([1, false]);
  await setMeta('farmCode', 'HILL');
  expect(await flushAboutYou()).toBe(true);
  expect(more.length).toBe(2);
});

test('the form is due until it was answered or skipped', async () => {
  expect(await needsAboutYou()).toBe(true);
  await skipAboutYou();
  expect(await needsAboutYou()).toBe(false);
});

test('an empty answer leaves what is stored, and the business keeps a number of its own', async () => {
  await saveAboutYou('Jo', '01632 960001');
  expect((await getBusinessDetails()).phone).toBe('01632 960001');
  await setBusinessDetails({ phone: '01632 960999' });
  await saveAboutYou('', '07700 900123');
  expect([await getAboutYou(), (await getBusinessDetails()).phone]).toEqual([
    { name: 'Jo', phone: '07700 900123' },
    '01632 960999',
  ]);
});

test('the region brings its rules into force, Ireland for now those of England', async () => {
  await saveRegion('GB-WLS');
  const wales = pack();
  setPack('GB-ENG');
  await loadRegion();
  expect(pack()).toBe(wales);
  await saveRegion('IE');
  expect(pack()).not.toBe(wales);
  await setMeta('farmTypes', ',beef,,sheep');
  expect(await getFarmTypes()).toEqual(['beef', 'sheep']);
});
