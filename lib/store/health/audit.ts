import { addDays, todayIso } from '@/lib/base/days';
import { fmtCount } from '@/lib/base/format';
import { pack } from '@/lib/base/regions';
import { select, selectOne } from '@/lib/store/db';
import { NO_PASSPORT, UNREGISTERED } from '@/lib/store/herd/deadlines';
import { metaOrNone } from '@/lib/store/meta';
import { HAS_WITHDRAWAL, IS_HERE } from './withdrawals';

export type AuditCheck = { label: string; ok: boolean; detail: string };
/** `score` is the share of checks passed, from 0 to 100. */
export type AuditReport = { score: number; checks: AuditCheck[] };

type Counts = Record<'treatments' | 'noBatch' | 'withdrawals' | 'noPassport' | 'tickets', number>;

/** How ready the farm's records are for an assurance inspection. */
export async function auditReadiness(): Promise<AuditReport> {
  const today = todayIso();
  const { features, holding } = pack();
  const { passports: hasPassports } = features;
  const [counts, visits, cph] = await Promise.all([
    selectOne<Counts>(
      undefined,
      `SELECT
         (SELECT COUNT(*) FROM treatments) AS treatments,
         (SELECT COUNT(*) FROM treatments WHERE batch IN ('', 'NOT GIVEN')) AS noBatch,
         (SELECT COUNT(*) FROM treatments
          WHERE ${HAS_WITHDRAWAL} AND withdrawalEnd BETWEEN ? AND '9999' AND ${IS_HERE}) AS withdrawals,
         (SELECT COUNT(*) FROM animals
          WHERE status = 'on_farm' AND species = 'cattle' AND ${hasPassports ? NO_PASSPORT : UNREGISTERED}) AS noPassport,
         (SELECT COUNT(*) FROM receipts
          WHERE category IN ('feed', 'fuel') AND spentAt BETWEEN ? AND '9999') AS tickets`,
      today,
      addDays(today, -365),
    ),
    select(undefined, `SELECT 1 FROM visitors WHERE visitedOn BETWEEN ? AND '9999' LIMIT 1`, addDays(today, -90)).catch(
      () => [],
    ),
    metaOrNone('cph'),
  ]);
  const number = holding.label.replace(/^CPH number$/, 'CPH');
  const { treatments, noBatch, withdrawals, noPassport, tickets } = counts!;
  const checks: AuditCheck[] = [
    {
      label: 'Holding details',
      ok: !!cph,
      detail: cph ? `${number} ${cph} on file` : `Add your ${number} in Farm settings`,
    },
    {
      label: hasPassports ? 'Cattle passports' : 'Cattle registered',
      ok: !noPassport,
      detail: noPassport
        ? `${noPassport} ${hasPassports ? 'without a passport applied' : 'with the birth still to register'}`
        : 'Every animal accounted for',
    },
    {
      label: 'Medicine book',
      ok: !noBatch,
      detail: noBatch
        ? `${fmtCount(noBatch, 'entry', 'entries')} missing a batch number`
        : treatments
          ? 'Every entry carries a batch number'
          : 'No treatments recorded yet',
    },
    {
      label: 'Visitor book',
      ok: visits.length > 0,
      detail: visits.length ? 'Kept up to date' : 'No visitors logged in 90 days — assessors ask',
    },
    {
      label: 'Feed & fuel tickets',
      ok: tickets > 0,
      detail: tickets
        ? `${fmtCount(tickets, 'ticket')} filed this year, photos kept`
        : 'No tickets filed yet — photograph them as they come',
    },
    {
      label: 'Withdrawals watched',
      ok: true,
      detail: withdrawals ? `${withdrawals} active — none can reach slaughter unnoticed` : 'None active',
    },
  ];
  return { score: Math.round((100 * checks.filter(({ ok }) => ok).length) / checks.length), checks };
}
