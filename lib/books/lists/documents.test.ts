import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import type { Fault } from '@/dev/host/server';
import { sentInvoice } from '@/dev/sentInvoice';
import { Told } from '@/lib/device/dialogs';
import { inDocuments, writeBase64 } from '@/lib/device/files';
import { opened } from '@/lib/device/links.node';
import { setOffline } from '@/lib/device/network.node';
import { printed } from '@/lib/device/printer.node';
import { getFarmCode } from '@/lib/link/call';
import { Refused } from '@/lib/link/failures';
import { noteClosed } from '@/lib/link/farm/closedFarm';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { syncNow } from '@/lib/link/sync/sync';
import { blankLine, invoiceSums } from '@/lib/money/invoice/invoiceLines';
import { write } from '@/lib/store/db';
import { addBill, getBill } from '@/lib/store/money/bills';
import { setBusinessDetails } from '@/lib/store/money/business';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { openBill } from './billDocument';
import { openInvoice } from './invoiceDocument';

freshFarm();
const host = freshHost();
beforeEach(() => {
  opened.length = printed.length = 0;
  setOffline(false);
});

const PHOTO = inDocuments('bills/1.jpg');
const wordsOf = (error: unknown) => (error instanceof Told ? error.words[0] : String(error));
const forget = () => host.db.exec('DELETE FROM files');

/** The paths asked from now on, but for the phone's own business. */
function followed() {
  const requests: string[] = [];
  host.fault = (path) => void (path !== '/api/sync' && requests.push(path));
  return requests;
}

/** What the browser inside the app is shown. */
const lastOpened = async () => (opened.length ? (await fetch(opened.at(-1)!)).text() : null);

async function bill({ isEmailed = false, photoUri }: { isEmailed?: boolean; photoUri?: string } = {}) {
  const billId = await addBill({ payee: 'Border Feeds', dueDate: '2026-09-30', amount: 12.5, photoUri });
  const id = isEmailed ? `em-${billId}` : billId;
  await write((db) =>
    db.run('UPDATE bills SET id = ?, source = ? WHERE id = ?', id, isEmailed ? 'email' : null, billId),
  );
  return async () => (await getBill(id))!;
}

test('a photographed bill shows the photo, and on a phone without it the copy that went up', async () => {
  await writeBase64(PHOTO, 'Zm9v');
  const get = await bill({ photoUri: PHOTO });
  await createFarmBackup('Hill Farm');
  await syncNow();
  expect((await get()).docPath).toContain('/bill-');
  expect(await openBill(await get())).toEqual({ photo: PHOTO });
  expect(await openBill({ ...(await get()), photoUri: null })).toBeNull();
  expect(await lastOpened()).toBe('foo');
  forget();
  expect(await openBill({ ...(await get()), photoUri: null })).toEqual({
    lacks: expect.stringMatching(/no longer kept/),
  });
});

test('an e-mailed bill gets its document back out of the e-mail, also where the first one is gone', async () => {
  const get = await bill({ isEmailed: true });
  await expect(openBill(await get()).catch(wordsOf)).resolves.toBe('Not joined up yet');
  await createFarmBackup('Hill Farm');
  await syncNow();
  const requests = followed();
  const open = async () => [await openBill(await get()), (await lastOpened())?.includes('Border Feeds')];
  expect(await open()).toEqual([null, true]);
  expect(await open()).toEqual([null, true]);
  expect(requests).toEqual(['/api/inbound']);
  forget();
  expect(await open()).toEqual([null, true]);
  await writeBase64(PHOTO, 'Zm9v');
  expect(await openBill({ ...(await get()), photoUri: PHOTO })).toBeNull(); // the document says more than the photo
});

