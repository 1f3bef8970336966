import { watched } from '@/lib/base/watched';

/** How many replies of the support staff are unread. None are at each launch, until somebody counts. */
export const unreadReplies = watched(0);

export const setUnreadReplies = (count: number) => unreadReplies.set(count);
