import { getBusinessProfile } from '@/lib/store/money/business';
import { hmrcStatus } from './hmrc';

/** Whether HMRC lists the farm for Income Tax, which only a sole trader can be. */
export const isOnIncomeTax = async () =>
  (await getBusinessProfile()).type === 'sole' && (await hmrcStatus()).itsa === true;
