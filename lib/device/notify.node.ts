import { keep, shown, waiting } from './keptNotices';
import type { Notice } from './notify';

export { cancelAllNotices, cancelNotice, dismissNotice, listenForActions, scheduled, setButtons } from './keptNotices';
/** For tests: what was asked, and a finger. */
export { buttonsOf, pressNotice, shown, waiting } from './keptNotices';

/** What the phone and the farmer say to notices, and the token that the push service would give; tests change them. */
export const phone = {
  allowed: true,
  answer: true,
  asked: 0,
  showsWhileOpen: false,
  token: 'push-token',
  /** Fails to schedule a notice with this text. */
  refuses: '',
};

export const showWhileOpen = () => void (phone.showsWhileOpen = true);
export const mayNotify = async () => phone.allowed;

export async function askToNotify() {
  if (phone.allowed) return true;
  phone.asked++;
  return (phone.allowed = phone.answer);
}

export const notifyNow = async (notice: Notice) => void keep(notice, shown);
export async function schedule(notice: Notice, when: Date | number) {
  if (phone.refuses && notice.body === phone.refuses) throw new Error('The phone refused the notice.');
  keep(notice, waiting, when);
}
export const pushToken = async (projectId: string) => `${phone.token} ${projectId}`.trim();
