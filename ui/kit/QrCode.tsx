import { qrCode } from '@/lib/base/qrCode';
import { Path, Rect, Svg } from '@/lib/device/svg';
import { Body } from './text';

const QUIET = 4; // modules of white that a reader needs on every side

/** A text as a QR code. One too long for any code is shown as it is. */
export function QrCode({ value, size = 220 }: { value: string; size?: number }) {
  const code = qrCode(value);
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

function squares(code: QRCode) {
  const all = Array.from({ length: code.getModuleCount() }, (_, i) => i);
  return all
    .flatMap((row) => all.filter((col) => code.isDark(row, col)).map((col) => `M${col + QUIET} ${row + QUIET}h1v1h-1z`))
    .join('');
}
