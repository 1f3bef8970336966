import { fmtCount } from '@/lib/base/format';
import { pack } from '@/lib/base/regions';
import { isTag } from '@/lib/base/tags';
import { choose } from '@/lib/device/dialogs';
import { choosePhoto, takePhoto } from '@/lib/device/photos';
import { readPhoto, type PhotoWords } from '@/lib/link/papers/readPhoto';
import { tagFromWand } from './wand';

/** The tag numbers in a photo of ears, or in `error` why it wasn't read. */
type EarTagScan = {
  tags: string[];
  /** What was read of the others. */
  unreadable: string[];
  error?: string;
};

const WORDS: PhotoWords = {
  tooBig: 'Take it again.',
  tooBigForHost: "That photo's too big to send. Take it again.",
  late: () => 'That took too long. Try again, or type the tag.',
  lost: () => 'No signal to read the photo. Type the tag, or read it with your wand.',
  unread: (status) => `Couldn't read that photo (${status}). Type the tag instead.`,
};

/** Asks where the photo is to come from: true for the camera, null when the farmer thinks better of it. */
export async function askPhotoSource() {
  const message = 'One tag or several in the same photo — get in close enough to read the numbers.';
  const cancel = { label: 'Cancel', style: 'cancel' } as const;
  const source = await choose('Read the ear tags', message, ['Take a photo', 'Choose a photo', cancel]);
  return source === 'Cancel' ? null : source === 'Take a photo';
}

/** Reads the ear tags in a photo. Null when the farmer thought better of it, and once `signal` was aborted. */
export async function scanEarTags(camera = true, signal?: AbortSignal): Promise<EarTagScan | null> {
  const photo = await (camera ? takePhoto : choosePhoto)(0.4);
  const read = await readPhoto('eartags', photo, WORDS, signal);
  if (!read?.reading) return read && { tags: [], unreadable: [], error: read.error };
  const tags = new Set<string>();
  const unreadable = (read.reading.unreadable ?? []).map(String);
  for (const text of read.reading.tags ?? []) {
    const tag = tagFromWand(String(text));
    if (tag && isTag(tag)) tags.add(tag);
    else unreadable.push(`read as ${text} — not a whole ${pack().tags.name} number`);
  }
  return { tags: [...tags], unreadable };
}

/** What came of a photo, for the farmer to read; `about` is the form's own sentence on the tags that were read. */
export function describeEarTags({ tags, unreadable, error }: EarTagScan, about: string) {
  if (error) return error;
  const those = unreadable.length === 1 ? 'that one' : 'those';
  const unread = `${fmtCount(unreadable.length, 'tag')} not read in full (${unreadable.join('; ')}) — type ${those} or get closer.`;
  return [
    tags.length ? about : 'No tag numbers could be read in that photo.',
    ...(unreadable.length ? [unread] : []),
  ].join('\n\n');
}
