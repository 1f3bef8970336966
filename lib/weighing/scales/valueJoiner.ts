import type { BleValue } from '@/lib/device/ble';
import { bytesOf, isStandard, type Frame } from './frames';
import { lineCutter } from './lineCutter';

type OnFrame = (service: string, characteristic: string, frame: Frame) => void;

/** How many bytes one Bluetooth value holds, unless phone and device agree on more. */
const FULL = 20;
const TEXT = /^[\t\r\n -~]*$/;

/**
 * Makes frames of what a Bluetooth device says. A longer text comes in several values, and "826 341234100017 4" and
 * "52.5 kg" would be a weight of 52.5 kg: so the pieces are joined first. What is whole goes on at once.
 */
export function valueJoiner(onFrame: OnFrame) {
  const texts = new Map<string, ReturnType<typeof textJoiner>>();
  return {
    take({ service, characteristic, base64 }: BleValue) {
      const bytes = bytesOf(base64);
      const isText = !isStandard(service) && TEXT.test(String.fromCharCode(...bytes));
      if (!isText) return onFrame(service, characteristic, bytes);
      const from = service + characteristic;
      if (!texts.has(from))
        texts.set(
          from,
          textJoiner((text) => onFrame(service, characteristic, text)),
        );
      texts.get(from)!.take(bytes);
    },
    stop: () => texts.forEach(({ stop }) => stop()),
  };
}

function textJoiner(onText: (text: Frame) => void) {
  const { take, flush, stop } = lineCutter(onText);
  let endsLines = false;
  return {
    take(piece: Frame) {
      endsLines ||= piece.includes(13) || piece.includes(10);
      take(piece);
      // Where no line ever ends, only a full value may have a rest.
      if (!endsLines && piece.length !== FULL) flush();
    },
    stop,
  };
}
