import type { Farm } from '@/lib/link/actions';
import type { BusinessSnapshot } from '@/lib/store/money/business';
import type { LedgerUpdate } from '@/lib/store/money/ledgerSent';
import type { Row, Synced } from '@/lib/store/schema';
import type { Copy } from './merge';

declare module '@/lib/link/actions' {
  interface SyncActions {
    forget: { ask: Farm & { items: RowRef[] }; reply: object };
    /** The host gets the copy's rows as lists. */
    push: { ask: Farm & { data: Copy; business?: BusinessSnapshot; taken?: number }; reply: { upserted?: number } };
    pull: { ask: Farm & { all?: true }; reply: { data?: PullPayload; number?: number } };
  }
}

export type RowRef = { table: string; id: string };

/** The farm as the service host holds it. Any part may be missing, and then changes nothing. */
export type PullPayload = { [T in Synced]?: Partial<Row<T>>[] } & {
  jobReplies?: Partial<Row<'job_replies'>>[];
  business?: BusinessSnapshot;
  ledger?: LedgerUpdate;
  ctsBirths?: { animalId: string; inBatch?: boolean; note?: string | null }[];
  tombstones?: RowRef[];
};
