import { connectHmrc } from '@/lib/books/hmrc';
import { setNino } from '@/lib/books/incomeTax';
import { opened, signIns } from '@/lib/device/links.node';
import { createFarmBackup } from '@/lib/link/farm';
import { setBusinessProfile } from '@/lib/store/money/business';

/** Makes the phone's farm a sole trader's that HMRC's test service knows for Income Tax. */
export async function soleTrader() {
  await setBusinessProfile({ type: 'sole' });
  await createFarmBackup('Hill Farm');
  await setNino('QQ 12 34 56 C');
  signIns.push('tavrel://hmrc-connected?ok=1');
  await connectHmrc();
  await fetch(`${opened.at(-1)}&go=on`, { redirect: 'manual' });
}
