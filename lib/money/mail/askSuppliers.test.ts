import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { opened, phone } from '@/lib/device/links.node';
import { shared, sheet } from '@/lib/device/share.node';
import { addReceipt } from '@/lib/store/money/receipts';
import { suppliersToAsk } from '@/lib/store/money/suppliers';
import { askSupplier } from './askSuppliers';

freshFarm();

test('a supplier counts as asked once an app has taken the letter', async () => {
  await addReceipt({ supplier: 'Teme & Sons', spentAt: '2026-05-04' });
  const ask = async () => {
    await askSupplier((await suppliersToAsk())[0]!, 'hill@bills.example', '');
    return (await suppliersToAsk())[0]!.askedOn !== null;
  };
  phone.mails = false;
  sheet.taken = false;
  expect(await ask()).toBe(false);
  expect(shared.pop()?.message).toMatch(/^Hello Teme & Sons accounts,\n[^]*\nhill@bills\.example\n[^]*Thank you,$/);
  phone.mails = true;
  sheet.taken = true;
  expect(await ask()).toBe(true);
  expect(opened.pop()).toMatch(/^mailto:\?subject=Please%20email[^&]*&body=Hello%20Teme%20%26%20Sons/);
});
