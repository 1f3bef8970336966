import { listIn, shape, textIn, timeIn, type Reader } from '@/lib/base/shape';
import { deleteFile, download, inDocuments } from '@/lib/device/files';
import type { Farm } from '@/lib/link/actions';
import { atMost } from '@/lib/link/atMost';
import { apiHeaders, call, getFarmCode } from '@/lib/link/call';
import { oneByOne } from '@/lib/link/oneByOne';
import { hostUrl, storedFile } from '@/lib/link/request';
import { writeFor } from '@/lib/link/writeFor';
import { nowIso } from '@/lib/store/ids';
import { meta, setMeta } from '@/lib/store/meta';
import {
  countRepliesSince,
  lastSupportAt,
  saveSupportMessages,
  setSupportImageUri,
  supportPhotosToFetch,
  type SupportWireMessage,
} from '@/lib/store/talk/support';
import { flushSupport, plainId } from './supportQueue';
import { setUnreadReplies } from './unread';

declare module '@/lib/link/actions' {
  interface SyncActions {
    supportPull: {
      ask: Farm & { since: string | null; markRead: boolean };
      reply: { messages?: SupportWireMessage[] };
    };
    supportMediaLink: { ask: Farm & { path: string }; reply: { url?: string } };
  }
}

/** One without an id, a sender or a time would come, and be announced, again with every pull. */
const messagesIn: Reader<SupportWireMessage[]> = listIn(
  shape(
    {
      id: textIn,
      role: textIn as Reader<'farm' | 'team'>,
      body: (body: unknown) => textIn(body) ?? '',
      created_at: timeIn,
      has_image: (value: unknown) => !!value,
    },
    { image_path: textIn, sent_as: textIn },
  ),
);

/** Sends what waits and fetches what is new; gives how many of the new messages the support team wrote. */
export async function pullSupport(markRead = true): Promise<number> {
  const joinCode = await getFarmCode();
  if (!joinCode) return 0;
  await atMost(10, flushSupport()); // no reply waits until a video has gone
  const reply = await call({ action: 'supportPull', joinCode, since: await lastSupportAt(), markRead });
  const messages = messagesIn(reply.messages) ?? [];
  await writeFor(joinCode, (db) => saveSupportMessages(messages, db));
  await atMost(10, fetchSupportPhotos()).catch(() => {}); // neither the chat nor a sync waits long for pictures
  return messages.filter((message) => message.role === 'team').length;
}

const PHOTOS_AT_ONCE = 20;

/** The open chat soon asks for more. Pictures that the service host no longer has don't count, or no others would come. */
const fetchSupportPhotos = oneByOne(async () => {
  const joinCode = await getFarmCode();
  if (!joinCode) return;
  const { authorization } = await apiHeaders().catch(() => ({ authorization: '' }));
  let fetched = 0;
  for (const { id, imagePath } of await supportPhotosToFetch()) {
    if (fetched === PHOTOS_AT_ONCE) return;
    const file = inDocuments(`support-in-${plainId(id)}.jpg`);
    const url = storedFile(imagePath, joinCode);
    const status = await atMost(60, download(url, file, authorization ? { authorization } : {})).catch(() => 0);
    if (status === undefined) return; // a dead connection: the others would wait as long
    if (status !== 200) {
      await deleteFile(file).catch(() => {});
      continue;
    }
    await setSupportImageUri(id, file);
    fetched++;
  }
});

/** Counts the replies that came since the farmer last had the chat open, and has the Home tab show it. */
export async function unreadSupportCount(): Promise<number> {
  const count = await countRepliesSince(await meta('supportLastSeen'));
  setUnreadReplies(count);
  return count;
}

export async function markSupportSeen() {
  await setMeta('supportLastSeen', nowIso());
  setUnreadReplies(0);
}

/** Where a video or voice note that the service host keeps can be played. */
export async function supportVideoLink(path: string): Promise<string | null> {
  const joinCode = await getFarmCode();
  if (!joinCode) return null;
  const url = textIn((await call({ action: 'supportMediaLink', joinCode, path })).url);
  return url?.startsWith('/') ? hostUrl(url) : url || null;
}
