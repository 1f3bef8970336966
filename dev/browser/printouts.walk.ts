import type { Page } from 'playwright-core';
import { afterEach, expect, test, vi } from 'vitest';
import { makeTestHerd } from '@/dev/host/testHerd';
import { html } from '@/lib/base/html';
import { printout, printedTable } from '@/lib/base/printout';
import { blankLine, invoiceSums } from '@/lib/money/invoice/invoiceLines';
import { invoiceHtml } from '@/lib/money/invoice/invoicePage';
import { administrationHtml } from '@/lib/records/pages';
import type { TreatmentRecord } from '@/lib/store/health/treatments';
import { appWithHost, cutSignal, phoneWithFarm, picture, press } from './app';

const app = appWithHost({ testHerd: () => makeTestHerd({ today: '2026-11-04' }) });
afterEach(() => vi.unstubAllEnvs());

/** The holding register, in a browser that notes what it prints: without a screen it has no print dialog. */
async function openRegister() {
  const page = await phoneWithFarm(app);
  await page.context().addInitScript(() => {
    window.print = () => {
      Object.assign(top!, { printed: [top!.document.title, document.documentElement.outerHTML] });
      dispatchEvent(new Event('afterprint'));
    };
  });
  await page.goto('/register');
  await page.getByText(/^\d+ entries$/).waitFor();
  return page;
}

/** Waits until the register was printed, and nothing of it is left behind. */
async function printed(page: Page) {
  type Noted = { printed?: [title: string, page: string] };
  const noted = await page.waitForFunction(() => (window as Noted).printed);
  expect(await noted.jsonValue()).toEqual(['Holding register — cattle', expect.stringContaining('6. Dam')]);
  await page.evaluate(() => delete (window as Noted).printed);
  await expect.poll(() => page.title()).not.toBe('Holding register — cattle');
  expect(await page.locator('iframe').count()).toBe(0);
}

test('the register is printed as a document, also where it was to be viewed and can’t be', async () => {
  const page = await openRegister();
  await picture(page, 'register');
  await press(page, 'Print the register');
  await printed(page);
  for (const name of ['PATH', 'CHROMIUM']) vi.stubEnv(name, ''); // the host has none to make a PDF with
  await press(page, 'View PDF');
  await printed(page);
  await cutSignal(page);
  await press(page, 'View PDF');
  await printed(page);
});

test('the register opens as a PDF, though the browser stops a page that comes late', async () => {
  const page = await openRegister();
  const [shown] = await Promise.all([page.context().waitForEvent('page'), press(page, 'View PDF')]);
  const reply = await fetch(shown.url());
  expect(reply.headers.get('content-type')).toBe('application/pdf');
  expect(await reply.text()).toMatch(/^%PDF-/);
  await shown.close();

  await page.evaluate(() => {
    const { open } = window;
    window.open = () => ((window.open = open), null);
  });
  await press(page, 'View PDF');
  await page.getByText('Ready', { exact: true }).waitFor();
  await picture(page, 'pdf-ready');
  await Promise.all([page.context().waitForEvent('page'), press(page, 'Open')]);
});

test('a long word keeps within its column: a printer would shrink the whole page', async () => {
  const long = 'Cephapirinbenzathinemonohydrate/intramammary@practice.example';
  const typed = { product: long, batch: long, dose: long, administeredBy: long, reason: long };
  const days = { treatedAt: '2026-11-04', withdrawalEnd: '2026-11-24', withdrawalDays: 20 };
  const dose = { animalTag: 'UK341234100017', species: 'cattle', ...days, ...typed } as TreatmentRecord;
  const page = await app.open();
  await page.setContent(administrationHtml([dose]));
  const widths = await page.evaluate(() => {
    const table = document.querySelector('table')!;
    return [table.offsetWidth, table.parentElement!.offsetWidth] as const;
  });
  expect(widths[0]).toBe(widths[1]);
});

const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Safari/604.1';

test('for an iPhone each sheet has a table of its own, headed and no longer than the sheet', async () => {
  const numbers = Array.from({ length: 300 }, (_, i) => i + 1);
  const rows = numbers.map(
    (n) =>
      html`<tr>
        <td>${n}</td>
        <td>${'Terramycin '.repeat(n % 40)}</td>
      </tr>`,
  );
  const head = html`<tr>
    <th>No</th>
    <th>Medicine</th>
  </tr>`;
  const body = html`<h1>Medicines</h1>
    ${printedTable(head, rows)}
    <h2>Few</h2>
    ${printedTable(head, rows.slice(0, 2))}`;
  const page = await app.open('/', { context: { userAgent: IPHONE } });
  await page.setContent(printout({ title: 'Medicines', css: 'td { border: 1px solid }', body }));
  const tables = await page.evaluate(() =>
    [...document.querySelectorAll('table')].map(({ tHead, tBodies: [body], offsetHeight }) => ({
      head: tHead?.textContent?.trim().split(/\s+/),
      numbers: [...body!.rows].map(({ cells }) => Number(cells[0]!.textContent)),
      high: (offsetHeight * 25.4) / 96,
    })),
  );
  expect(tables.flatMap((table) => table.numbers)).toEqual([...numbers, 1, 2]);
  expect(tables.length).toBeGreaterThan(3);
  for (const table of tables) {
    expect(table.head).toEqual(['No', 'Medicine']);
    expect(table.high).toBeLessThan(277);
  }
});

test('an iPhone’s invoice ends each sheet in time, and with no title alone, wherever its lines begin', async () => {
  const page = await app.open('/', { context: { userAgent: IPHONE } });
  const lines = Array.from({ length: 4 }, () => ({
    ...blankLine('20', 'Field 1'),
    description: 'Baling',
    amount: '10',
  }));
  for (let count = 36; count < 48; count++) {
    const fields = Array.from({ length: count }, (_, i) => ({ name: `Field ${i + 1}` }));
    await page.setContent(invoiceHtml({ number: 'INV-0042', ...invoiceSums(lines, true, ['Field 1']), fields }));
    const tables = await page.evaluate(() => {
      const breaks = [...document.querySelectorAll<HTMLElement>('div')].filter(({ style }) => style.breakBefore);
      const tops = [0, ...breaks.map((element) => element.getBoundingClientRect().top)];
      return [...document.querySelectorAll('.lines table')].map((table) => {
        const { top, bottom } = table.getBoundingClientRect();
        const sheet = Math.max(...tops.filter((start) => start <= top));
        return { end: ((bottom - sheet) * 25.4) / 96, last: table.querySelector('tbody tr:last-child')?.className };
      });
    });
    expect(tables.length).toBeGreaterThan(0);
    for (const { end, last } of tables) expect([end < 297 - 12, last], `${count} fields`).toEqual([true, '']);
  }
});
