import { beforeEach, expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { inDocuments, listFolder, readText, writeText } from '@/lib/device/files';
import { opened } from '@/lib/device/links.node';
import { printed, printer } from '@/lib/device/printer.node';
import { shared } from '@/lib/device/share.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import { openFarmDoc, sharePdf, stamped, viewPdf } from './documents';

freshFarm();
const host = freshHost();
beforeEach(() => {
  for (const list of [opened, printed, shared]) list.length = 0;
  printer.makesPdfs = true;
});

test('a viewed page is kept under its name and opens from there', async () => {
  await createFarmBackup('Hill Farm');
  await viewPdf('<p>old</p>', 'holding-register');
  await viewPdf('<p>new</p>', 'holding-register');
  expect(opened[0]).toBe(opened[1]);
  const page = await fetch(opened[1]!);
  expect([page.headers.get('content-type'), await page.text()]).toEqual(['application/pdf', '<p>new</p>']);
  expect(printed).toEqual([]);
});

test.each([
  ['without a farm on the service host', () => {}],
  ['without a signal', () => backedUp(() => (host.fault = () => 'lost'))],
  ['where the service host fails', () => backedUp(() => (host.fault = () => 'error'))],
  ['where a Wi-Fi’s own page answers', () => backedUp(() => (host.fault = () => 'page'))],
  ['where no PDF can be made', () => backedUp(() => (printer.makesPdfs = false))],
])('%s, a page to view is printed', async (_, arrange) => {
  await arrange();
  await viewPdf('<p>register</p>', 'holding-register');
  expect([printed, opened]).toEqual([['<p>register</p>'], []]);
});

async function backedUp(then: () => void) {
  await createFarmBackup('Hill Farm');
  then();
}

test('a document’s path and the farm’s code can hold any sign', async () => {
  await openFarmDoc('a b/INV&1.pdf', 'X+Y');
  expect(opened).toEqual([expect.stringMatching(/\/api\/photo\?path=a%20b%2FINV%261\.pdf&code=X%2BY$/)]);
});

test('a shared page is a file called by its title, and the next one takes its place', async () => {
  const title = ' Herd  2026/27: "spring" ';
  await sharePdf('<p>a long first one</p>', title);
  await sharePdf('<p>new</p>', title);
  const address = inDocuments('Herd 2026 27 spring.pdf');
  expect(shared).toEqual([
    { address, title },
    { address, title },
  ]);
  expect(await readText(address)).toBe('<p>new</p>');
  expect(await listFolder(inDocuments())).toEqual(['Herd 2026 27 spring.pdf']);
});

test('a page that can’t be kept is shared all the same', async () => {
  await writeText(`${inDocuments('Herd.pdf')}/in-the-way`, '');
  await sharePdf('<p>herd</p>', 'Herd');
  expect(shared).toEqual([{ address: expect.stringContaining('/cache/'), title: undefined }]);
  expect(await readText(shared[0]!.address!)).toBe('<p>herd</p>');
});

test('a file is dated by the day that the records go by', () => {
  expect(stamped('Antibiotic: Collation', new Date('2026-06-01T00:30+01:00'))).toBe('Antibiotic Collation 2026-05-31');
});
