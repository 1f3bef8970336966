import { hmrcStatus, sendNewest } from '@/lib/books/hmrc';
import { getBusinessProfile } from '@/lib/store/money/business';
import { itsaStatus } from './itsa';

const isListed = async () => (await hmrcStatus()).itsa === true;

/** Whether HMRC lists the farm for Income Tax, which only a sole trader can be. */
export async function isOnIncomeTax() {
  if ((await getBusinessProfile()).type !== 'sole') return false;
  if (await isListed()) return true;
  // What was only just set in Farm settings may still be on its way to the service host.
  return !(await itsaStatus()).soleTrader && (await sendNewest()) && isListed();
}
