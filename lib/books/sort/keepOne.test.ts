import { afterEach, expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { inDocuments, listFolder, writeText } from '@/lib/device/files';
import { newReceipt, saveReceipt } from '@/lib/money/papers/receiptForm';
import { medicinePurchases } from '@/lib/store/health/medicines';
import { cropInputs } from '@/lib/store/land/cropInputs';
import { duplicateReceipts } from '@/lib/store/money/duplicates';
import { addReceipt, deleteReceipt, listReceipts, setReceiptPhotoUrl } from '@/lib/store/money/receipts';
import { keepOne } from './keepOne';

freshFarm();
afterEach(() => void vi.useRealTimers());

const copy = (photoUri?: string) => addReceipt({ supplier: 'Ridge', total: 12.5, spentAt: '2026-05-01', photoUri });
const receiptIds = async () => (await listReceipts()).map(({ id }) => id);

test.each([
  ['the one with a photo that other phones see', [undefined, 'bills/1.jpg', 'bills/2.jpg'], 2, 2],
  ['one with a photo on this phone', [undefined, 'bills/1.jpg', 'bills/2.jpg'], undefined, 1],
])('of several copies %s is kept', async (_, photos, uploaded, kept) => {
  const ids: string[] = [];
  for (const photo of photos) {
    if (photo) await writeText(inDocuments(photo), 'a photo');
    ids.push(await copy(photo && inDocuments(photo)));
  }
  if (uploaded) await setReceiptPhotoUrl(ids[uploaded]!, 'farm/photo.jpg');
  const [group] = await duplicateReceipts();
  await keepOne(group!);
  expect(await receiptIds()).toEqual([ids[kept]]);
  expect(await listFolder(inDocuments('bills'))).toEqual([photos[kept]!.replace('bills/', '')]);
});

test('of copies without a photo the first is kept, or the next where another phone has deleted that', async () => {
  const [first, second] = [await copy(), await copy(), await copy()];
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
