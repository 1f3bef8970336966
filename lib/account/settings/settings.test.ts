/*
 * Exercises the settings saves and the picture picker end to end: each test stores edits through
 * saveFarmSettings or savePayday, then reads them back through the store, the form or the host's
 * database. The unit of area and the region pack are also put in force outside the store, so the
 * tests that change them set them back at the end. Picture tests queue what the photo picker
 * returns and read which dialogs were shown.
 */
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { pack, setPack } from '@/lib/base/regions';
import { asked } from '@/lib/device/dialogBox.node';
import { photos } from '@/lib/device/photos.node';
import { areaUnit, setAreaUnitNow } from '@/lib/store/land/areaUnit';
import { meta, metaTexts, setMeta } from '@/lib/store/meta';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';
import { nextInvoiceNumber } from '@/lib/store/money/invoices';
import { getPayday } from '@/lib/store/staff/workers';
import { readFarmSettings, withEdits, type SettingsEdits } from './farmSettings';
import { LOGO, pickPicture } from './pictures';
import { saveFarmSettings, savePayday } from './saveSettings';

freshFarm();
const host = freshHost();

const form = async () => (await readFarmSettings()).form;
/**
 * Reads back just the keys that were edited, so a key absent from the result is one the save left
 * unstored.
 */
const stored = async (edits: SettingsEdits) => {
  await saveFarmSettings(edits);
  return metaTexts(Object.keys(edits) as Parameters<typeof metaTexts>[0][number][]);
};

test('a save changes what was changed, all of it or nothing', async () => {
  await setMeta('farmName', 'Hill Farm');
  await setMeta('invoiceSeq', 41);
  // The spaces round cph are there to be trimmed. farmAssured is stored as '1' and must come back
  // from the form as true.
  const edits = { cph: ' 12/345/6789 ', areaUnit: 'ha', farmAssured: true, nextInvoice: '100' };
  await wholeOrNot(() => saveFarmSettings({ ...edits, businessLogo: 'data:', vatScheme: 'flat', weanWeeks: '10' }));
  expect(await form()).toMatchObject({ ...edits, cph: '12/345/6789', farmName: 'Hill Farm', weanWeeks: '10' });
  expect([await nextInvoiceNumber(), areaUnit()]).toEqual(['INV-0100', 'ha']);
  // None of these was edited. textsToStore gives undefined for them, which must not turn into a
  // stored text, not even the 30 that payDays falls back to.
  expect(await metaTexts(['storeMonths', 'payDays', 'businessColour', 'finishAgeMale'])).toEqual({});
  // The save put 'ha' in force after its transaction, apart from the stored setting.
  setAreaUnitNow('');
});

test('a region is stored and in force, and the service host hears of it', async () => {
  await saveFarmSettings({ region: 'GB-NIR' });
  expect([await meta('region'), pack().region]).toEqual(['GB-NIR', 'GB-NIR']);
  // Polled because saveFarmSettings doesn't wait for sendRegion and swallows its failure, so the
  // row may arrive after the save has returned.
  await expect.poll(() => host.db.prepare('SELECT region FROM phones').all()).toEqual([{ region: 'GB-NIR' }]);
  setPack('GB-ENG');
});

// Numbers are read with parseInt: '045' becomes 45 and '12x' becomes 12. What isn't above 0 is
// dropped, except that payDays falls back to 30. The finishing ages stand or fall together: a
// blank male age also discards the 20 typed for females, while an age that wasn't edited at all
// doesn't stand in the way. Other texts are only trimmed, so a blank logo is stored as blank.
test.each<[SettingsEdits, object]>([
  [{ payDays: '045' }, { payDays: '45' }],
  [{ payDays: '-5' }, { payDays: '30' }],
  [{ payDays: '' }, { payDays: '30' }],
  [{ weanWeeks: '12x', storeMonths: '0' }, { weanWeeks: '12' }],
  [{ finishAgeFemale: '20', finishAgeMale: '' }, {}],
  [{ finishAgeFemale: '20' }, { finishAgeFemale: '20' }],
  [{ businessLogo: '' }, { businessLogo: '' }],
])('%o is stored as %o', async (edits, texts) => {
  expect(await stored(edits)).toEqual(texts);
});

test('invoice numbers never go back', async () => {
  await setMeta('invoiceSeq', 41);
  // '10' reaches startInvoicesAt as a lower number and 'x' as NaN, and both must leave 42
  // standing. A blank is falsy and never gets that far.
  for (const nextInvoice of ['42', '10', 'x', '']) await saveFarmSettings({ nextInvoice });
  expect((await form()).nextInvoice).toBe('42');
});

test('a trading name that repeats the farm’s name changes with it, another one stays', async () => {
  await setMeta('farmName', 'Hill Farm');
  await setBusinessDetails({ tradingName: 'Hill Farm' });
  // The form previews the same rule before anything is saved.
  expect(withEdits(await form(), { farmName: 'Dale' }).tradingName).toBe('Dale');
  await saveFarmSettings({ farmName: 'Dale' });
  expect((await getBusinessDetails()).tradingName).toBe('Dale');
  // Giving both names switches the following off for this save. They now differ, so the next
  // change of farm name alone leaves 'Dale' as it is.
  await saveFarmSettings({ farmName: 'Dale Farm', tradingName: 'Dale' });
  await saveFarmSettings({ farmName: 'Dale End' });
  expect((await getBusinessDetails()).tradingName).toBe('Dale');
  await saveFarmSettings({ tradingName: '' });
  expect((await form()).tradingName).toBe('Dale End');
});

test('the pay day is stored as it is typed', async () => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  const days = [];
  for (const typed of ['3', '32', '0', ' ', '28', 'x']) {
    await savePayday(typed);
    days.push(await getPayday());
  }
  // 32 and 0 are no days of a month and aren't blank either, so the 3 stays. Only the blank turns
  // the day off, giving 0, and 'x' leaves the 28.
  expect(days).toEqual([3, 3, 3, 0, 28, 28]);
  // One notice each for 3, the blank and 28: an entry that changes nothing must not report a
  // change.
  expect(notice).toHaveBeenCalledTimes(3);
});

test('a picture may have so many characters and no more', async () => {
  // The limit counts the whole address, prefix included. This one has exactly LOGO.most
  // characters, and the next in the queue has one more.
  const picture = 'data:image/jpeg;base64,'.padEnd(LOGO.most, 'A');
  photos.push({ base64: '', address: picture }, { base64: '', address: `${picture}A` }, 'refused', 'cancelled');
  expect(await pickPicture(LOGO)).toBe(picture);
  for (let i = 0; i < 3; i++) expect(await pickPicture(LOGO)).toBeNull();
  // Three picks gave null but only two dialogs: cancelling is the farmer's own choice and is
  // passed over in silence.
  expect(asked.map(({ title }) => title)).toEqual(['Still a big one', 'Photos are switched off']);
  // pickPicture only hands the address back; storing it is left to the caller.
  expect(await meta('businessLogo')).toBe('');
});
