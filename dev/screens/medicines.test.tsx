import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { addDays, todayHere, todayIso } from '@/lib/base/days';
import { pastDay } from '@/lib/base/when';
import { asked } from '@/lib/device/dialogBox.node';
import { readText } from '@/lib/device/files';
import { home } from '@/lib/device/home.node';
import { printed } from '@/lib/device/printer.node';
import { shared } from '@/lib/device/share.node';
import { addMedicinePurchase, medicineDisposals, medicinePurchases } from '@/lib/store/health/medicines';
import { recordTreatment } from '@/lib/store/health/treatments';
import AntibioticCollation from '@/routes/antibiotic-collation';
import MedicineBook from '@/routes/medicine-book';
import MedicineDisposal from '@/routes/new/medicine-disposal';
import NewMedicinePurchase from '@/routes/new/medicine-purchase';
import { press, router, type } from './setup';

freshFarm();
const today = todayIso();
const says = (text: string | RegExp) => screen.findByText(text);

test('the book says what is clear for slaughter, and goes to the assessor as a file', async () => {
  render(<MedicineBook />);
  await says('Nothing in the book yet. Record a treatment and it files itself here.');
  expect(screen.queryByRole('button', { name: 'Export for the assessor' })).toBeNull();

  const yesterday = addDays(today, -1);
  const given = { batch: 'B1', withdrawalDays: 0 };
  const cow = { id: 'a', tag: 'UK349217100001' };
  await recordTreatment({ ...given, animals: [cow], product: 'Drench, "strong"', treatedAt: yesterday });
  const flockDose = { group: 'Ewes', count: 120 };
  await recordTreatment({ ...given, animals: [], flockDose, product: '=Wormer', dose: '2.5ml each', treatedAt: today });
  await says(`Withdrawal until ${pastDay(today)}`);
  await says(`Withdrawal cleared ${pastDay(yesterday)}`);
  await says('BATCH B1 · 2.5ml each');
  await says('BATCH B1');

  await press('Export for the assessor');
  await expect.poll(() => shared.at(-1)?.title).toBe('Medicine book');
  const { address = '' } = shared.at(-1)!;
  expect(address).toMatch(new RegExp(`/cache/Tavrel-medicine-book-${today}.csv$`));
  expect(await readText(address)).toBe(
    [
      'Date,Animal,Product,Batch,Dose,Withdrawal days,Withdrawal until',
      `"${today}","120 ewes","'=Wormer","B1","2.5ml each","0","${today}"`,
      `"${yesterday}","UK349217100001","Drench, ""strong""","B1","","0","${yesterday}"`,
    ].join('\n'),
  );

  rmSync(join(home(), 'cache'), { recursive: true });
  writeFileSync(join(home(), 'cache'), 'no folder'); // so no file can be written there
  await press('Export for the assessor');
  await expect.poll(() => asked.at(-1)?.title).toBe("Couldn't make the file");
});

test('a medicine bought needs only its name', async () => {
  render(<NewMedicinePurchase />);
  await type('Name of medicine', ' ');
  await press('Save — into the purchase record');
  await expect.poll(() => asked.at(-1)?.title).toBe('Which medicine?');
  expect(await medicinePurchases()).toEqual([]);

  await type('Name of medicine', ' Drench ');
  await press('Save — into the purchase record');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(await medicinePurchases()).toMatchObject([
    {
      product: 'Drench',
      purchasedAt: todayHere(),
      quantity: null,
      batch: null,
      expiry: null,
      supplier: null,
      bottleNo: null,
    },
  ]);
});

test('a medicine to get rid of is picked off the last ones bought, or typed', async () => {
  const bought = (product: string, daysAgo: number, batch?: string) =>
    addMedicinePurchase({ product, batch, bottleNo: String(daysAgo), purchasedAt: addDays(today, -daysAgo) });
  for (const back of [3, 2, 1]) await bought(back % 2 ? 'Drench' : ' drench', back, back % 2 ? 'B1' : 'b1 ');
  await bought('Drench', 4);
  for (let back = 5; back < 16; back++) await bought(`Vaccine ${back}`, back, 'V1');

  render(<MedicineDisposal />);
  await says(/^batch B1 · bottle 1 · bought/);
  const cards = screen.getAllByRole('button').map(({ textContent }) => textContent);
  expect(cards.filter((words) => /bought/.test(words!))).toHaveLength(12);
  expect(screen.getAllByText('Drench')).toHaveLength(2);
  expect(screen.queryByText('Vaccine 15')).toBeNull();

  await press(/^Drench\s*batch B1/);
  await type('Batch', 'b2');
  await press('Clinical waste collection');
  await press('Somewhere else');
  expect(screen.getByLabelText<HTMLInputElement>('Where it went').value).toBe('');
  await type('Where it went', 'Back to Ann');
  await press('Back to the vet or supplier');
  await press('Save — into the disposal record');
  await expect.poll(() => router.back.mock.calls.length).toBe(1);
  expect(await medicineDisposals()).toMatchObject([
    {
      product: 'Drench',
      batch: 'B2',
      bottleNo: '1',
      quantity: null,
      disposedAt: todayHere(),
      route: 'Back to the vet or supplier',
    },
  ]);
});

test('a product is asked about once, and stays under the question while the farmer looks at it', async () => {
  const given = { batch: 'B1', withdrawalDays: 0, treatedAt: today, animals: [{ id: 'a', tag: 'UK1' }] };
  render(<AntibioticCollation />);
  await says('No treatments recorded in these dates.');
  for (const dose of ['10ml each', '1 L', '2.5ml/kg']) await recordTreatment({ ...given, product: 'Penicillin', dose });
  await says('3 treatments · 1,010 ml');
  await says('1 with no amount we could add up');
  await says("Mark at least one antibiotic above and it's ready to send.");

  await press('Antibiotic');
  await screen.findByRole('button', { name: '✓ Antibiotic' });
  await says('Which of these are antibiotics?');
  await press('Send to the vet');
  await expect.poll(() => shared.at(-1)?.title).toBe(`Antibiotic Collation ${today}`);
  expect(await readText(shared.at(-1)!.address!)).toContain('1,010 ml');

  await press('This year');
  await says('Antibiotics — goes to the vet');
  expect(screen.queryByText('Which of these are antibiotics?')).toBeNull();
  await press('Not an antibiotic');
  await screen.findByRole('button', { name: '✓ Not an antibiotic' });
  expect(screen.queryByText('Not antibiotics — left off')).toBeNull();
  await press('View');
  await expect.poll(() => printed.at(-1)).toContain('Nothing recorded yet.');
});
