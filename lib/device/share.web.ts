import { copyText } from './clipboard';
import { tell } from './dialogs';
import { fileKind } from './fileKinds';
import { readBytes } from './files';

/** Few browsers can share a file; the others save it among the downloads. */
export async function shareFile(address: string, title?: string) {
  const name = decodeURIComponent(address.slice(address.lastIndexOf('/') + 1));
  const file = new File([(await readBytes(address)).slice()], name, { type: fileKind(address).mimeType });
  const sheet = { files: [file], title };
  if (navigator.canShare?.(sheet) && (await offer(sheet)) !== 'unable') return true;
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  return true;
}

export async function shareText(message: string, title?: string) {
  const end = navigator.canShare?.({ text: message }) ? await offer({ text: message, title }) : 'unable';
  if (end !== 'unable') return end === 'shared';
  await copyText(message);
  await tell('Copied', 'This browser can’t share. Paste it where you want to send it.');
  return true;
}

async function offer(sheet: ShareData) {
  try {
    await navigator.share(sheet);
    return 'shared';
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError' ? 'closed' : 'unable';
  }
}
