import { readBytes } from './files';
import type { PickedFile } from './pickFile';

/** What older Windows programs, a spreadsheet among them, write for the bytes from 0x80 on; above these 32 it's Unicode. */
const WINDOWS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ';

/** Bytes of the longest list. A film that was picked by mistake would take more memory than a phone has. */
const MOST = 20_000_000;

/** The text of a file that was written on whatever computer. An iPhone's own reading fails at a "£" of Windows. */
export async function readPickedText({ address, size = 0 }: PickedFile): Promise<string> {
  if (size > MOST) throw new Error('It is too big to be a list.');
  const bytes = await readBytes(address);
  const [first, second] = bytes;
  if ((first === 0xff && second === 0xfe) || second === 0) return inPairs(bytes, 0);
  if ((first === 0xfe && second === 0xff) || first === 0) return inPairs(bytes, 1);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return Array.from(bytes, (byte) => WINDOWS[byte - 0x80] ?? String.fromCharCode(byte)).join('');
  }
}

/** A spreadsheet's "Unicode text" has two bytes a letter, and mostly begins with a mark that tells which comes first. */
function inPairs(bytes: Uint8Array, low: 0 | 1) {
  let text = '';
  for (let i = 0; i + 1 < bytes.length; i += 2)
    text += String.fromCharCode(bytes[i + low]! | (bytes[i + 1 - low]! << 8));
  return text.replace(/^\uFEFF/, '');
}
