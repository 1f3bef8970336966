import { cpSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { born, keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { addMessage } from '@/dev/host/actions/support';
import { onPhone } from '@/dev/onPhone';
import { shown } from '@/lib/device/notify.node';
import { getFarmCode } from '@/lib/link/call';
import { createFarmBackup, joinFarm } from '@/lib/link/farm/farm';
import { leaveDb, select, write } from '@/lib/store/db';
import { listAnimals, setAnimalGroup, setTag } from '@/lib/store/herd/animals';
import { getFilingManagedByUs } from '@/lib/store/herd/reports';
import { listGroups } from '@/lib/store/herd/stockGroups';
import { addFieldEvent, detailWords, listFieldEvents } from '@/lib/store/land/fieldEvents';
import { saveJob } from '@/lib/store/land/fieldJobs';
import { deleteField, nameLeftIn, saveField } from '@/lib/store/land/fields';
import { moveGroup } from '@/lib/store/land/grazing';
import { listStays } from '@/lib/store/land/whereStock';
import { getBusinessDetails, setBusinessDetails } from '@/lib/store/money/business';
import { getInvoiceSeq, addInvoiceRec } from '@/lib/store/money/invoices';
import { applyMilkFromPull, confirmMilk, listMilk } from '@/lib/store/money/milk';
import { addMoneyIn, deleteMoneyIn, listMoneyIn } from '@/lib/store/money/moneyIn';
import { SYNCED } from '@/lib/store/schema';
import { armAutoSync, getLastSync, syncNow } from './sync';

freshFarm();
const host = freshHost();

const tags = async () => (await listAnimals()).map(({ tag }) => tag).sort();

/** Counts the requests by their actions from now on. */
function countRequests() {
  const counts: Record<string, number> = {};
  host.fault = (_, action) => void (counts[action] = (counts[action] ?? 0) + 1);
  return counts;
}

test('what two phones write on one animal both stays, whichever sends first', async () => {
  expect(await syncNow()).toBeNull();
  const calf = await born('UK1');
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    expect(await tags()).toEqual(['UK1']);
    await setAnimalGroup(calf.id, 'Breeding');
    await born('UK3');
  });
  await setTag(calf.id, 'UK2');
  await syncNow();
  await onPhone('partner', syncNow);
  expect(await syncNow()).toEqual({ pushed: 0, pulled: true });
  const both = { tag: 'UK2', groupName: 'Breeding' };
  expect(await listAnimals('UK2')).toMatchObject([both]);
  await onPhone('partner', async () => expect(await listAnimals('UK2')).toMatchObject([both]));
  expect(await tags()).toEqual(['UK2', 'UK3']);
});

test('a field that one phone deletes leaves its name in all that was recorded on it, on any phone', async () => {
  const sprayed = (day: string, details: string | null = null) =>
    addFieldEvent({ fieldId: 'top', kind: 'spray', happenedOn: day, details });
  const places = async () => (await listFieldEvents()).map(nameLeftIn);
  await saveField({ id: 'top', name: 'Top' });
  await sprayed('2027-03-03', '{"rate":"2 l/ha"}');
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await sprayed('2027-03-02');
  });
  await sprayed('2027-03-01', 'Tank mix');
  expect(await places()).toEqual(['', '']);
  await deleteField('top');
  expect(await places()).toEqual(['Top', 'Top']);
  expect(detailWords((await listFieldEvents())[0]!).rate).toBe('2 l/ha');
  for (let run = 0; run < 2; run++) {
    await syncNow();
    await onPhone('partner', syncNow);
  }
  await syncNow();
  expect(await places()).toEqual(['Top', 'Top', 'Top']);
  await onPhone('partner', async () => expect(await places()).toEqual(['Top', 'Top', 'Top']));
});

