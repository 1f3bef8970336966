import type { RawFrame } from './scaleLink';

/** Weigh scales by their models, and the makers of some; those make tag readers too. */
const MODEL = /s3|xr\s?\d|id\s?5000|jr\s?5000|weigh|scale|tw-?\d|iconix/i;
const MAKER = /tru.?test|datamars|gallagher/i;

/** Whether a Bluetooth name says that it is a weigh scale. */
export const isScaleModel = (name: string) => MODEL.test(name);
export const mayBeScale = (name: string) => MODEL.test(name) || MAKER.test(name);

/** How near a scale is, by the strength of its signal in dBm. */
export function signalWord(rssi: number) {
  if (rssi > -60) return 'strong — right next to you';
  return rssi > -75 ? 'good' : 'weak';
}

/** A weigh head's address as typed, as "192.168.1.1:20108"; null until it is whole. */
export function readAddress(typed: string) {
  const [, host, port] = /^(\d{1,3}(?:\.\d{1,3}){3}):(\d{1,5})$/.exec(typed.trim()) ?? [];
  return host && port ? { host, port: Number(port) } : null;
}

export const frameLine = ({ characteristic, hex, text }: RawFrame) => `${characteristic.slice(0, 8)} ${hex} "${text}"`;
