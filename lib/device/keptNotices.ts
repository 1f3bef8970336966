import type { Notice, NoticeButton, Press, Scheduled } from './notify';

// What stands for the phone's notification service where there is none: it keeps what was asked of it, so that the
// browser can show a notice when its time comes and a test can look and press.

export type Kept = Scheduled & { at: Date };

/** Notices still to come, and those already shown. */
export const waiting: Kept[] = [];
export const shown: Kept[] = [];
export const buttonsOf: Record<string, readonly NoticeButton[]> = {};

let count = 0;
let act: ((press: Press) => Promise<unknown>) | undefined;

/** Keeps a notice for that moment, or for so many seconds from now. */
export function keep(notice: Notice, list: Kept[], when: Date | number = 0): Kept {
  const at = typeof when === 'number' ? new Date(Date.now() + when * 1000) : when;
  const kept = { ...notice, id: notice.id ?? `notice-${Date.now()}-${++count}`, at };
  drop(kept.id);
  list.push(kept);
  return kept;
}

export function drop(id: string, list = waiting) {
  const index = list.findIndex((notice) => notice.id === id);
  if (index >= 0) list.splice(index, 1);
}

/** Presses a notice, or the button of that title under it, and waits for what follows. */
export async function pressNotice(notice: Scheduled, title?: string, text?: string) {
  const buttons = buttonsOf[notice.category ?? ''] ?? [];
  const button = buttons.find((one) => one.title === title);
  if (title && !button) throw new Error(`“${notice.title}” has no button “${title}”.`);
  await act?.({ id: `${notice.id} ${button?.id ?? ''}`, notice, button: button?.id, text });
}

export const setButtons = async (category: string, buttons: readonly NoticeButton[]) =>
  void (buttonsOf[category] = buttons);

export const listenForActions = (next: (press: Press) => Promise<unknown>) => void (act = next);
export const scheduled = async (): Promise<Scheduled[]> => [...waiting];
export const cancelNotice = async (id: string) => drop(id);
export const cancelAllNotices = async () => void (waiting.length = 0);
export const dismissNotice = async (id: string) => drop(id, shown);
