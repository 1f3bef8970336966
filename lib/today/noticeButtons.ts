import type { NoticeButton } from '@/lib/device/notify';

const OPEN: NoticeButton = { id: 'open', title: 'Open', opens: true };
const TOMORROW: NoticeButton = { id: 'tomorrow', title: 'Remind me tomorrow' };

/** The buttons under each category of notice; the service host's notices use the same names. */
export const CATEGORIES = {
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
} satisfies Record<string, readonly NoticeButton[]>;
