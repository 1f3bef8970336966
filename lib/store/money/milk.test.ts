import { expect, test, vi } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { select } from '@/lib/store/db';
import { applyMilkFromPull, confirmMilk, deleteMilk, getMilk, listMilk, monthOf, pplOf, saveMilk } from './milk';
import { deleteMoneyIn, listMoneyIn } from './moneyIn';

freshFarm();

const september = { buyer: 'Dairy', periodTo: '2026-09-30', paidOn: '2026-10-20', gross: 3850, litres: 10000 };

test.each([
  ['it', async () => deleteMilk((await listMilk())[0]!)],
  ['that money', async () => deleteMoneyIn((await listMoneyIn())[0]!.id)],
])('a statement books its money once, and whoever deletes %s deletes both', async (_, deleteOne) => {
  const notice = (globalThis.__tavrelOnChange = vi.fn());
  await saveMilk({ ...september, deductions: 0, enterprise: 'Cows' });
  expect(notice).toHaveBeenCalledTimes(1);
  const [statement] = await listMilk();
  const [money] = await listMoneyIn();
  expect(statement).toMatchObject({ moneyInId: money!.id, deductions: 0, source: 'hand', confirmed: 1 });
  expect(money).toMatchObject({
    receivedOn: '2026-10-20',
    payer: 'Dairy',
    category: 'milk',
    gross: 3850,
    deductions: null,
    enterprise: 'Cows',
  });
  await deleteOne();
  expect([...(await listMilk()), ...(await listMoneyIn())]).toEqual([]);
  expect(await select(undefined, 'SELECT tbl FROM pending_deletes ORDER BY tbl')).toEqual([
    { tbl: 'milk' },
    { tbl: 'money_in' },
  ]);
});

test('confirming a statement from the service host books its money, and once more corrects it', async () => {
  const [id, createdAt] = ['theirs', '2026-10-01T00:00:00.000Z'];
  const rows = [{ id, createdAt, confirmed: 0, source: 'email', scc: 200 }, { id: 'undated' }, { createdAt }, null];
  await applyMilkFromPull({ milk: rows });
  await applyMilkFromPull({});
  expect((await listMilk()).map((statement) => statement.id)).toEqual([id]);
  await confirmMilk(id, { ...september, enterprise: 'Cows' });
  const [booked] = await listMoneyIn();
  await confirmMilk(id, { ...september, gross: 4000 });
  expect(await getMilk(id)).toMatchObject({ confirmed: 1, source: 'email', gross: 4000, scc: null });
  expect(booked).toMatchObject({ id: 'mi-theirs', gross: 3850, enterprise: 'Cows' }); // the same id on every phone
  expect(await listMoneyIn()).toEqual([{ ...booked, gross: 4000 }]);
  await confirmMilk('gone', september);
  expect(await listMilk()).toHaveLength(2);
  expect(await listMoneyIn()).toHaveLength(2);
});

test('a deleted statement takes along the money that another phone books for it meanwhile', async () => {
  const theirs = { id: 'theirs', createdAt: '2026-10-01T00:00:00.000Z', confirmed: 0 };
  await applyMilkFromPull({ milk: [theirs] });
  await deleteMilk((await getMilk('theirs'))!);
  const deletes = await select(undefined, `SELECT id FROM pending_deletes WHERE tbl = 'money_in'`);

  await applyMilkFromPull({ milk: [theirs] }); // as it still is on the other phone
  await confirmMilk('theirs', september);
  expect(deletes).toEqual((await listMoneyIn()).map(({ id }) => ({ id })));
});

test('statements go by their period, else by the day paid', async () => {
  await saveMilk({ paidOn: '2026-09-15', gross: 1 });
  await saveMilk({ ...september, periodTo: 'September', paidOn: '2026-08-20' });
  await saveMilk(september);
  expect((await listMilk()).map(monthOf)).toEqual(['2026-09', '2026-09', '2026-08']);
  expect((await listMilk())[0]).toMatchObject(september);
});

test.each([
  [38.5, 1, 1, 38.5],
  [0, 3850, 10000, 38.5],
  [null, 1000, 3000, 33.33],
  [null, 1000, 0, null],
  [null, null, 1000, null],
])('at %s ppl, £%s for %s litres is %s ppl', (pricePpl, gross, litres, ppl) => {
  expect(pplOf({ pricePpl, gross, litres })).toBe(ppl);
});
