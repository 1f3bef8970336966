import { tagKey } from '@/lib/base/compareTags';
import type { Refile } from '@/lib/books/sort/refile';
import { tagsFromWand } from '@/lib/herd/tags/wand';
import { Refused } from '@/lib/link/failures';
import type { PassportDetails } from '@/lib/link/papers/readings';
import { MAX_UPLOAD, type ReadPaper } from '@/lib/link/papers/readPaper';
import type { MailboxRequest } from '@/lib/money/mail/mailbox';
import type { Row } from '@/lib/store/schema';
import { readBottle } from '../actions/medicines';
import { barcodesIn } from '../barcodes';
import type { Answer } from '../host';
import { mailbox } from '../mailbox';
import { readMoneyPaper } from '../papers';
import { notPlayed, pick, recordsOf, todayOf } from '../play';
import { refile } from '../refile';

/** What is read by its barcodes. */
const CODED = ['passports', 'eartags'];

/**
 * The barcodes of a photo are really read, which takes its time: before the answer, since that is one transaction. What
 * stands on the paper in print is played.
 */
export const withBarcodes = async (body: Record<string, unknown>): Promise<Record<string, unknown>> => ({
  ...body,
  barcodes: CODED.includes(String(body.mode))
    ? await barcodesIn(Buffer.from(String(body.imageBase64 ?? ''), 'base64'))
    : [],
});

type Read = { ask: ReadPaper['ask'] & { barcodes: string[] }; reply: ReadPaper['reply'] };

/** Papers are read here, also once more for where they belong in the books, and the farm's mailboxes looked through. */
export const receiptScan: Answer<Read | MailboxRequest | Refile> = (host, body, from) =>
  body.mode === 'mailbox'
    ? mailbox(host, body, from)
    : body.mode === 'refile'
      ? refile(host, body, from)
      : read(host, body, from);

const read: Answer<Read> = (host, { mode, imageBase64, barcodes }, { farm }) => {
  if (imageBase64?.length > MAX_UPLOAD) throw new Refused(413, { error: 'That photo is too big' });
  if (mode === 'bottle') return readBottle(host, imageBase64);
  if (!mode || mode === 'bill' || mode === 'auto') return readMoneyPaper(mode, imageBase64, todayOf(host));
  const tags = barcodes.flatMap(tagsFromWand);
  const cattle = recordsOf(host, farm, 'animals').filter(({ species, tag }) => species === 'cattle' && tag);
  if (mode === 'passports')
    return {
      passports: { tags, details: tags.map((tag) => printOn(tag, cattle)), unreadable: tags.length ? [] : [{}] },
    };
  if (mode !== 'eartags') notPlayed('Reading that kind of paper');
  const seen = tags.length ? tags : [pick(imageBase64, cattle)?.tag ?? []].flat();
  return { eartags: { tags: seen, unreadable: seen.length ? [] : ['no number to be seen'] } };
};

/** What the passport of that animal says beside its barcode: as on the farm's records, else made up. */
function printOn(tag: string, cattle: Row<'animals'>[]): PassportDetails {
  const known = cattle.find((animal) => tagKey(animal.tag) === tag);
  if (known) return { tag, breed: known.breed, sex: known.sex, dob: known.dob, damTag: known.damTag };
  return {
    tag,
    breed: 'Made-up cross',
    sex: pick(tag, ['male', 'female']),
    dob: pick(tag, ['2025-04-01', '2025-09-01']),
  };
}
