import { todayHere } from '@/lib/base/days';
import { pack } from '@/lib/base/regions';
import { dayAndYear } from '@/lib/base/when';
import type { Db } from '@/lib/store/db';
import { herdHeldBy, listTbTests } from '@/lib/store/health/tb';
import type { StockGroup } from '@/lib/store/herd/stockGroups';
import { meta } from '@/lib/store/meta';
import type { FieldRecord } from './fields';

type Place = Pick<FieldRecord, 'name' | 'cph'>;

const withoutSpaces = (cph?: string | null) => (cph ?? '').replace(/\s/g, '');

/** The rules that a move from one field to another may run into. */
export async function moveRules(group: StockGroup, from: Place | null, to: Place | null, open?: Db) {
  const farm = withoutSpaces(await meta('cph', open));
  const holdingOf = ({ cph }: Place) => withoutSpaces(cph) || farm;
  const { livestock, holding } = pack();
  const { reportDays, standstillDays, tbOffice } = livestock;
  const stock = group.kind === 'cattle' ? 'cattle' : 'sheep';
  const lines: string[] = [];

  if (from && to && holdingOf(from) !== holdingOf(to)) {
    const standstill = standstillDays ? ', and a standstill starts' : '';
    lines.push(
      `${to.name} is on another holding (${to.cph || `its own ${holding.label}`}). Moving ${stock} there is a movement: report it within ${reportDays} days${standstill} — unless that land is linked to your holding.`,
    );
  } else if (!from && to && farm && holdingOf(to) !== farm)
    lines.push(
      `${to.name} is on another holding (${to.cph}). Moving stock there is a movement to report within ${reportDays} days.`,
    );

  const tests = group.kind === 'cattle' ? await listTbTests(open).catch(() => []) : [];
  const heldBy = herdHeldBy(tests, todayHere());
  if (heldBy) {
    const which =
      heldBy === tests.find(({ kind }) => kind === 'herd')
        ? 'last herd TB test'
        : `TB test of ${dayAndYear(heldBy.testedOn)}`;
    lines.push(
      `Your ${which} wasn’t clear. Moving cattle off the holding needs ${tbOffice === 'APHA' ? 'an' : 'a'} ${tbOffice} licence; within it, keep any isolated animals apart.`,
    );
  }
  return { ok: !lines.length, lines };
}
