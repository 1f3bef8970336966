import { connectLedger, ledgerStatus } from '@/lib/books/ledger/ledgerLink';
import { opened } from '@/lib/device/links.node';
import { createFarmBackup } from '@/lib/link/farm/farm';
import type { LedgerProvider } from '@/lib/store/money/ledgerSent';

/** Puts the farm on the service host, and signs it in to a ledger as the farmer does on the page that opens. */
export async function farmAtLedger(provider: LedgerProvider) {
  await createFarmBackup('Hill Farm');
  await connectLedger(provider);
  await fetch(`${opened.pop()}&go=1`, { redirect: 'manual' });
  await ledgerStatus();
}
