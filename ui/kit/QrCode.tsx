import qrcode from 'qrcode-generator';
import { Path, Rect, Svg } from '@/lib/device/svg';
import { Body } from './text';

const QUIET = 4; // modules of white that a reader needs on every side

/** A text as a QR code. One too long for any code is shown as it is. */
export function QrCode({ value, size = 220 }: { value: string; size?: number }) {
  const code = encode(value);
  if (!code) return <Body selectable>{value}</Body>;
  const side = code.getModuleCount() + 2 * QUIET;
  return (
    <Svg
      width={size}
      height={size}
      viewBox={`0 0 ${side} ${side}`}
      role="img"
      accessibilityLabel="QR code for your referral link"
    >
      <Rect width={side} height={side} fill="#FFFFFF" />
      <Path d={squares(code)} fill="#111111" />
    </Svg>
  );
}

function encode(value: string) {
  try {
    const code = qrcode(0, 'M');
    // The encoder keeps the low byte of each character, so it is handed UTF-8 a byte a character.
    code.addData(String.fromCharCode(...new TextEncoder().encode(value)), 'Byte');
    code.make();
    return code;
  } catch {
    return null;
  }
}

function squares(code: QRCode) {
  const all = Array.from({ length: code.getModuleCount() }, (_, i) => i);
  return all
    .flatMap((row) => all.filter((col) => code.isDark(row, col)).map((col) => `M${col + QUIET} ${row + QUIET}h1v1h-1z`))
    .join('');
}
