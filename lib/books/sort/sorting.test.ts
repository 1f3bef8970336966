import { expect, test } from 'vitest';
import { freshFarm } from '@/dev/freshFarm';
import { freshHost } from '@/dev/freshHost';
import { wholeOrNot } from '@/dev/wholeOrNot';
import { NoAnswer, Refused } from '@/lib/link/failures';
import { addBill, listBills } from '@/lib/store/money/bills';
import { itemsToRefile } from '@/lib/store/money/bookChecks';
import { addInvoiceRec, type InvoiceLine } from '@/lib/store/money/invoices';
import { addReceipt, listReceipts } from '@/lib/store/money/receipts';
import { refile, whyUnfinished, type Refile, type Suggestions } from './refile';
import { invoicesToSort, itemsToMove, moveItems, typedVat, vatInPrice, vatRows } from './sorting';

freshFarm();
const host = freshHost();

test.each([
  ['19.99', 20, 19.99],
  ['33.3333333', 200, 33.33], // off a calculator
  ['20', 20, null],
  ['0', 20, 0],
  ['-1', 20, null],
  ['£5', 20, null],
  ['1,000', 2000, null],
  [' ', 20, null],
  ['20', -120, -20],
  ['-20', -120, -20],
  ['2000', -120, null],
])('VAT typed as "%s" for £%d is %s', (typed, total, vat) => expect(typedVat(typed, total)).toBe(vat));

test('the VAT in a price at 20%', () => expect([120, 10].map(vatInPrice)).toEqual([20, 1.67]));

test('an answered row keeps its place among those of its day', () => {
  const row = (id: string, date = '2026-05-01') => ({
    ...{ kind: 'bill' as const, supplier: 'x', total: 5 },
    id,
    date,
  });
  const rows = [row('b'), row('c'), row('a'), row('old', '2026-01-01'), row('new', '2026-06-01')];
  const order = ['new', 'a', 'b', 'c', 'old'];
  expect(vatRows(rows, {}).map(({ id }) => id)).toEqual(order);
  const answers = { 'bill:b': { item: row('b'), vat: 1 } };
  expect(vatRows(rows, answers).map(({ id }) => id)).toEqual(order); // not read anew yet
  expect(vatRows(rows.slice(1), answers).map(({ id }) => id)).toEqual(order);
});

test('what moves out of Other takes the enterprise picked for it, all in one save', async () => {
  for (const supplier of ['Fuels', 'Feeds', 'Unread', 'Odds'])
    await addReceipt({ supplier, total: 5, spentAt: '2026-05-01', category: 'other', enterprise: 'Beef' });
  await addBill({ payee: 'Vets', amount: 9, dueDate: '2026-05-01', category: '' });
  const items = await itemsToRefile();
  const keyOf = (supplier: string) => {
    const { kind, id } = items.find((item) => item.supplier === supplier)!;
    return `${kind}:${id}`;
  };
  const say = (category: string) => ({ category, why: '', sure: true });
  const suggestions = {
    [keyOf('Fuels')]: say('fuel'),
    [keyOf('Feeds')]: say('feed'),
    [keyOf('Odds')]: say('other'),
    [keyOf('Vets')]: say('vet'),
  };
  const moving = itemsToMove(items, suggestions);
  await wholeOrNot(() => moveItems(moving, suggestions, { [keyOf('Fuels')]: '', [keyOf('Vets')]: 'Sheep' }));
  const receipts = (await listReceipts()).map(({ supplier, category, enterprise }) => [supplier, category, enterprise]);
  expect(receipts.sort()).toEqual([
    ['Feeds', 'feed', 'Beef'],
    ['Fuels', 'fuel', ''],
    ['Odds', 'other', 'Beef'],
    ['Unread', 'other', 'Beef'],
  ]);
  expect(await listBills()).toMatchObject([{ category: 'vet', enterprise: 'Sheep' }]);
});

test('an invoice comes with what its lines tell, and whose enterprise the customer’s last one had', async () => {
  const invoice = (number: string, description: string, more = {}) =>
    addInvoiceRec({
      ...{ number, recipient: 'ned@b.example', customerName: 'Ned ', total: 5 },
      items: [{ description, amount: 5, vat: 0 } as InvoiceLine],
      ...more,
    });
  await invoice('1', 'Round baling', { customerName: 'ned', category: 'contracting', enterprise: 'Contracting' });
  await invoice('2', 'Mowing');
  await invoice('3', 'Lambs and hay');
  await invoice('4', 'Mowing', { enterprise: 'Arable' }); // its own, that somebody has said
  const guesses = (await invoicesToSort()).map(({ invoice: { number }, guess }) => [number, guess]);
  expect(Object.fromEntries(guesses)).toEqual({
    2: { category: 'contracting', enterprise: 'Contracting' },
    3: { category: null, enterprise: '' },
    4: { category: 'contracting', enterprise: 'Arable' },
  });
});

const others = async (count: number) => {
  for (let i = 0; i < count; i++) await addReceipt({ supplier: `Arrow Fuels ${i}`, total: 5, spentAt: '2026-05-01' });
  return itemsToRefile();
};

test('items are read twelve at a time, and what was read before a failure is kept', async () => {
  const items = await others(25);
  const batches: number[] = [];
  const read: [number, number][] = [];
  host.answers['/api/receipt-scan'] = (body, usual) => {
    batches.push((body as Refile['ask']).items.length);
    if (batches.length === 2) throw new Refused(500);
    return usual();
  };
  const onRead = (suggestions: Suggestions, done: number) => void read.push([Object.keys(suggestions).length, done]);
  const { signal } = new AbortController();
  await expect(refile(items, onRead, signal)).rejects.toThrow('HTTP 500');
  await refile(items, onRead, signal);
  expect(batches).toEqual([12, 12, 12, 12, 1]);
  expect(read).toEqual([
    [12, 12],
    [12, 12],
    [12, 24],
    [1, 25],
  ]);
});

test('of what the service host suggests only what can be used counts', async () => {
  const [one, two, three] = await others(3);
  const say = ({ id }: { id: string }, more: object) => ({ kind: 'receipt', id, why: 'It says so.', ...more });
  host.answers['/api/receipt-scan'] = {
    suggestions: [
      say(one!, { category: 'fuel', sure: true }),
      say(two!, { category: 'rockets' }),
      say(three!, { category: 'fuel', error: 'unreadable' }),
      say({ id: 'nobody asked' }, { category: 'fuel' }),
      null,
    ],
  };
  let read: Suggestions = {};
  await refile([one!, two!, three!], (suggestions) => void (read = suggestions), new AbortController().signal);
  expect(read).toEqual({
    [`receipt:${one!.id}`]: { category: 'fuel', why: 'It says so.', sure: true },
    [`receipt:${two!.id}`]: { category: 'other', why: 'It says so.', sure: false },
  });
});

test.each([
  [new NoAnswer(), 'Needs signal. What he got through is kept.'],
  [new Refused(503), 'Needs signal. What he got through is kept.'],
  [new Refused(429, { error: 'Too many today. Try tomorrow.' }), 'Too many today. Try tomorrow.'],
])('%s is told as "%s"', (error, words) => expect(whyUnfinished(error)).toBe(words));
