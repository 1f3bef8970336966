import { render, screen } from '@testing-library/react';
import { usePreventRemove } from 'expo-router/react-navigation';
import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { renameTable } from '@/dev/renameTable';
import { todayHere } from '@/lib/base/days';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { photos } from '@/lib/device/photos.node';
import { write } from '@/lib/store/db';
import { meta, metaTexts, removeMeta, setMeta } from '@/lib/store/meta';
import { setBusinessDetails } from '@/lib/store/money/business';
import { addReceipt } from '@/lib/store/money/receipts';
import FarmSettings from '@/routes/farm-settings';
import { press, router, type } from './setup';

freshFarm();
freshHost();

const box = async (label: string) => ((await screen.findByLabelText(label)) as HTMLInputElement).value;
const button = (name: string | RegExp) => screen.findByRole('button', { name });
const left = () => expect.poll(() => router.back.mock.calls).toHaveLength(1);
const run = (sql: string) => write((db) => db.run(sql));

test('what another phone changes meanwhile shows, and is kept by a save of something else', async () => {
  await setMeta('farmName', 'Hill Farm');
  await setMeta('bankSortCode', '00-00-00');
  render(<FarmSettings />);
  await press('Invoice details');
  expect(await box('Trading name (goes on your invoices)')).toBe('Hill Farm');
  await type('Account name', 'J Hill');
  await setMeta('bankSortCode', '11-11-11');
  await setMeta('bankAccountName', 'M Hill');
  await expect.poll(() => box('Sort code')).toBe('11-11-11');
  expect(await box('Account name')).toBe('J Hill');
  await press('Livestock settings'); // the edit stays while its section is closed
  await press('Save');
  await left();
  expect(await metaTexts(['farmName', 'tradingName', 'bankSortCode', 'bankAccountName', 'payDays'])).toEqual({
    farmName: 'Hill Farm',
    bankSortCode: '11-11-11',
    bankAccountName: 'J Hill',
  });
});

test('nothing can be saved before all has been read', async () => {
  await renameTable('meta', 'away');
  render(<FarmSettings />);
  const again = await button('Try again');
  expect(screen.queryByRole('button', { name: 'Save' })).toBeNull();
  await renameTable('away', 'meta');
  again.click();
  await button('Save');
});

test('a save that fails says so and keeps what was typed', async () => {
  render(<FarmSettings />);
  await type('Farm name', 'Dale');
  await press('Livestock settings');
  await type('CPH number', '12/345/6789');
  await run(`CREATE TRIGGER full BEFORE INSERT ON meta WHEN NEW.key = 'cph' BEGIN SELECT RAISE(ABORT, 'full'); END`);
  await press('Save');
  await expect.poll(() => asked.at(-1)?.title).toBe("Didn't save");
  expect([await meta('farmName'), await box('Farm name'), router.back.mock.calls]).toEqual(['', 'Dale', []]);
  await run('DROP TRIGGER full');
  await press('Save');
  await left();
  expect(await metaTexts(['farmName', 'cph'])).toEqual({ farmName: 'Dale', cph: '12/345/6789' });
});

test('Back does nothing while a save is under way', async () => {
  const before = asked.length;
  render(<FarmSettings />);
  await type('Farm name', 'Dale');
  let end = () => {};
  const other = write(() => new Promise<void>((done) => (end = done)));
  await press('Save');
  const [isKept, goBack] = vi.mocked(usePreventRemove).mock.lastCall!;
  goBack({ data: { action: { type: 'GO_BACK' } } });
  end();
  await other;
  await left();
  expect([isKept, asked.length]).toEqual([true, before]);
});

test('a region’s own words show before it is saved', async () => {
  render(<FarmSettings />);
  await press('Livestock settings');
  await press(/^Red Tractor assured holding/);
  await press('Northern Ireland');
  expect(await box('DAERA herd number')).toBe('');
  await press(/^FQAS assured holding\s*Yes/);
  await press('Ireland');
  await button(/^Red Tractor assured holding\s*No/);
  expect(await meta('region')).toBe('');
});

