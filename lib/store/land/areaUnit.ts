import { metaOrNone } from '@/lib/store/meta';

export const HA_TO_AC = 2.471054;
const M_TO_YD = 1.09361;

/** How the farm wants to read its areas: in acres, in hectares, or in both. */
type AreaUnit = 'ac' | 'ha' | '';

let unit: AreaUnit = '';

export const areaUnit = () => unit;

export const setAreaUnitNow = (value?: string | null) => void (unit = value === 'ac' || value === 'ha' ? value : '');

/** Takes over the stored setting: both units where there is none or it can't be read. */
export const loadAreaUnit = async () => setAreaUnitNow(await metaOrNone('areaUnit'));

export const acres = (ha: number) => ha * HA_TO_AC;

/** 10.0 ac (4.05 ha) */
export function areaText(ha?: number | null) {
  if (!ha) return '';
  const ac = acres(ha);
  const inAcres = `${ac.toFixed(ac >= 100 ? 0 : 1)} ac`;
  const inHectares = `${ha.toFixed(2)} ha`;
  return { ac: inAcres, ha: inHectares, '': `${inAcres} (${inHectares})` }[unit];
}

/** 250 m (274 yd) */
export const lengthText = (m: number) => `${Math.round(m)} m (${Math.round(m * M_TO_YD)} yd)`;
