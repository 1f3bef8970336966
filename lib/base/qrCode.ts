import qrcode from 'qrcode-generator';
import type { Html } from './html';

/** A text as the smallest QR code that holds it; null for one too long for any. */
export function qrCode(text: string) {
  try {
    const code = qrcode(0, 'M');
    // The encoder keeps the low byte of each character, so it is handed UTF-8 a byte a character.
    code.addData(String.fromCharCode(...new TextEncoder().encode(text)), 'Byte');
    code.make();
    return code;
  } catch {
    return null;
  }
}

/** The same as a picture for a page of HTML, of whatever size it is given there. */
export function qrPicture(text: string): Html {
  const code = qrCode(text);
  if (!code) throw new Error('That is too long for a QR code.');
  return { markup: code.createSvgTag({ cellSize: 4, margin: 8, scalable: true }) };
}
