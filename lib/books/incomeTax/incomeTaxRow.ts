import { getBusinessProfile } from '@/lib/store/money/business';
import { hmrcStatus } from '@/lib/books/hmrc';

/** Whether HMRC lists the farm for Income Tax, which only a sole trader can be. */
export const isOnIncomeTax = async () =>
  (await getBusinessProfile()).type === 'sole' && (await hmrcStatus()).itsa === true;
