import { drop, keep, pressNotice, shown, waiting, type Kept } from './keptNotices';
import type { Notice } from './notify';

// A browser shows notices only while the page is open, and without buttons.

export { cancelAllNotices, cancelNotice, dismissNotice, listenForActions, scheduled, setButtons } from './keptNotices';

/** A browser always shows them. */
export const showWhileOpen = () => {};

export const mayNotify = async () => 'Notification' in globalThis && Notification.permission === 'granted';

export const askToNotify = async () =>
  (await mayNotify()) || ('Notification' in globalThis && (await Notification.requestPermission()) === 'granted');

export const notifyNow = async (notice: Notice) => show(keep(notice, shown));

export const schedule = async (notice: Notice, when: Date | number) => wait(keep(notice, waiting, when));

export async function pushToken(_projectId: string): Promise<string> {
  throw new Error('A browser gets no notices from the service host.');
}

const DAY = 86_400_000; // a browser's timer can't wait for a month

function wait(notice: Kept) {
  const left = notice.at.getTime() - Date.now();
  setTimeout(
    () => {
      if (!waiting.includes(notice)) return;
      if (notice.at.getTime() > Date.now()) return wait(notice);
      drop(notice.id);
      shown.push(notice);
      show(notice);
    },
    Math.min(Math.max(left, 0), DAY),
  );
}

function show(notice: Kept) {
  if (!('Notification' in globalThis) || Notification.permission !== 'granted') return;
  const drawn = new Notification(notice.title, { body: notice.body, tag: notice.id });
  drawn.onclick = () => {
    window.focus();
    void pressNotice(notice);
  };
}

// For walks in a browser, which can't see what the system shows.
Object.assign(globalThis, { tavrelNotices: { waiting, shown, press: pressNotice } });
