import { beforeEach, expect, test } from 'vitest';
import { farmAtLedger } from '@/dev/atLedger';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost, holdAnswer } from '@/dev/freshHost';
import { ledgerHolds, payInLedger } from '@/dev/host/ledger/booking';
import type { Fault } from '@/dev/host/server';
import { getFarmCode } from '@/lib/link/call';
import { syncNow } from '@/lib/link/sync/sync';
import { save } from '@/lib/store/db';
import { addBill, getBill, updateBill } from '@/lib/store/money/bills';
import { ledgerKeeps, noteSent, sentState } from '@/lib/store/money/ledgerSent';
import { addReceipt } from '@/lib/store/money/receipts';
import { ledgerStatus, saveMatches, sendOne, sendSince, suggestMatches } from './ledgerLink';

freshFarm();
const host = freshHost();
let farm: string;

const DAY = '2026-05-01';
const bill = (payee: string, amount?: number) => ({ payee, amount, dueDate: '2026-06-01', billedOn: DAY });
/** Some without an amount, which no ledger takes. */
const addBills = (count: number, isWhole: (index: number) => boolean = () => true) =>
  save(async (db) => {
    for (let i = 0; i < count; i++) await addBill(bill(`Feeds ${i}`, isWhole(i) ? 100 + i : undefined), db);
  });
const held = () => ledgerHolds(host, { farm, provider: 'xero' });

/** What befalls the requests to the ledger, counted from 1, and the syncs after the first that met it. */
function faults(at: (request: number) => Fault | undefined, later?: Fault) {
  let [asked, met] = [0, false];
  host.fault = (path) => {
    const fault = path === '/api/xero' ? at(++asked) : met ? later : undefined;
    met ||= !!fault;
    return fault;
  };
  return () => asked;
}

beforeEach(async () => {
  await farmAtLedger('xero');
  farm = (await getFarmCode())!;
  const { suggestions } = await suggestMatches('xero');
  await saveMatches('xero', { feed: suggestions.feed!.account }, { sale: 'x-270', purchase: 'x-499' });
});

test('one paper: it goes as it stands here, and again at its new sum; what the ledger pays comes back', async () => {
  const id = await addBill(bill('Feeds', 100));
  expect(await sendOne('xero', 'bill', id)).toEqual({ ok: true });
  expect(await sentState('bill', id)).toMatchObject({ provider: 'xero', status: 'sent' });
  await updateBill(id, bill('Feeds', 120));
  await sendOne('xero', 'bill', id);
  expect(held()).toMatchObject([{ id, total: 120, account: 'x-499' }]);
  payInLedger(host, { farm, provider: 'xero' }, 'bill', id, '2026-05-20');
  await syncNow();
  expect(await getBill(id)).toMatchObject({ paid: 1, paidOn: '2026-05-20' });

  await updateBill(id, bill('Feeds'));
  const say = 'Feeds has no amount. Put it in and send it again.';
  expect(await sendOne('xero', 'bill', id)).toEqual({ ok: false, say });
  expect(await sentState('bill', id)).toMatchObject({ status: 'failed', error: say });
  expect(held()).toHaveLength(1);
  const stays = ' It stays in Xero: delete it there too.'; // as it went before
  expect(await ledgerKeeps('bill', id)).toBe(stays);
  await syncNow();
  expect(await ledgerKeeps('bill', id)).toBe(stays);
});

test.each<[string, Fault, Fault | undefined, boolean, string | undefined]>([
  ['lost on the way', 'lost', undefined, false, 'Needs signal. Nothing was sent.'],
  ['of which only the answer was lost', 'reply lost', undefined, true, undefined],
  ['of which nothing more is heard', 'reply lost', 'lost', false, expect.stringMatching(/^No answer came back/)],
])('a paper %s', async (_, fault, later, ok, say) => {
  const id = await addBill(bill('Feeds', 100));
  faults(() => fault, later);
  expect(await sendOne('xero', 'bill', id)).toMatchObject({ ok, say });
});

test('a sync that was under way takes away no mark of what went meanwhile', async () => {
  const pull = holdAnswer(host, 'pull');
  const sync = syncNow();
  await pull.asked;
  await new Promise((later) => setTimeout(later, 2)); // what goes in the same millisecond may be in the answer
  await noteSent('bill', 'a', 'xero', true, null);
  pull.answer();
  await sync;
  expect(await sentState('bill', 'a')).toMatchObject({ status: 'sent' });
  await syncNow();
  expect(await sentState('bill', 'a')).toBeNull(); // the service host never had it
});