test('the move rules, the year end and the pay day don’t wait for Save', async () => {
  render(<FarmSettings />);
  await press('Livestock settings');
  await press('Heifers → Finishers, auto: No');
  await button('Heifers → Finishers, auto: Yes');
  await press('VAT and tax');
  await press(/^Year ends 5 April/);
  await press('31 March');
  await button(/^Year ends 31 March\s+Change/);
  expect(await screen.findAllByRole('button', { name: /^Year to 31 Mar 20\d\d ›$/ })).toHaveLength(3);
  await press('Staff');
  await type('Pay day (day of the month)', '28');
  await expect.poll(() => meta('payday')).toBe(28);
  expect(await metaTexts(['heiferFinish', 'yearEnd'])).toEqual({ heiferFinish: 'auto', yearEnd: '03' });
});

test('a VAT number is asked for and checked as the scheme wants it', async () => {
  const wrong = /^That isn't a UK VAT number\./;
  render(<FarmSettings />);
  await press('VAT and tax');
  await type('VAT number', 'GB123456789');
  await screen.findByText(wrong);
  await type('VAT number', 'GB 999 9999 73');
  expect(screen.queryByText(wrong)).toBeNull();
  await press('Flat Rate Scheme');
  await type('Flat rate certificate number', '123456');
  expect([screen.queryByText(wrong), screen.queryByText('VAT is counted')]).toEqual([null, null]);
  await press('Not registered');
  expect(screen.queryByDisplayValue('123456')).toBeNull();
  await press('Save'); // a farm without papers has none that a new scheme could change
  await left();
  expect(await metaTexts(['vatNumber', 'vatScheme'])).toEqual({ vatNumber: '123456', vatScheme: 'none' });
});

test('a new VAT scheme holds from today on, or for papers from before too', async () => {
  await addReceipt({ supplier: 'Shop', total: 5, spentAt: '2026-05-01' });
  const { unmount } = render(<FarmSettings />);
  await press('VAT and tax');
  await press('Not registered');
  answers.push('Go back', 'From today', 'It always was');
  await press('Save');
  await expect
    .poll(() => asked.at(-1)?.message)
    .toMatch(/your books go on counting papers from before as they did.*Check the figures before they go to HMRC\.$/);
  expect([await meta('vatScheme'), router.back.mock.calls]).toEqual(['', []]);
  await press('Save');
  await left();
  expect(await metaTexts(['vatScheme', 'vatBefore'])).toEqual({
    vatScheme: 'none',
    vatBefore: `registered ${todayHere()}`,
  });
  unmount();
  render(<FarmSettings />);
  await press('VAT and tax');
  await press('Flat Rate Scheme');
  await press('Save');
  await expect.poll(() => metaTexts(['vatScheme', 'vatBefore'])).toEqual({ vatScheme: 'flat', vatBefore: '' });
});

test('pictures are picked and removed, and stored only by a save', async () => {
  await setBusinessDetails({ logo: 'data:image/jpeg;base64,AAAA' });
  photos.push({ base64: '', address: 'data:image/jpeg;base64,BBBB' });
  render(<FarmSettings />);
  await press('Invoice details');
  await screen.findByText('Your name here');
  await press('Remove the logo');
  await button('Add your logo');
  await press('Add a picture across the top');
  await button('Change the picture');
  expect(await meta('businessLogo')).toMatch(/AAAA$/);
  await press('Save');
  await left();
  expect([await meta('businessLogo'), await meta('businessBanner')]).toEqual(['', 'data:image/jpeg;base64,BBBB']);
});

test('a farm whose settings are on their way has none to change', async () => {
  await setMeta('arrival', 'coming');
  render(<FarmSettings />);
  await screen.findByText('Your farm’s records are on their way.');
  expect(screen.queryByLabelText('Farm name')).toBeNull();
  await removeMeta('arrival');
  await button('Save');
});
