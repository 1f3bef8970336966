import type { Page } from 'playwright-core';
import { writeRecords } from '@/dev/host/records';
import type { AnyRow } from '@/lib/link/sync/merge';
import type { Synced } from '@/lib/store/schema';
import { farmCode, type appWithHost } from './app';

/** Another phone has sent these rows; the page's own phone then syncs, as it does after any save. */
export async function othersWrite(app: ReturnType<typeof appWithHost>, page: Page, table: Synced, ...rows: AnyRow[]) {
  writeRecords(app.service.db, farmCode(app), table, rows);
  await page.evaluate(() => globalThis.__tavrelOnChange!());
}
