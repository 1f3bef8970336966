import { unreadReplies } from '@/lib/link/unread';
import { useWatched } from './kit/useWatched';

export const useUnreadReplies = () => useWatched(unreadReplies);