test.each<{ what: string; says: string; answer?: Refused | object; fault?: Fault; offline?: boolean }>([
  { what: 'whose e-mail is gone', answer: new Refused(404), says: "Couldn't get it back: The email" },
  { what: 'of which nothing comes back', answer: {}, says: "Couldn't get it back: The email" },
  { what: 'at a host that fails', fault: 'error', says: "Couldn't get it back: The service host failed" },
  { what: 'without signal', fault: 'lost', offline: true, says: 'No signal: Try again when you have bars.' },
  { what: 'behind a hotel’s Wi-Fi', fault: 'page', says: 'No answer: Try again in a minute.' },
])('the document of an e-mailed bill $what', async ({ says, answer, fault, offline }) => {
  const get = await bill({ isEmailed: true });
  await createFarmBackup('Hill Farm');
  if (answer) host.answers['/api/inbound'] = answer;
  host.fault = (path) => (path === '/api/inbound' ? fault : undefined);
  setOffline(!!offline);
  await expect(openBill(await get())).rejects.toThrow(says);
  expect([(await get()).docPath, opened]).toEqual([null, []]);
});

test('an invoice without a copy on the service host is made anew and kept, as often as the copy is lost', async () => {
  const job = { customerAddress: 'Top Barn', bank: { accountNumber: '31415926' } }; // not the business's own account
  const get = await sentInvoice({ job });
  await openInvoice(await get());
  expect([printed.length, opened]).toEqual([1, []]); // no farm to keep it for
  expect(printed[0]).toMatch(/Top Barn.*Baling &lt;big&gt;/s);
  expect(printed[0]).not.toContain('31415926');
  await createFarmBackup('Hill Farm');
  const requests = followed();
  for (let i = 0; i < 2; i++) {
    await openInvoice(await get());
    expect(await lastOpened()).toContain('INV-0042');
    await openInvoice(await get());
    expect(requests).toHaveLength(i + 1);
    forget();
  }
  await noteClosed((await getFarmCode())!);
  await openInvoice(await get());
  expect(printed).toHaveLength(2);
});

const GB = 'GB 980 7806 84';
test.each([
  ['registered', 20, 'none', GB, 'VAT GB 980 7806 84'],
  ['registered', 20, 'flat', '123456', null], // a certificate's number isn't a VAT number
  ['the flat rate', 4, 'registered', GB, null],
  ['the flat rate', 4, 'none', '123456', 'Flat rate certificate no. 123456'],
  ['not registered', 0, 'registered', GB, 'VAT GB 980 7806 84'],
])(
  'an invoice from when the farm was %s, at %i per cent, made anew when it is %s',
  async (_, pct, scheme, vatNumber, says) => {
    const { items, total } = invoiceSums([{ ...blankLine(String(pct)), description: 'Baling', amount: '100' }], true);
    const get = await sentInvoice({ items, total });
    await setBusinessDetails({ vatNumber });
    await setVatScheme(scheme);
    await openInvoice(await get());
    const words = printed[0]!.replace(/<[^>]*>/g, ' ');
    expect(/(VAT|Flat rate certificate no\.) (GB )?\d[\d ]+\d/.exec(words)?.[0] ?? null).toBe(says);
    expect(/Flat rate addition/.test(words)).toBe(pct === 4);
  },
);

test('an invoice that can’t be kept is printed; one that can’t be had says why', async () => {
  const get = await sentInvoice();
  await createFarmBackup('Hill Farm');
  host.answers['/api/invoice'] = new Refused(413);
  await openInvoice(await get());
  expect(printed).toHaveLength(1);
  host.fault = () => 'lost';
  await expect(openInvoice(await get()).catch(wordsOf)).resolves.toBe("Couldn't open it");
  const address = process.env.EXPO_PUBLIC_SERVICE_HOST;
  process.env.EXPO_PUBLIC_SERVICE_HOST = 'http://localhost:1';
  await expect(openInvoice({ ...(await get()), docPath: 'kept.pdf' }).catch(wordsOf)).resolves.toBe("Couldn't open it");
  process.env.EXPO_PUBLIC_SERVICE_HOST = address;
  await expect(openInvoice({ ...(await get()), items: '[]' }).catch(wordsOf)).resolves.toBe(
    'Nothing kept for this one',
  );
  expect(opened).toEqual([]);
});
