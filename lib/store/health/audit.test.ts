import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { setPack } from '@/lib/base/regions';
import { save } from '@/lib/store/db';
import { setMeta } from '@/lib/store/meta';
import { insert } from '@/lib/store/rows';
import { assuranceFor, awaitingAssurance, boughtInToConfirm, setCameAssuredMany } from './assurance';
import { auditReadiness } from './audit';
import { addMachineJob, dueMachineJobs } from './machines';
import { recordTreatment } from './treatments';
import { addVisitor } from './visitors';

freshFarm();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-04-01T12:00:00Z') });
  return () => vi.useRealTimers();
});

const bought = (arrivedOn: string | null, cameAssured: number | null = null) => ({ arrivedOn, cameAssured });

test.each([
  [bought(null), '2026-04-01', true, null],
  [bought(''), '2026-04-01', true, null],
  [bought('2026-01-01', 1), '2026-01-02', true, null],
  [bought('2026-01-01', 0), '2026-04-01', false, 1],
  [bought('2026-01-01'), '2026-04-02', true, 0],
])('assurance of %o on %s', (animal, day, assured, daysLeft) =>
  expect(assuranceFor(animal, day)).toMatchObject({ assured, daysLeft }),
);

test('stating where bought-in cattle came from takes them off the list to confirm', async () => {
  await keepAnimals(
    { id: 'new', arrivedOn: '2026-03-20' },
    { id: 'older', arrivedOn: '2026-02-01' },
    { id: 'assured', arrivedOn: '2025-02-01' },
    { id: 'born here' },
  );
  const waiting = async () => (await awaitingAssurance()).map((row) => row.animal.id);
  const toConfirm = async () => (await boughtInToConfirm()).map((row) => row.id);
  expect(await waiting()).toEqual(['older', 'new']);
  await setCameAssuredMany(['new'], false);
  expect(await toConfirm()).toEqual(['older']);
  await setCameAssuredMany(['older'], true);
  expect(await waiting()).toEqual(['new']);

  const notice = (globalThis.__tavrelOnChange = vi.fn());
  expect(await setCameAssuredMany([], true)).toBe(0);
  expect(notice).not.toHaveBeenCalled();
});

test("a machine is due by its latest job's next service", async () => {
  const job = { job: 'Service', machine: 'Tractor' };
  await addMachineJob({ ...job, doneOn: '2026-01-10', nextDue: '2026-02-01' });
  await addMachineJob({ ...job, doneOn: '2026-03-01' });
  await addMachineJob({ ...job, machine: 'tractor', doneOn: '2025-01-10', nextDue: '2026-04-15' });
  await addMachineJob({ ...job, machine: 'Mower', doneOn: '2025-01-10', nextDue: '2026-04-16' });
  await addMachineJob({ ...job, machine: 'Baler', doneOn: '2025-01-10', nextDue: '' });
  expect((await dueMachineJobs()).map(({ machine }) => machine)).toEqual(['tractor']);
});

test('audit readiness scores what an inspector would fault', async () => {
  expect(await auditReadiness()).toMatchObject({
    score: 50,
    checks: [
      { ok: false, detail: 'Add your CPH in Farm settings' },
      { ok: true, detail: 'Every animal accounted for' },
      { ok: true, detail: 'No treatments recorded yet' },
      { ok: false },
      { ok: false },
      { ok: true, detail: 'None active' },
    ],
  });

  const treatment = { product: 'Drench', treatedAt: '2026-04-01', withdrawalDays: 0, animals: [{ id: 'a', tag: 'a' }] };
  await recordTreatment({ ...treatment, batch: 'NOT GIVEN' });
  const sold = { id: 'sold', tag: 'sold' };
  await recordTreatment({ ...treatment, batch: 'B1', withdrawalDays: 1, animals: [...treatment.animals, sold] });
  await addVisitor({ name: 'Vet', visitedOn: '2026-01-01' });
  await keepAnimals({ id: 'a' }, { id: 'sold', status: 'moved_off' });
  await save(async (db) => {
    await setMeta('cph', '12/345/6789', db);
    await insert(db, 'receipts', { id: 'r', supplier: 'Mill', category: 'feed', spentAt: '2025-04-01', createdAt: '' });
  });
  const { score, checks } = await auditReadiness();
  expect([score, ...checks.map(({ detail }) => detail)]).toEqual([
    67,
    'CPH 12/345/6789 on file',
    '1 without a passport applied',
    '1 entry missing a batch number',
    'Kept up to date',
    '1 ticket filed this year, photos kept',
    '1 active — none can reach slaughter unnoticed',
  ]);
  setPack('GB-NIR');
  onTestFinished(() => setPack('GB-ENG'));
  expect((await auditReadiness()).checks[1]?.detail).toBe('Every animal accounted for'); // no birth of hers to register
});
