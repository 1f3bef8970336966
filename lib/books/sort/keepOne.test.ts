import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { inDocuments, listFolder, writeText } from '@/lib/device/files';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { newReceipt, saveReceipt } from '@/lib/money/papers/receiptForm';
import { NO_BILL } from '@/lib/money/totals/billsPaid';
import { write } from '@/lib/store/db';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { cropInputs } from '@/lib/store/land/cropInputs';
import { duplicateReceipts } from '@/lib/store/money/duplicates';
import { addReceipt, deleteReceipt, listReceipts, setReceiptPhotoUrl } from '@/lib/store/money/receipts';
import { update } from '@/lib/store/rows';
import { keepOne } from './keepOne';

freshFarm();
freshHost();
afterEach(() => void vi.useRealTimers());

/** They are written down one after the other, the later their number. */
async function copy(minute: number, photoUri?: string) {
  const id = await addReceipt({ supplier: 'Ridge', total: 12.5, spentAt: '2026-05-01', photoUri });
  await write((db) => update(db, 'receipts', id, { createdAt: `2026-05-01T09:0${minute}:00.000Z` }));
  return id;
}
const receiptIds = async () => (await listReceipts()).map(({ id }) => id);

test.each([
  // Where the photos of three copies are: each phone may know of others. Then, what the first one has.
  [['', 'phone', 'phone, host'], { photoUri: 'bills/1.jpg', photoUrl: 'sent anew' }],
  [['', '', 'host'], { photoUri: null, photoUrl: 'farm/2.jpg' }],
  [['', 'no file', 'phone'], { photoUri: 'bills/2.jpg', photoUrl: 'sent anew' }],
  [['host', 'phone', ''], { photoUri: 'bills/1.jpg', photoUrl: 'farm/0.jpg' }],
  [['phone, host', 'phone', ''], { photoUri: 'bills/0.jpg', photoUrl: 'farm/0.jpg' }],
])(
  'the first of several copies is kept, and has a photo on every phone: %j',
  async (photos, { photoUri, photoUrl }) => {
    await createFarmBackup('Hill Farm');
    const ids: string[] = [];
    for (const [minute, where] of photos.entries()) {
      const file = inDocuments(`bills/${minute}.jpg`);
      if (where.includes('phone')) await writeText(file, 'a photo');
      ids.push(await copy(minute, /phone|file/.test(where) ? file : undefined));
      if (where.includes('host')) await setReceiptPhotoUrl(ids[minute]!, `farm/${minute}.jpg`);
    }
    const [group] = await duplicateReceipts();
    await keepOne(group!);
    await syncNow();
    expect(await listReceipts()).toEqual([
      expect.objectContaining({
        id: ids[0],
        photoUri: photoUri && inDocuments(photoUri),
        photoUrl: photoUrl === 'sent anew' ? expect.stringContaining(`/${ids[0]}.jpg`) : photoUrl,
      }),
    ]);
    const left = await listFolder(inDocuments('bills')).catch(() => []);
    expect(left.map((name) => `bills/${name}`)).toEqual(photoUri ? [photoUri] : []);
  },
);

test('the kept one takes over the VAT, and what the farmer said of a copy', async () => {
  const [, second, third] = [await copy(0), await copy(1), await copy(2)];
  await write((db) => update(db, 'receipts', second, { vat: 0 }));
  await write((db) => update(db, 'receipts', third, { vat: 2, note: NO_BILL }));
  const [group] = await duplicateReceipts();
  await keepOne(group!);
  expect(await listReceipts()).toMatchObject([{ vat: 0, note: NO_BILL }]);
});

test('of copies without a photo the first is kept, or the next where another phone has deleted that', async () => {
  const [first, second] = [await copy(0), await copy(1), await copy(2)];
  const [group] = await duplicateReceipts();
  await deleteReceipt(first);
  await wholeOrNot(() => keepOne(group!));
  expect(await receiptIds()).toEqual([second]);
  await keepOne(group!);
  expect(await receiptIds()).toEqual([second]);
});

test('what was bought once stands once in the medicine book and among the crop inputs', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const answers = { ...newReceipt(), supplier: 'Ridge', total: '12.50', spentAt: '2026-05-01' };
  const bottle = { product: 'Meloxicam', batch: 'A1' };
  const seed = { kind: 'seed', product: 'Barley', batch: 'L7' };
  const readings = [
    { medicines: [bottle, bottle], inputs: [] },
    { medicines: [bottle, { ...bottle, product: ' meloxicam' }, { ...bottle, batch: 'B2' }], inputs: [seed] },
    { medicines: [bottle], inputs: [seed] },
  ];
  for (const [minute, lines] of readings.entries()) {
    vi.setSystemTime(`2026-05-01T09:0${minute}Z`);
    await saveReceipt(answers, lines);
  }
  const [group] = await duplicateReceipts();
  await wholeOrNot(() => keepOne(group!));
  expect((await medicinePurchases()).map(({ batch }) => batch).sort()).toEqual(['A1', 'A1', 'B2']);
  expect(await cropInputs()).toMatchObject([{ batch: 'L7' }]);
});
