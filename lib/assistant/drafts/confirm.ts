import type { Href } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { save, type Db } from '@/lib/store/db';
import { changeMessage, say, type ChatMessage } from '../chat';
import { settleBirth } from './birth';
import { draftDay, type ChatDraft, type InvoiceDraft } from './draft';
import { dayTrouble } from './notSaved';
import { needsForm, settleTreatment } from './treatment';

/**
 * Saves a draft that the farmer confirmed, or gives the form in which he is to check it. Why one can't be saved, the
 * assistant says in the chat.
 */
export async function confirmDraft(messageId: string, draft: ChatDraft): Promise<Href | null> {
  try {
    if (draft.kind === 'invoice') return await toForm(messageId, invoiceForm(draft));
    const day = draftDay(messageId, draft);
    if (draft.kind === 'treatment' && (await needsForm(draft))) {
      const { product = '', batch = '', withdrawalDays } = draft;
      const withdrawal = withdrawalDays === undefined ? {} : { withdrawal: `${withdrawalDays}` };
      const given = day === todayHere() ? {} : { date: dayTrouble(day) ? '' : day }; // without one, the form asks
      return await toForm(messageId, {
        pathname: '/new/treatment',
        params: { product, batch, ...withdrawal, ...given },
      });
    }
    const settled = await (draft.kind === 'birth' ? settleBirth(draft, day) : settleTreatment(draft, day));
    if (settled)
      await save(async (db) => {
        // What the farmer was asked for shows on the card from then on.
        const done = { draftDone: true, draft: settled.draft };
        if (await markDone(messageId, done, db)) await say(await settled.record(db), db);
      });
  } catch (error) {
    await say((error instanceof Error && error.message) || "Couldn't save that one.");
  }
  return null;
}

/** The form reads exactly these, whatever else the draft holds. */
const invoiceForm = ({ customerName, customerEmail, lines, note }: InvoiceDraft): Href => ({
  pathname: '/new/invoice',
  params: {
    draft: JSON.stringify({
      customerName: customerName ?? null,
      customerEmail: customerEmail ?? null,
      lines,
      note: note ?? null,
    }),
  },
});

/** A form that opens loses nothing, so it does even where the phone can't keep that it did. */
const toForm = async (messageId: string, form: Href) =>
  (await markDone(messageId, { draftDone: true, draftOpened: true }).catch(() => true)) ? form : null;

/**
 * Marks a draft as done; false where it was, by another tap or from another open screen. It fails where the draft has left
 * the chat: that may be another farm's by now.
 */
async function markDone(messageId: string, done: Partial<ChatMessage>, open?: Db) {
  let was: ChatMessage | undefined;
  await changeMessage(messageId, (message) => ({ ...(was = message), ...(!message.draftDone && done) }), open);
  if (!was) throw new Error();
  return !was.draftDone;
}