test('nothing goes while the newest records can’t go first', async () => {
  const id = await addBill(bill('Feeds', 100));
  host.fault = (_, action) => (action === 'push' ? 'error' : undefined);
  expect(await sendOne('xero', 'bill', id)).toEqual({ ok: false, say: expect.stringMatching(/nothing went to Xero/) });
  await expect(sendSince('xero', DAY)).rejects.toThrow(/nothing went to Xero/);
  host.fault = (_, action) => (action === 'push' ? 'lost' : undefined);
  expect(await sendOne('xero', 'bill', id)).toEqual({ ok: false, say: 'Needs signal. Nothing was sent.' });
  expect(held()).toEqual([]);
});

test('a run sends each paper once, passes over those refused, and leaves alone what is there', async () => {
  await addBills(25, (i) => i % 10 > 0);
  const told: unknown[] = [];
  const { sent, failed } = await sendSince('xero', DAY, (...counts) => told.push(counts));
  expect([sent, failed.length]).toEqual([22, 3]);
  expect(told).toEqual([10, 20, 25].map((done) => [done, 25]));
  expect(await ledgerStatus()).toMatchObject({ xero: { sent: 22, matched: 1, hasDefaults: true } });
  expect(await sendSince('xero', DAY)).toMatchObject({ sent: 0, failed: { length: 3 } });
  expect(await sendSince('xero', '2026-05-02')).toMatchObject({ sent: 0, failed: [] });
  expect(held()).toHaveLength(22);
});

test('a bill and the receipt for it are one cost, and go once', async () => {
  await addBill(bill('Border Feeds Ltd', 240));
  const id = await addReceipt({ supplier: 'Border Feeds', total: 240, spentAt: '2026-05-20' });
  await addReceipt({ supplier: 'Vet', total: 60, spentAt: '2026-05-20' });
  expect(await sendSince('xero', DAY)).toMatchObject({ sent: 2, failed: [] });
  expect(held()).toMatchObject([{ kind: 'bill' }, { kind: 'receipt', total: 60 }]);
  expect(await sendOne('xero', 'receipt', id)).toMatchObject({
    ok: false,
    say: expect.stringMatching(/receipt for a bill/),
  });
});

test('a bill whose receipt went before it came is there already', async () => {
  const receipt = await addReceipt({ supplier: 'Border Feeds', total: 240, spentAt: DAY });
  await sendOne('xero', 'receipt', receipt);
  const id = await addBill(bill('Border Feeds Ltd', 240));
  expect(await sendSince('xero', DAY)).toMatchObject({ sent: 0, failed: [] });
  expect(await sendOne('xero', 'bill', id)).toMatchObject({
    ok: false,
    say: expect.stringMatching(/^Its receipt is in Xero already/),
  });
  expect(held()).toMatchObject([{ kind: 'receipt', id: receipt }]);
});

test.each<[string, Fault, Fault | undefined, number, string]>([
  ['a lost request', 'lost', undefined, 10, 'Needs signal. What went is kept.'],
  ['a lost answer', 'reply lost', undefined, 20, 'Needs signal. What went is kept.'],
  ['an error', 'error', undefined, 10, "Xero isn't answering just now. What went is kept."],
  ['a signal that stays away', 'reply lost', 'lost', 10, 'Needs signal. Send again when you have signal'],
])('a run that breaks off at %s tells what went', async (_, fault, later, sent, message) => {
  await addBills(25);
  faults((request) => (request > 1 ? fault : undefined), later);
  const stopped = await sendSince('xero', DAY).catch((error) => error);
  expect(stopped).toMatchObject({
    summary: { sent, failed: [], ...(later ? { isOpen: true } : { remaining: 25 - sent }) },
  });
  expect(stopped.message).toContain(message);
  host.fault = () => undefined;
  await sendSince('xero', DAY);
  expect(held()).toHaveLength(25);
});

test('what a browser sends a second time by itself is counted too', async () => {
  await addBills(5);
  faults((request) => (request === 1 ? 'twice' : undefined));
  expect(await sendSince('xero', DAY)).toMatchObject({ sent: 5, failed: [] });
});

test('a run ends after 200 batches, and says how many are to go', async () => {
  const results = [{ kind: 'bill', id: 'a', ok: true }];
  host.answers['/api/xero'] = { results, remaining: 7 };
  const asked = faults(() => undefined);
  expect(await sendSince('xero', DAY)).toEqual({ sent: 200, failed: [], remaining: 7 });
  expect(asked()).toBe(200);
  host.answers['/api/xero'] = { results: [], remaining: 7 };
  expect(await sendSince('xero', DAY)).toEqual({ sent: 0, failed: [], remaining: 7 });
  expect(asked()).toBe(201);
});
