import { build, screenSize, windowSize } from '@/lib/device/build';
import { ipAddress } from '@/lib/device/network';
import { write } from '@/lib/store/db';
import { meta, setMeta } from '@/lib/store/meta';

/** What HMRC wants to know of the device with every request: its fraud-prevention headers, as far as the phone knows them. */
export type FraudInfo = {
  deviceId: string;
  screen: { width: number; height: number; scale: number; colourDepth: number };
  window: { width: number; height: number };
  /** "UTC+01:00" */
  timezone: string;
  userAgent: { osFamily: string; osVersion: string; manufacturer: string; model: string };
  appVersion: string;
  /** Left out, with its time, when the phone has no address. */
  localIps?: string[];
  localIpsAt?: string;
};

export async function fraudInfo(): Promise<FraudInfo> {
  const { scale, ...screen } = screenSize();
  const window = rounded(windowSize());
  const ip = await ipAddress();
  const read = new Date();
  return {
    deviceId: await deviceId(),
    screen: { ...rounded(screen), scale, colourDepth: 24 },
    window,
    timezone: timezone(-read.getTimezoneOffset()),
    userAgent: {
      osFamily: build.osFamily,
      osVersion: build.osVersion || build.osLevel || '',
      manufacturer: build.maker || '',
      model: build.modelId || build.model || '',
    },
    appVersion: build.version || 'unknown',
    ...(ip && { localIps: [ip], localIpsAt: read.toISOString() }),
  };
}

const rounded = ({ width, height }: { width: number; height: number }) => ({
  width: Math.round(width),
  height: Math.round(height),
});

/** An offset from UTC, in minutes east. */
export function timezone(offset: number) {
  const size = Math.abs(offset);
  const [hours, minutes] = [Math.floor(size / 60), size % 60].map((part) => String(part).padStart(2, '0'));
  return `UTC${offset < 0 ? '-' : '+'}${hours}:${minutes}`;
}

/** This installation's own id. Two requests at once are given the same: the second one's look waits for the first one's save. */
const deviceId = async () =>
  (await meta('hmrcDeviceId')) ||
  write(async (db) => {
    const stored = await meta('hmrcDeviceId', db);
    const id = stored || uuid();
    if (!stored) await setMeta('hmrcDeviceId', id, db);
    return id;
  });

/** Of version 4: random, but for two places. */
const uuid = () =>
  'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => {
    const digit = Math.floor(Math.random() * 16);
    return (place === 'x' ? digit : 8 + (digit % 4)).toString(16);
  });
