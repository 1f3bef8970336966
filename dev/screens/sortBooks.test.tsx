import { render, screen, within } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { answers, asked } from '@/lib/device/dialogBox.node';
import { select } from '@/lib/store/db';
import { addEnterprise } from '@/lib/store/money/enterprises';
import { addInvoiceRec, listInvoices, type InvoiceLine } from '@/lib/store/money/invoices';
import { noteSent } from '@/lib/store/money/ledgerSent';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import SortBooks from '@/routes/sort-books';
import { press, type } from './setup';

freshFarm();
freshHost();

const says = (text: string | RegExp) => screen.findByText(text);
const receipt = (supplier: string, more = {}) =>
  addReceipt({ supplier, total: 120, vat: 0, category: 'fuel', spentAt: '2026-05-01', ...more });
const told = (message: string) => expect.poll(() => asked.at(-1)?.message).toBe(message);

test('missing VAT is answered with a tap or typed, and an answer can be taken back', async () => {
  await receipt('Arrow Fuels', { vat: null });
  const vat = async () => (await listReceipts())[0]!.vat;
  render(<SortBooks />);
  await says(/^1 with no VAT filled in\./);
  await press('20% in the price (£20.00)');
  await says('VAT £20.00');
  await says('All answered.');
  expect(await vat()).toBe(20);
  await press('Undo');
  await press('Type it');
  await type('VAT £', '120');
  expect(screen.getByRole('button', { name: 'Save' })).toHaveProperty('disabled', true);
  await type('VAT £', '0');
  await press('Save');
  await says('No VAT on it');
  expect(await vat()).toBe(0);
});

test('two copies become one, and what the farmer says is separate is never asked about again', async () => {
  for (const supplier of ['Ridge', 'Ridge', 'Vets', 'Vets']) await receipt(supplier);
  await noteSent('receipt', await receipt('Ridge'), 'xero', true, null);
  const { unmount } = render(<SortBooks />);
  await says('3 × Ridge');
  await says('2 × Vets');
  const [keep] = await screen.findAllByRole('button', { name: 'Keep one' });
  answers.push('Keep one');
  keep!.click();
  await told("What isn't kept goes for good. It stays in Xero: delete it there too.");
  await expect.poll(() => screen.queryByText('3 × Ridge')).toBeNull();
  expect(await listReceipts()).toHaveLength(3);
  await press("They're separate");
  await expect.poll(() => screen.queryByText('The same receipt twice?')).toBeNull();
  unmount();
  render(<SortBooks />);
  await says('Nothing left under Other.');
  expect(screen.queryByText('The same receipt twice?')).toBeNull();
});

test('the assistant says where each item belongs; the farmer corrects it, and only then is it saved', async () => {
  await addEnterprise('Beef');
  await receipt('Arrow Fuels', { category: 'other' });
  await receipt('Odds and Ends', { category: '', total: 54.2 });
  render(<SortBooks />);
  await says(/^2 receipts and bills, £174\.20\. Tovo reads/);
  await press('Let Tovo sort them');
  await press(/^Odds and Ends.*Check this one/);
  await press('Feed');
  await press('Beef');
  await says('Feed · Beef');
  expect((await listReceipts()).map(({ category }) => category).sort()).toEqual(['', 'other']);
  await press('Save — move 2 out of Other');
  await told('2 moved out of Other.');
  const filed = await select(undefined, 'SELECT supplier, category, enterprise FROM receipts ORDER BY supplier');
  expect(filed).toEqual([
    { supplier: 'Arrow Fuels', category: 'fuel', enterprise: null },
    { supplier: 'Odds and Ends', category: 'feed', enterprise: 'Beef' },
  ]);
  await says('Nothing left under Other.');
});

test('what was picked for an invoice stays while other records come in', async () => {
  const invoice = (number: string, description: string) =>
    addInvoiceRec({
      ...{ number, recipient: `${number}@b.example`, total: 60 },
      items: [{ description, amount: 60, vat: 0 } as InvoiceLine],
    });
  await invoice('INV-1', 'Lambs and hay');
  await setVatScheme('none');
  render(<SortBooks />);
  await says('1 invoice the books can only call "a sale". Here\'s what each looks like — tap one to change it.');
  expect(screen.queryByText('Filed under Other')).toBeNull();
  await press(/Pick what it was$/);
  await press('Livestock sales');
  await invoice('INV-2', 'Round baling');
  await says(/^2 invoices/);
  const card = await screen.findByRole('button', { name: /INV-1 / });
  within(card).getByText('Livestock sales');
  await press('Save — file 2');
  await told('2 invoices sorted.');
  expect((await listInvoices()).map(({ number, category }) => `${number} ${category}`).sort()).toEqual([
    'INV-1 livestockSales',
    'INV-2 contracting',
  ]);
});
