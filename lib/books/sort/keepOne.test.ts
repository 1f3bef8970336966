import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { inDocuments, listFolder, writeText } from '@/lib/device/files';
import { newReceipt, saveReceipt } from '@/lib/money/papers/receiptForm';
import { write } from '@/lib/store/db';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { cropInputs } from '@/lib/store/land/cropInputs';
import { duplicateReceipts } from '@/lib/store/money/duplicates';
import { addReceipt, deleteReceipt, listReceipts, setReceiptPhotoUrl } from '@/lib/store/money/receipts';
import { update } from '@/lib/store/rows';
import { keepOne } from './keepOne';

freshFarm();
afterEach(() => void vi.useRealTimers());

/** They are written down one after the other, the later their number. */
async function copy(minute: number, photoUri?: string) {
  const id = await addReceipt({ supplier: 'Ridge', total: 12.5, spentAt: '2026-05-01', photoUri });
  await write((db) => update(db, 'receipts', id, { createdAt: `2026-05-01T09:0${minute}:00.000Z` }));
  return id;
}
const receiptIds = async () => (await listReceipts()).map(({ id }) => id);

test.each([
  // Each phone may know of other photos: one that was sent already, or that only it has.
  [[undefined, '1.jpg', '2.jpg'], 2, '1.jpg'],
  [['0.jpg', undefined, '2.jpg'], undefined, '0.jpg'],
])('of several copies the first is kept, and takes over a photo: %o', async (photos, uploaded, photo) => {
  const ids: string[] = [];
  for (const [minute, name] of photos.entries()) {
    if (name) await writeText(inDocuments(`bills/${name}`), 'a photo');
    ids.push(await copy(minute, name && inDocuments(`bills/${name}`)));
  }
  if (uploaded) await setReceiptPhotoUrl(ids[uploaded]!, 'farm/photo.jpg');
  const [group] = await duplicateReceipts();
  await keepOne(group!);
  const photoUrl = uploaded ? 'farm/photo.jpg' : null;
  expect(await listReceipts()).toMatchObject([{ id: ids[0], photoUrl, photoUri: inDocuments(`bills/${photo}`) }]);
  expect(await listFolder(inDocuments('bills'))).toEqual([photo]);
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
