import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { onPhone } from '@/dev/onPhone';
import { inDocuments, writeText } from '@/lib/device/files';
import { Refused } from '@/lib/link/failures';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { addBill, getBill, setBillDocPath, updateBill } from '@/lib/store/money/bills';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { billPhotoKey, type UploadPhoto } from './photos';

freshFarm();
const host = freshHost();

const bill = { payee: 'Vet', dueDate: '2027-01-02' };
const held = () => host.db.prepare('SELECT path, content FROM files ORDER BY path').all() as Held[];
type Held = { path: string; content: Uint8Array };
const texts = () => held().map(({ content }) => Buffer.from(content).toString());

async function photo(name: string) {
  const file = inDocuments(name);
  await writeText(file, name);
  return file;
}

test('photos go up once; one that fails goes with the next run, and one that is gone holds nothing up', async () => {
  await addReceipt({ supplier: 'Gone', spentAt: '2027-01-01', photoUri: inDocuments('gone.jpg') });
  await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri: await photo('receipt.jpg') });
  const emailed = await addBill({ ...bill, photoUri: await photo('kept.jpg') });
  await setBillDocPath(emailed, 'farm/emailed.pdf');
  const replaced = await addBill({ ...bill, photoUri: await photo('one.jpg') });
  let sent = 0;
  host.fault = (path) => (path === '/api/photo' && sent++ === 0 ? 'error' : undefined);
  await createFarmBackup('Hill Farm');
  expect(texts()).toEqual(['one.jpg']);
  await syncNow();
  await updateBill(replaced, { ...bill, photoUri: await photo('two.jpg') });
  await syncNow();
  await syncNow();
  expect([texts().sort(), sent]).toEqual([['one.jpg', 'receipt.jpg', 'two.jpg'], 4]);
  expect((await getBill(replaced))?.docPath).toMatch(/\/bill-\w+-two\.jpg$/);
  expect((await getBill(emailed))?.docPath).toBe('farm/emailed.pdf');
  const sentUp = (await listReceipts()).filter(({ photoUrl }) => photoUrl);
  expect(sentUp.map(({ supplier }) => supplier)).toEqual(['Store']);
});

test('a photo that is refused as too large is sent once, and the others all the same', async () => {
  const [large, small] = [await photo('large.jpg'), await photo('small.jpg')];
  for (const photoUri of [large, small]) await addReceipt({ supplier: 'Store', spentAt: '2027-01-01', photoUri });
  const sent: string[] = [];
  host.answers['/api/photo'] = (body, usual) => {
    const name = Buffer.from((body as UploadPhoto['ask']).imageBase64, 'base64').toString();
    sent.push(name);
    if (name === 'large.jpg') throw new Refused(413);
    return usual();
  };
  await createFarmBackup('Hill Farm');
  await syncNow();
  expect([sent.sort(), texts()]).toEqual([['large.jpg', 'small.jpg'], ['small.jpg']]);
});

test('of two photos that two phones took of one bill, the later one shows on both and nothing goes up again', async () => {
  const id = await addBill({ ...bill, photoUri: await photo('mine.jpg') });
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await updateBill(id, { ...bill, photoUri: await photo('theirs.jpg') });
    await syncNow();
  });
  let sent = 0;
  host.fault = (path) => void (path === '/api/photo' && sent++);
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await onPhone('partner', syncNow);
  }
  expect(sent).toBe(0);
  expect(await getBill(id)).toMatchObject({ photoUri: null, docPath: expect.stringContaining('theirs') });
});

test("a photo's key names the bill and the file with plain letters alone", () => {
  const key = billPhotoKey('a/../b_1-x', 'file:///photos/IMG 2027-01-01 at 12.30.59.jpeg');
  expect(key).toBe('bill-ab1-x-20270101at123059');
});
