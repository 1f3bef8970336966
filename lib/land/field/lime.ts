import { daysBetween, isDay, utcDay } from '@/lib/base/days';
import { isNumber, readObject } from '@/lib/base/json';
import { monthAndYear } from '@/lib/base/when';
import { cropNow } from '@/lib/land/crops/cropNow';
import { isGrass, planYear } from '@/lib/land/crops/crops';
import { eventsOf, type FieldEvent } from '@/lib/store/land/fieldEvents';
import type { FieldRecord } from '@/lib/store/land/fields';

/** What soil tests say, and whether a field needs lime. */

export type SoilFigures = { ph: number | null; p: string | null; k: string | null; mg: string | null };

/** A soil test's figures; null where the record has none. */
export function soilOf({ kind, details }: Pick<FieldEvent, 'kind' | 'details'>): SoilFigures | null {
  if (kind !== 'soil_test') return null;
  const { ph, ...others } = readObject<Record<keyof SoilFigures, unknown>>(details);
  const text = (value: unknown) => String(value ?? '').trim() || null;
  const figures = {
    ph: isNumber(ph) && ph >= 3 && ph <= 9.5 ? ph : null,
    p: text(others.p),
    k: text(others.k),
    mg: text(others.mg),
  };
  return Object.values(figures).some((figure) => figure !== null) ? figures : null;
}

/** pH 6.2 · P 2 · K 1 · Mg 3 */
export const soilText = (figures?: SoilFigures | null) =>
  figures
    ? [
        figures.ph !== null && `pH ${figures.ph.toFixed(1)}`,
        figures.p && `P ${figures.p}`,
        figures.k && `K ${figures.k}`,
        figures.mg && `Mg ${figures.mg}`,
      ]
        .filter(Boolean)
        .join(' · ')
    : '';

export type PhTarget = { ph: number; under: 'arable land' | 'grassland' };

/** The pH that a field should have, by RB209. */
export function limeTarget(field: FieldRecord, events: readonly FieldEvent[], now = new Date()): PhTarget {
  const isPeaty = /peat/i.test(field.soil ?? '');
  const grows = () => cropNow(field, events, planYear(now), now)?.crop ?? 'grass';
  const isArable = field.landUse === 'crop' || (field.landUse !== 'grazing' && !isGrass(grows()));
  return isArable ? { ph: isPeaty ? 5.8 : 6.5, under: 'arable land' } : { ph: isPeaty ? 5.3 : 6, under: 'grassland' };
}

export type LimeVerdict = {
  colour: string;
  label: string;
  /** A few words for the map. */
  badge: string;
  /** A sentence for the field's own screen. */
  line: string;
};

const YEAR = 365.25;

/** Whether a field needs lime, out of all the farm's field records. */
export function limeStatus(field: FieldRecord, events: readonly FieldEvent[], now = new Date()): LimeVerdict {
  const own = eventsOf(field.id, events).filter(({ happenedOn }) => isDay(happenedOn));
  const tests = own.flatMap((event) => {
    const ph = soilOf(event)?.ph;
    return ph ? { ph, on: event.happenedOn } : [];
  });
  const test = latest(tests);
  if (!test)
    return {
      colour: '#9E9E9E',
      label: 'No pH test',
      badge: 'No pH test',
      line: 'No soil pH on record. Add the last soil test to the field’s history.',
    };
  const ph = test.ph.toFixed(1);
  const tested = monthAndYear(test.on);

  const limed = latest(own.filter(({ kind }) => kind === 'lime').map(({ happenedOn }) => ({ on: happenedOn })));
  if (limed && limed.on > test.on) {
    const when = monthAndYear(limed.on);
    return {
      colour: '#4FC3F7',
      label: 'Limed since the test',
      badge: `Limed ${when}`,
      line: `Limed in ${when}, after the pH ${ph} test of ${tested}. Test again in a year or two to see where it’s got to.`,
    };
  }
  if (daysBetween(test.on, utcDay(now)) > 5 * YEAR)
    return {
      colour: '#D7CCC8',
      label: 'Test over 5 years old',
      badge: `pH ${ph} · ${test.on.slice(0, 4)}`,
      line: `The last soil test was ${tested} (pH ${ph}). RB209 says test every 3 to 5 years, so it’s due one.`,
    };
  return verdict(test.ph, tested, limeTarget(field, events, now));
}

const latest = <Dated extends { on: string }>(all: readonly Dated[]) =>
  all.reduce<Dated | null>((last, one) => (last && last.on >= one.on ? last : one), null);

function verdict(measured: number, tested: string, { ph: wanted, under }: PhTarget): LimeVerdict {
  const ph = measured.toFixed(1);
  const target = wanted.toFixed(1);
  const soil = `Soil pH ${ph} (tested ${tested})`;
  const wants = `the ${target} RB209 wants for ${under}`;
  if (measured >= wanted)
    return { colour: '#AED581', label: 'pH fine', badge: `pH ${ph}`, line: `${soil}. That’s at or above ${wants}.` };
  const badge = `pH ${ph} · wants ${target}`;
  return measured >= wanted - 0.3
    ? {
        colour: '#FFF176',
        label: 'A little low',
        badge,
        line: `${soil}, a little under ${wants}. Worth liming before it drops further.`,
      }
    : {
        colour: '#EF9A9A',
        label: 'Needs lime',
        badge,
        line: `${soil}, well under ${wants}. It needs lime: the soil report or your agronomist gives how much.`,
      };
}
