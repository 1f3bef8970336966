import { getFarmCode } from '@/lib/link/call';
import { listSupportMessages } from '@/lib/store/talk/support';

/** How often an open chat asks for replies, in ms. */
export const SUPPORT_POLL_MS = 10_000;

/** Where a farmer without a farm code, whom no chat can answer, may write. */
export const CONTACT_EMAIL = process.env.EXPO_PUBLIC_CONTACT_EMAIL ?? 'help@tavrel.example';

/** The talk with the support team, the newest message first. It is tied to the farm's backup: there is none without. */
export const readChat = async () => ({
  hasFarm: !!(await getFarmCode()),
  messages: (await listSupportMessages()).reverse(),
});
