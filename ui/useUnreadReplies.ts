import { unreadReplies } from '@/lib/link/support/unread';
import { useWatched } from './kit/useWatched';

export const useUnreadReplies = () => useWatched(unreadReplies);
