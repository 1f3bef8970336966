import { england } from './regions/england';
import { northernIreland } from './regions/northernIreland';
import type { RegionPack } from './regions/pack';
import { scotland } from './regions/scotland';
import { wales } from './regions/wales';
import { watched } from './watched';

export type { ClosedPeriod, MonthAndDay, RegionPack } from './regions/pack';

/** The regions that a farm can be in. One without a pack of its own runs on England's. */
export const REGIONS = [
  { key: 'GB-ENG', label: 'England', pack: england },
  { key: 'GB-SCT', label: 'Scotland', pack: scotland },
  { key: 'GB-WLS', label: 'Wales', pack: wales },
  { key: 'GB-NIR', label: 'Northern Ireland', pack: northernIreland },
  { key: 'IE', label: 'Ireland', pack: null },
] as const satisfies readonly { key: string; label: string; pack: RegionPack | null }[];

export const packFor = (region: string): RegionPack => REGIONS.find(({ key }) => key === region)?.pack ?? england;

const current = watched<RegionPack>(england);

/** The rules in force. Ask at the moment a rule is needed; a screen that shows them takes `usePack`. */
export const pack = current.get;

/** Whether cattle are registered with BCMS: elsewhere its website, phone line and address are of no use. */
export const isWithBcms = ({ livestock }: RegionPack = pack()) => livestock.cattleRegister === 'BCMS';

export const setPack = (region: string) => current.set(packFor(region));

/** Calls `listener` after each change of pack, until the function that it returns is called. */
export const onPackChange = current.listen;

/** The region to offer at first, from the phone's own language settings. */
export function suggestRegion() {
  try {
    return /-IE(-|$)/i.test(new Intl.DateTimeFormat().resolvedOptions().locale) ? 'IE' : 'GB-ENG';
  } catch {
    return 'GB-ENG';
  }
}
