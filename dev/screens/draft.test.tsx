import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { keepAnimals } from '@/dev/animals';
import { freshFarm } from '@/dev/freshFarm';
import { addMessage, readChat } from '@/lib/assistant/chat';
import { readDraft } from '@/lib/assistant/drafts/draft';
import { write } from '@/lib/store/db';
import { medicineBook } from '@/lib/store/health/treatments';
import { setDairy } from '@/lib/store/money/dairy';
import { setVatScheme } from '@/lib/store/money/vatAndYearEnd';
import { Draft } from '@/ui/assistant/Draft';
import { useRecords } from '@/ui/useRecords';
import { press, router } from './setup';

freshFarm();

function Drafts() {
  const { data = [] } = useRecords(readChat);
  return data.map((message) => <Draft key={message.id} message={message} />);
}

/** Draws the chat with a draft in it. */
async function draw(draft: object) {
  await addMessage({ role: 'assistant', text: 'There you are.', draft: readDraft(draft) });
  const { container } = render(<Drafts />);
  await screen.findByRole('button');
  return () => container.textContent;
}

test.each([
  [
    {
      kind: 'invoice',
      lines: [
        { description: 'Mowing', qty: 12.5, unit: 'hectares', rate: 100, amount: 1250, vatPct: 20 },
        { description: 'Carting', qty: 2.5, unit: 'load', rate: 40, amount: 100 },
        { description: 'Posts', qty: 200, rate: 0.125, amount: 25 },
        { description: 'Rolling', qty: 3, amount: 40, vatPct: 0 },
        { description: 'Baling' },
      ],
    },
    'Draft invoiceTo (who?)Mowing, 12.50 ha @ £100.00 — £1,250.00 + 20% VATCarting, 2.5 load @ £40.00 — £100.00Posts, 200.00 @ £0.125 — £25.00Rolling — £40.00Baling — £0.00Total £1665.00Check it and send',
  ],
  [{ kind: 'birth' }, 'Draft birth(tag?) — dam (tag?) · ? cattle · todayConfirm — save it'],
  [
    { kind: 'birth', calfTag: '12', damTag: '0311', sex: 'male', species: 'sheep', date: '2026-03-01' },
    'Draft birth12 — dam 0311 · male sheep · 2026-03-01No ewe on the farm with that in her tag.Confirm — save it',
  ],
  [{ kind: 'other' }, 'Draft treatment(which animals?) · (product?) · (how many?) day withdrawalCheck it and save'],
  [
    { animalTags: ['0311', '0042'], product: 'Wormer', batch: 'B1', withdrawalDays: 0, date: '2026-03-01' },
    'Draft treatment0311, 0042 · Wormer batch B1 · 0 day withdrawalGiven 1 Mar 2026Confirm — save it',
  ],
])('%j shows what it says and what it lacks', async (draft, text) => {
  const shown = await draw(draft);
  await expect.poll(shown).toBe(text);
});

test('an invoice’s card has the prices that its form will have', async () => {
  const lines = [
    { description: 'Baling', qty: 12, unit: 'bale', rate: 4.5, amount: 45, vatPct: 20 },
    { description: 'Straw', amount: 10.025, vatPct: 20 },
  ];
  const shown = await draw({ kind: 'invoice', customerName: 'J Hill', lines });
  await expect.poll(shown).toMatch('Baling, 12 bale @ £4.50 — £54.00 + 20% VATStraw — £10.03 + 20% VATTotal £76.84');
  await setVatScheme('flat');
  await expect.poll(shown).toMatch('Straw — £10.03 + 4% VATTotal £66.59');
  await setVatScheme('none');
  await expect.poll(shown).toMatch('Baling, 12 bale @ £4.50 — £54.00Straw — £10.03Total £64.03');
  await press('Check it and send');
  await screen.findByText('Opened ✓');
  expect(shown()).toMatch('Total £64.03');
});

test('a treatment’s button follows what the farm sells, and “Saved” stands only where it was saved', async () => {
  await keepAnimals({});
  const draft = { animalTags: ['UK0'], product: 'Wormer', batch: 'b1', withdrawalDays: 28 };
  await setDairy(true);
  await draw(draft);
  await screen.findByRole('button', { name: 'Check it and save' });
  await setDairy(false);
  await press('Confirm — save it');
  await screen.findByText('Saved ✓');
  expect(await medicineBook()).toHaveLength(1);

  await addMessage({ role: 'assistant', text: '', draft: readDraft(draft) });
  await screen.findByRole('button', { name: 'Confirm — save it' });
  await write((db) =>
    db.note("INSERT INTO meta (key, value) VALUES ('dairy', '1') ON CONFLICT DO UPDATE SET value = 1"),
  );
  await press('Confirm — save it'); // before the card has seen it
  await screen.findByText('Opened ✓');
  const params = { product: 'Wormer', batch: 'b1', withdrawal: '28' };
  expect(router.push.mock.calls).toEqual([[{ pathname: '/new/treatment', params }]]);
  expect(await medicineBook()).toHaveLength(1);
});
