import { listenForActions, setButtons, showWhileOpen, type NoticeButton, type Press } from '@/lib/device/notify';

const OPEN: NoticeButton = { id: 'open', title: 'Open', opens: true };
const TOMORROW: NoticeButton = { id: 'tomorrow', title: 'Remind me tomorrow' };

/** The buttons under each category of notice; the service host's notices use the same names. */
export const CATEGORIES: Record<string, readonly NoticeButton[]> = {
  bill: [{ id: 'paid', title: 'Mark paid' }, TOMORROW],
  heifer: [
    { id: 'breed', title: 'Keep to breed' },
    { id: 'finish', title: 'Finish' },
  ],
  move: [
    { id: 'move', title: 'Move now' },
    { id: 'week', title: 'Not yet' },
  ],
  service: [
    { id: 'serviced', title: 'Done' },
    { id: 'week', title: 'Remind me next week' },
  ],
  deadline: [TOMORROW, OPEN],
  today: [{ id: 'later', title: 'Remind me in 3 hours' }, OPEN],
  open: [OPEN],
  chat: [{ id: 'reply', title: 'Reply', reply: { send: 'Send', hint: 'Your reply' } }, OPEN],
};

let registered: Promise<unknown> | undefined;

/** Tells the phone of the categories, once however many ask. One that it refuses costs the others nothing. */
export const setupNotificationActions = () =>
  (registered ??= Promise.allSettled(
    Object.entries(CATEGORIES).map(([category, buttons]) => setButtons(category, buttons)),
  ));

/** What must be in place before the app draws anything, and when a notice's button starts it without a screen. */
export function prepareNotices() {
  showWhileOpen();
  void setupNotificationActions();
  listenForActions(async (press) => {
    const route = press.notice.data?.screen;
    if (!(await handleNotificationAction(press)) && typeof route === 'string' && route.startsWith('/')) open(route);
  });
}

/** Does what a notice's button stands for; false when the notice's own screen is to be opened instead. */
export async function handleNotificationAction(_press: Press) {
  return false;
}

let opener: ((route: string) => void) | undefined;
let waiting: string | undefined;

function open(route: string) {
  if (opener) opener(route);
  else waiting = route;
}

/**
 * Hands the route of each tapped notice to `handler`, until the function that it returns is called. A route tapped
 * while nobody could open it is handed over at once; of several only the latest.
 */
export function onNotificationOpen(handler: (route: string) => void) {
  opener = handler;
  const route = waiting;
  waiting = undefined;
  if (route) handler(route);
  return () => {
    if (opener === handler) opener = undefined;
  };
}
