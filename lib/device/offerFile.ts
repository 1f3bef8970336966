import { writeText } from './files';
import { shareFile } from './share';

/** Offers a file to the phone's other apps. Where the phone can't do that it fails, and the message tells the farmer. */
export async function offerFile(address: string, title?: string) {
  if (!(await shareFile(address, title))) throw new Error('This phone can’t share files.');
}

/** Writes a text as a file, and offers that. */
export async function offerText(address: string, text: string, title?: string) {
  await writeText(address, text);
  await offerFile(address, title);
}
