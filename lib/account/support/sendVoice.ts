import { choose } from '@/lib/device/dialogs';
import { deleteFile } from '@/lib/device/files';
import { fullPhone } from '@/lib/device/fullPhone';
import { sendSupport } from '@/lib/link/support/supportQueue';
import { keepVoice } from './media';

/** Keeps and sends a recording. What was said can't be typed again: while it can't be stored, it is offered once more. */
export async function sendVoice(recording: Parameters<typeof keepVoice>[0]) {
  const note = await keepVoice(recording);
  for (;;) {
    const isKept = await sendSupport('', note).then(
      () => true,
      () => false,
    );
    if (isKept) return;
    const full = (await fullPhone()) ?? 'Try again in a minute.';
    const options = [{ label: 'Delete it', style: 'destructive' }, 'Try again'] as const;
    if ((await choose("Your voice note isn't sent", full, options)) === 'Delete it')
      return void (await deleteFile(note));
  }
}
