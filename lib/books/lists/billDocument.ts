import { textIn } from '@/lib/base/shape';
import { Told } from '@/lib/device/dialogs';
import type { Farm } from '@/lib/link/actions';
import { ask } from '@/lib/link/ask';
import { openFarmDoc } from '@/lib/link/documents';
import { isOffline, Refused, saidBy } from '@/lib/link/failures';
import { photoHere } from '@/lib/money/papers/paperPhoto';
import { setBillDocPath, type BillRecord } from '@/lib/store/money/bills';
import { neededFarm, openStored } from './storedDocument';

/** Asks for the document of a bill out of the e-mail that it came in on. */
export type RecoverDoc = {
  ask: Farm & { action: 'recoverDoc'; billId: string };
  reply: { docPath?: string };
};

/** What is still to be shown of a bill: its photo on this phone, or why there is nothing. */
export type Shown = { photo: string } | { lacks: string } | null;

/** Opens a bill's document. A photo that is on this phone does as well as the copy of it that the service host keeps. */
export async function openBill(bill: BillRecord): Promise<Shown> {
  const { id, photoUri, docPath } = bill;
  const photo = await photoHere(bill);
  if (photo && (!docPath || docPath.includes('/bill-'))) return { photo };
  if (docPath && (await openStored(docPath))) return null;
  if (photo) return { photo };
  if (id.startsWith('em-')) return recover(id);
  if (docPath || photoUri)
    return { lacks: 'Its photo is no longer kept. Tap Edit to photograph the bill again and keep it with it.' };
  return { lacks: 'This one was typed in without a photo. Tap Edit to photograph the bill and keep it with it.' };
}

/** Has the service host take the document out of the e-mail again, and notes where it is now. */
async function recover(billId: string) {
  const joinCode = await neededFarm();
  const answer = await ask<RecoverDoc>('/api/inbound', { action: 'recoverDoc', joinCode, billId }).catch((error) => {
    throw new Told(...whyNot(error));
  });
  const docPath = textIn(answer.docPath);
  if (!docPath) throw new Told(...NOT_HELD);
  await setBillDocPath(billId, docPath).catch(() => {}); // then it is asked for again the next time
  await openFarmDoc(docPath, joinCode);
  return null;
}

const NOT_HELD = [
  "Couldn't get it back",
  'The email that bill came in on is no longer held. Forward it to your bills address again and it will come with its document.',
] as const;

function whyNot(error: unknown): readonly [title: string, message: string] {
  if (error instanceof Refused)
    return error.status === 404 || error.status === 410
      ? NOT_HELD
      : [NOT_HELD[0], saidBy(error) || `Try again in a minute. (Error ${error.status}.)`];
  if (isOffline(error)) return ['No signal', 'Try again when you have bars.'];
  return ['No answer', 'Try again in a minute.'];
}