test('a phone that is new to lists of who went into a field takes over those of the farm', async () => {
  await keepAnimals({ id: 'a', groupName: 'Youngstock' }, { id: 'b', groupName: 'Youngstock' });
  await moveGroup({ group: (await listGroups())[0]!, toFieldId: 'top' });
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await setAnimalGroup('a', 'Store cattle');
    await syncNow();
  });
  await syncNow();
  await write((db) => db.run('UPDATE grazing SET animalIds = NULL'));
  leaveDb();
  for (let run = 0; run < 2; run++) await syncNow();
  const groups = async () => (await listStays()).map(({ groupKey }) => groupKey);
  expect(await groups()).toEqual(['cattle:Store cattle', 'cattle:Youngstock']);
  await onPhone('partner', async () => {
    await syncNow();
    expect(await groups()).toEqual(['cattle:Store cattle', 'cattle:Youngstock']);
  });
});

test('business details that two phones change both hold, and one that was taken away stays away', async () => {
  await setBusinessDetails({ vatNumber: 'GB1', tradingName: 'Hill' });
  const farm = await createFarmBackup('Hill Farm');
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await setBusinessDetails({ vatNumber: '' });
  });
  await setBusinessDetails({ tradingName: 'Hill Produce' });
  await syncNow();
  await onPhone('partner', syncNow);
  await syncNow();
  const both = { vatNumber: '', tradingName: 'Hill Produce' };
  expect(await getBusinessDetails()).toMatchObject(both);
  await onPhone('partner', async () => expect(await getBusinessDetails()).toMatchObject(both));
});

test('a milk statement that two phones confirmed and its money say the same on both', async () => {
  const emailed = { id: 'emailed', confirmed: 0, source: 'email', createdAt: '2026-10-01T08:00:00.000Z' };
  await applyMilkFromPull({ milk: [emailed] });
  const farm = await createFarmBackup('Hill Farm');
  await syncNow();
  const paid = { buyer: 'Dairy', paidOn: '2026-10-20' };
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await confirmMilk('emailed', { ...paid, paidOn: '2026-10-21', gross: 900, deductions: 30 });
  });
  await confirmMilk('emailed', { ...paid, gross: 950, enterprise: 'Cows' });
  await syncNow();
  await onPhone('partner', syncNow);
  await syncNow();
  await onPhone('partner', syncNow);
  const notice = (globalThis.__tavrelOnChange = vi.fn()); // each would start another run
  const settled = async () => {
    expect(await syncNow()).toEqual({ pushed: 0, pulled: true });
    expect(notice).not.toHaveBeenCalled();
    const figures = { gross: 900, deductions: 30 };
    expect(await listMilk()).toMatchObject([{ ...figures, paidOn: '2026-10-21' }]);
    expect(await listMoneyIn()).toMatchObject([{ ...figures, receivedOn: '2026-10-21', enterprise: 'Cows' }]);
  };
  await settled();
  await onPhone('partner', settled);
});

test("a phone put back from an old backup undoes nobody's work, and what is new on it counts", async () => {
  const calf = await born('UK1');
  await createFarmBackup('Hill Farm');
  await syncNow();
  const home = process.env.TAVREL_HOME!;
  cpSync(home, `${home}-backup`, { recursive: true });
  await setTag(calf.id, 'UK2');
  await syncNow();
  await syncNow();
  renameSync(`${home}-backup`, join(home, 'restored'));
  await onPhone('restored', async () => {
    expect(await tags()).toEqual(['UK1']);
    await setAnimalGroup(calf.id, 'Breeding');
    await syncNow();
    expect(await listAnimals()).toMatchObject([{ tag: 'UK2', groupName: 'Breeding' }]);
  });
});

test.each(['forget', 'push', 'pull'])('a lost reply to %s fails the run, and the next one mends it', async (lost) => {
  await addMoneyIn({ receivedOn: '2027-01-01', category: 'milk', gross: 5 });
  await createFarmBackup('Hill Farm');
  const last = await getLastSync();
  await deleteMoneyIn((await listMoneyIn())[0]!.id);
  await born('UK1');
  host.fault = (_, action) => (action === lost ? 'reply lost' : undefined);
  await expect(syncNow()).rejects.toThrow(/^Network request failed$/);
  expect(await getLastSync()).toBe(last);
  host.fault = () => undefined;
  await syncNow();
  expect([await tags(), await listMoneyIn()]).toEqual([['UK1'], []]);
  expect(host.db.prepare(`SELECT tbl FROM records WHERE tbl <> 'events'`).all()).toEqual([{ tbl: 'animals' }]);
  expect(await select(undefined, 'SELECT * FROM pending_deletes')).toEqual([]);
});

test('thirty saves in a row make two runs and rebuild the reminders as often', async () => {
  await createFarmBackup('Hill Farm');
  const rebuild = vi.fn(async () => {});
  armAutoSync(rebuild);
  const counts = countRequests();
  for (let i = 0; i < 30; i++) await born(`UK${i}`);
  await syncNow();
  await syncNow(); // whatever the saves had asked for has run by now
  expect(counts.push).toBeLessThanOrEqual(4);
  expect(rebuild.mock.calls.length).toBeLessThanOrEqual(3);
});

test('a run with nothing changed writes no row', async () => {
  await born('UK1');
  await createFarmBackup('Hill Farm');
  await syncNow();
  for (const table of SYNCED)
    for (const event of ['INSERT', 'UPDATE', 'DELETE'])
      await select(
        undefined,
        `CREATE TRIGGER ${table}_${event} BEFORE ${event} ON ${table} BEGIN SELECT RAISE(ABORT, 'written'); END`,
      );
  await syncNow();
  await expect(born('UK2')).rejects.toThrow('written');
});

test('the talk with the support team holds up no run', async () => {
  await createFarmBackup('Hill Farm');
  host.fault = (_, action) => (action === 'supportPull' ? 'never' : undefined);
  await syncNow();
  expect(await syncNow()).toMatchObject({ pulled: true });
});

test('a run brings news: the agent, a contractor who has finished, a reply, and the next invoice number', async () => {
  const farm = await createFarmBackup('Hill Farm');
  const job = {
    ref: 'J-0001',
    details: null,
    dueFrom: null,
    dueTo: null,
    contractorPhone: null,
    contractorEmail: null,
  };
  const sent = { shareToken: null, sentVia: null, sentAt: null, contractorName: 'Ann' };
  await saveJob({ ...job, ...sent, id: 'job', fieldIds: '["top"]', task: 'hedge' });
  await onPhone('partner', async () => {
    await joinFarm(farm);
    await addInvoiceRec({ number: 'INV-0041', recipient: 'a@b.uk', total: 12 });
    await syncNow();
  });
  const reply = { id: 'r', jobId: 'job', status: 'done', note: null, at: '2027-01-02T10:00:00.000Z' };
  host.answers.pull = (_, usual) => {
    const { data, number } = usual();
    return { data: { ...data, jobReplies: [reply], ctsBirths: [{ animalId: 'a' }] }, number };
  };
  host.answers.agentStatus = { appointed: true };
  shown.length = 0;
  await syncNow();
  addMessage(host, farm, 'team', 'Hello');
  await syncNow();
  const notices = () => shown.map(({ title, data }) => [title, data?.screen]);
  await expect.poll(notices).toEqual([
    ['Contractor: job done', '/field-job?id=job'],
    ['Tavrel is now your BCMS agent', undefined],
    ['Tavrel replied', '/support'],
  ]);
  expect([await getFilingManagedByUs(), await getInvoiceSeq()]).toEqual([true, 41]);
  expect(await select(undefined, 'SELECT id, fieldId FROM field_events')).toEqual([
    { id: 'job-job-top', fieldId: 'top' },
  ]);
  expect(await getFarmCode()).toBe(farm);

  shown.length = 0;
  await onPhone('helper', () => joinFarm(farm)); // where what was answered long ago is no news
  expect(notices()).not.toContainEqual(['Contractor: job done', '/field-job?id=job']);
});
